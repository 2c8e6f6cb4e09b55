/*
 * Drives the margin beside the page: buttons and cards for notes, the note editor, and the
 * questions that share the space. A test marks passages in the book, opens the reader, then sends
 * wishes through the host or uses the widgets, and compares the margin with the page's own points
 * or the stored notes. Timed work runs on a manual clock that exists only from openReader() on, so
 * every helper that waits needs the reader opened first. The fixture's book can be replaced, but
 * only before that call.
 */
#include "features/reader/margin/GutterTextViewController.h"
#include "features/reader/margin/MarginCoordinator.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "platform/ScreenReader.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/Accessibility.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QBoxLayout>
#include <QLabel>
#include <QScopeGuard>
#include <QScrollBar>
#include <QTest>
#include <gmock/gmock.h>

namespace {

using testing::Contains;

const QString toggle = "Margin notes toggle";

class MarginTest : public testing::Test
{
protected:
    void openReader()
    {
        clock.emplace();
        title.emplace(book);
        title->add<MarginCoordinator>();
        // A plain label is enough of a workbook for the tests that need another panel to take the
        // margin's place.
        host().panels.addPanel(TrailingPanelType::workbook,
                               {"Workbook", [] { return new QLabel("Workbook"); }});
        title->showFirstPage();
        showAndActivate(*title);
    }

    // Highlights three characters of a paragraph, which has to begin with "The water" for the
    // quoted text to match. CFI steps count elements in even numbers, so paragraph 3 is step 4 + 6
    // = 10. With from at 4 the mark covers "wat" and stays clear of one that starts at 0. Without
    // a note the highlight gets no button in the margin.
    LXHighlightToken mark(int paragraph, const QString& note = {}, int from = 0)
    {
        const auto at = [&](int offset) {
            return LXBookLocation(book->id(), formats::Cfi(0, {4, 4 + 2 * paragraph, 1}, offset));
        };
        const LXHighlightToken token =
            book->createHighlight({at(from), at(from + 3)}, QString("The water").mid(from, 3)).value();
        if (!note.isEmpty())
            book->highlights().setNoteText(token, note);
        return token;
    }

    void waitFor(const QString& name)
    {
        // A failed ASSERT leaves only this helper, and the test goes on; the same holds for the
        // one in write().
        ASSERT_TRUE(clock->advanceUntil([&] { return isShowing(name); })) << name.toStdString();
    }

    // Clicks the toggle, so on an expanded margin this collapses it.
    void expand()
    {
        click(toggle);
        settle();
    }

    void settle() { clock->advance(3s); }

    /// With full keyboard access on, under which the editor does not save as the focus leaves it.
    void write(LXHighlightToken token, const QString& text, NoteAction action = NoteAction::Edit)
    {
        emit host().noteWanted(token, 200, action);
        settle();
        ASSERT_EQ(focusedName(), "Highlight note");
        // Right drops a selection in a Qt text editor, so the keys that follow add to a note's
        // text and cannot replace it.
        pressKey(Qt::Key_Right);
        QTest::keyClicks(QApplication::focusWidget(), text);
    }

    // Confirms that typed text is to be thrown away, then activates the reader's window again so
    // that it has the keyboard focus. Needed only after Escape in an editor whose text was
    // changed.
    void discard()
    {
        click("Discard");
        showAndActivate(*title);
    }

    // Reaches into the database directly, for states such as a store that refuses writes or a
    // highlighter published by someone else.
    void execute(sqlite::Sql sql)
    {
        engine.session().context().store->read([sql](sqlite::Database& database) { database.execute(sql); });
    }

    ReaderHost& host() { return title->host; }
    LXContentPointOfInterestSet& feed() { return title->view.contentPointOfInterestSet(); }
    GutterViewController& gutter() { return *title->findChild<GutterViewController*>(); }
    QWidget* button(LXHighlightToken token) { return gutter().button({.id = token.id}); }
    auto* card(LXHighlightToken token)
    {
        // The cast is unchecked and holds for the cards of notes only. Where there is no card the
        // result is null, which some tests rely on.
        return static_cast<GutterTextViewController*>(gutter().card({.id = token.id}));
    }
    QString noteOf(LXHighlightToken token) { return book->highlights().getNoteText(token); }
    bool exists(LXHighlightToken token) { return book->highlights().tokens().contains(token); }

    /// In the view, as the page has it.
    int lineOf(LXHighlightToken token)
    {
        double y = -1;
        // The points have to arrive during subscribe(), because y is a local that is read straight
        // afterwards. A line at 420 with the page scrolled to 300 gives 120; a highlight without a
        // point leaves y at -1.
        feed().reloaded().first().subscribe(&feed(), [&](const LXContentPointsOfInterest& points) {
            for (const LXContentPoiNote& note : points.notes)
                y = note.highlight == token ? note.yLocation : y;
        });
        return qRound(y - feed().scrollPos());
    }

    TestEngine engine;
    BookPtr book = engine.addDownloadedTitle("essays", unlabelledTitle());
    AnnouncementRecorder heard;
    // Both are built by openReader(), after the marks that a test wants there from the start. The
    // title comes last so that it is destroyed before the clock, the book and the engine.
    std::optional<ManualScheduler> clock;
    std::optional<HostedTitle> title;
};

TEST_F(MarginTest, ButtonsStandAtTheirLinesAndScrollWithThePage)
{
    const auto first = mark(3, "first");
    const auto second = mark(3, "<b>second</b> & more", 4);
    const auto far = mark(24, "far");
    mark(5);
    openReader();
    waitFor("far");
    // Three of the four marks have a note; the one in paragraph 5 has none and gets no button.
    EXPECT_EQ(gutter().viewport()->findChildren<MarginButton*>().size(), 3);
    EXPECT_EQ(button(first)->geometry(), QRect(22, lineOf(first), 36, 36));
    // Both marks are on the same line, so the second button gives way by a button's 36 and a gap
    // of 10. Its name shows the tags as typed, not as markup.
    EXPECT_EQ(findNamed("<b>second</b> & more")->y() - button(first)->y(), 46);
    // Joins every announcement so far, so the text grows with each new one and stays equal when
    // nothing was said.
    const auto told = [&] {
        clock->advance(1s);
        return heard.messages.filter("in margin").join("; ");
    };
    EXPECT_EQ(told(), "2 note button(s) in margin");

    gutter().verticalScrollBar()->setValue(300);
    ASSERT_TRUE(clock->advanceUntil([&] { return feed().scrollPos() == 300; }));
    EXPECT_EQ(button(far)->y(), lineOf(far));

    title->move([&] { title->model.navigation.navigate(*book->highlights().getBookLocation(far)); });
    ASSERT_TRUE(clock->advanceUntil([&] { return feed().scrollPos() > 300; }));
    EXPECT_EQ(button(far)->y(), std::max(lineOf(far), GutterViewController::headroom)); // clear of the toggle
    EXPECT_EQ(told(), "2 note button(s) in margin; 1 note button(s) in margin");
    gutter().verticalScrollBar()->setValue(0);
    ASSERT_TRUE(clock->advanceUntil([&] { return feed().scrollPos() == 0; }));
    EXPECT_EQ(told(), "2 note button(s) in margin; 1 note button(s) in margin"); // no news

    book->highlights().remove(second);
    book->highlights().setNoteText(far, {});
    ASSERT_TRUE(clock->advanceUntil([&] { return !button(second) && !button(far); }));
}

TEST_F(MarginTest, APdfsScrollIsFollowedWithoutBeingSentBack)
{
    book = engine.addDownloadedPdf("atlas");
    const auto at = [&](int offset) { return LXBookLocation(book->id(), formats::Cfi::inPdf(1, offset)); };
    const auto token = book->createHighlight({at(0), at(4)}, "This").value();
    book->highlights().setNoteText(token, QString("line\n").repeated(200));
    openReader();
    title->model.settings.applyContinuousScrolling(true);
    ASSERT_TRUE(clock->advanceUntil([&] { return button(token); }));
    expand();
    click("more");
    settle();

    // The page has grown so much that the margin's pixels are not the page's.
    QScrollBar* page = title->view.findChild<QAbstractScrollArea*>()->verticalScrollBar();
    EXPECT_FALSE(page->isVisible());
    EXPECT_TRUE(gutter().verticalScrollBar()->isVisible());
    EXPECT_GT(gutter().verticalScrollBar()->maximum(), page->maximum() + 1000);
    // If the margin sent its own position back, the page would no longer stand at y. The first
    // step may lead up or down from where the page happens to be, the later ones lead down.
    for (int y = 50; y < page->maximum(); y += 97) {
        const int before = gutter().verticalScrollBar()->value();
        const bool goesDown = y > page->value();
        page->setValue(y);
        drainEvents();
        ASSERT_EQ(page->value(), y);
        ASSERT_EQ(gutter().verticalScrollBar()->value() > before, goesDown) << y;
        // The comparison above would accept a margin that stood still on an upward step; this does
        // not.
        ASSERT_NE(gutter().verticalScrollBar()->value(), before) << y;
    }

    host().panels.toggleTrailingPanel(TrailingPanelType::workbook);
    settle();
    EXPECT_TRUE(page->isVisible());
}

TEST_F(MarginTest, ANoteThatWasLeftForAnotherPageDoesNotCallThePageBack)
{
    book = engine.addDownloadedPdf("atlas");
    const auto at = [&](int page, int offset) {
        return LXBookLocation(book->id(), formats::Cfi::inPdf(page, offset));
    };
    const auto token = book->createHighlight({at(1, 0), at(1, 4)}, "This").value();
    book->highlights().setNoteText(token, "Old");
    openReader();
    title->model.settings.applyContinuousScrolling(true);
    title->move([&] { title->model.navigation.navigate(at(1, 0)); });
    ASSERT_TRUE(clock->advanceUntil([&] { return button(token); }));
    // Makes the note 210 characters longer, so that saving it changes the height of its card just
    // before the reader leaves for page 4.
    write(token, QString("longer ").repeated(30));
    click("Save");
    title->move([&] { title->model.navigation.navigate(at(4, 0)); });
    settle();
    EXPECT_EQ(title->view.currentLocation(), at(4, 0));
}

TEST_F(MarginTest, APanelMayTakeAnEmptyNoteAway)
{
    book = engine.addDownloadedPdf("atlas"); // which tells the margin at once that a highlight is gone
    openReader();
    const auto at = [&](int offset) { return LXBookLocation(book->id(), formats::Cfi::inPdf(0, offset)); };
    const auto token = book->createHighlight({at(0), at(4)}, "Pref").value();
    // An empty note for a highlight made only to carry it, which is why the highlight is to go as
    // well.
    write(token, "", NoteAction::AddToNewHighlight);
    EXPECT_TRUE(card(token)->accessibleName().endsWith(HighlightItem(book, token).dateText()));
    click(QApplication::focusWidget()); // after which the editor ends as soon as it loses the focus
    host().panels.toggleTrailingPanel(TrailingPanelType::workbook);
    settle();
    EXPECT_FALSE(exists(token) || button(token));
}

TEST_F(MarginTest, AButtonExpandsTheMarginAndTabRunsDownIt)
{
    const auto lower = mark(8, "1\n2\n3\n4\n5\n6\n7");
    const auto five = mark(12, "1\n2\n3\n4\n5");
    openReader();
    waitFor(noteOf(lower));
    const auto upper = mark(3, "upper");
    waitFor("upper");
    button(upper)->setFocus();
    pressKey(Qt::Key_Space);
    settle();
    EXPECT_THAT(heard.messages, Contains("Margin notes Expanded"));
    EXPECT_EQ(card(upper)->width(), gutter().width() - 94);
    EXPECT_EQ(button(upper)->toolTip(), "Margin notes, Expanded, click to collapse");
    saveSnapshots(*title, "margin");
    // One character more than a note may have; the card reached by the next Tab is still read out
    // as "upper".
    EXPECT_TRUE(HighlightItem(book, upper).saveNote(QString(LXHighlightCollection::longestNote + 1, 'x')));

    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Note for Highlight, created on: " + HighlightItem(book, upper).dateText()
                                 + ", note text: upper");
    // One Tab led from the button to its card, and three more reach "more" on the seven-line note.
    // The note of five lines fits without it.
    for (int stop = 0; stop < 3; ++stop)
        pressKey(Qt::Key_Tab);
    ASSERT_EQ(focusedName(), "more");
    EXPECT_FALSE(isShowing("more", card(five)));
    const int shortHeight = card(lower)->height();
    pressKey(Qt::Key_Space);
    EXPECT_EQ(focusedName(), "less");
    EXPECT_GT(card(lower)->height(), shortHeight);
    // The unfolded card pushes the one below it down instead of covering it.
    EXPECT_GT(card(five)->y(), card(lower)->geometry().bottom());

    button(lower)->setFocus();
    pressKey(Qt::Key_Space);
    settle();
    EXPECT_THAT(heard.messages, Contains("Margin notes Collapsed"));
    EXPECT_FALSE(card(upper)->isVisible());
    EXPECT_TRUE(button(lower)->hasFocus());
}

TEST_F(MarginTest, TheMenuOpensAnEmptyMarginWhichSaysHowToFillIt)
{
    const QString hint =
        "See your comments inline with the text! Start by selecting text on the page and adding a note.";
    openReader();
    EXPECT_FALSE(isShowing(hint));
    // The command is a toggle: this call opens the margin and the one further down closes it,
    // after which the focus is back inside the page.
    CommandTable::perform(Command::ShowMarginNotes, &*title);
    settle();
    EXPECT_TRUE(isShowing(hint));
    EXPECT_EQ(focusedName(), toggle);
    const QRect place = findNamed(hint)->geometry();
    // The hint belongs to no line, so it must stay put while the page scrolls under it.
    feed().setScrollPos(300);
    settle();
    EXPECT_EQ(findNamed(hint)->geometry(), place);
    CommandTable::perform(Command::ShowMarginNotes, &*title);
    settle();
    EXPECT_FALSE(isShowing(hint));
    EXPECT_TRUE(title->view.isAncestorOf(QApplication::focusWidget()));
}

TEST_F(MarginTest, ASideLoadedTitlesMarginSaysWhyItIsEmpty)
{
    book = engine.sideLoad("own.epub");
    openReader();
    // The menu command is disabled for such a title, yet the toggle in the margin still opens it
    // and gives the reason.
    EXPECT_FALSE(CommandTable::stateOf(Command::ShowMarginNotes, &*title).enabled);
    expand();
    EXPECT_TRUE(isShowing("Highlights and Notes are not available for sideloaded books"));
}

TEST_F(MarginTest, OnlyAHighlightMadeForANoteGoesWithItsCancelledEditor)
{
    const auto other = mark(2, "other");
    openReader();
    // Two ways to end without a note: Escape with the typed text discarded, and Return with
    // nothing typed. Either takes the highlight made for the note along.
    for (const Qt::Key key : {Qt::Key_Escape, Qt::Key_Return}) {
        const auto made = mark(6);
        write(made, key == Qt::Key_Escape ? "never mind" : "", NoteAction::AddToNewHighlight);
        pressKey(key);
        if (key == Qt::Key_Escape)
            discard();
        settle();
        EXPECT_FALSE(exists(made));
        EXPECT_FALSE(button(made));
    }

    const auto old = mark(7);
    // Opened with the plain Edit action, so the highlight counts as one that was there before. It
    // survives the discarded text, but has no button as it has no note.
    write(old, "never mind");
    pressKey(Qt::Key_Escape);
    discard();
    settle();
    EXPECT_TRUE(exists(old));
    EXPECT_FALSE(button(old));

    const auto kept = mark(9);
    write(kept, "kept", NoteAction::AddToNewHighlight);
    EXPECT_TRUE(clock->advanceUntil([&] { return button(kept)->y() == lineOf(kept); }));
    saveSnapshots(*title, "margin-editor");
    for (const auto token : {other, kept}) {
        card(token)->takeAction();
        ASSERT_TRUE(card(token)->inEditMode());
        // Nothing was typed, so Escape closes the editor without asking and no discard() is
        // needed.
        pressKey(Qt::Key_Escape);
        settle();
        EXPECT_TRUE(card(token)->hasFocus());
    }
    EXPECT_TRUE(exists(other) && exists(kept));
    EXPECT_EQ(noteOf(other) + noteOf(kept), "otherkept");
}

TEST_F(MarginTest, WhatIsTypedAfterReturnGoesOnInANewLine)
{
    const auto token = mark(2);
    openReader();
    write(token, "one");
    // Return saves the note, and the next key opens it again on a new line: "one" becomes
    // "one\ntwo". A second Return before the text leaves a blank line, hence "two\n\nthree".
    for (const char* line : {"\rtwo", "\r\rthree"}) {
        for (; *line; ++line) {
            *line == '\r' ? pressKey(Qt::Key_Return) : QTest::keyClick(QApplication::focusWidget(), *line);
            settle();
        }
    }
    // These leave no trace in the stored note: only one line break stands between "three" and the
    // syllable after it.
    for (int presses = 0; presses < 3; ++presses) {
        pressKey(Qt::Key_Return);
        settle();
    }
    // An input method first shows a provisional syllable and then commits another in its place.
    // Only the committed one may stay, and it too has to open the saved note.
    compose("네");
    compose("", "넷");
    pressKey(Qt::Key_Return);
    // Carries text but no known key code, so the editor must open for the text of a key event and
    // not for its code.
    QTest::sendKeyEvent(QTest::Click, QApplication::focusWidget(), Qt::Key_unknown, "🌱", Qt::NoModifier);
    pressKey(Qt::Key_Return);
    // The space opens the note, but the stored line is "a" without it.
    for (const char letter : {' ', 'a'}) {
        QTest::keyClick(QApplication::focusWidget(), letter);
        settle();
    }
    pressKey(Qt::Key_Return);
    EXPECT_EQ(noteOf(token), "one\ntwo\n\nthree\n넷\n🌱\na");
}

TEST_F(MarginTest, FromANoteThatWasSavedTheKeysTurnThePage)
{
    const auto token = mark(2);
    openReader();
    title->model.settings.setPaginated(true);
    write(token, "one");
    // First in the text and then on Save, Page Down must leave the focus where it is, since the
    // note is not saved yet.
    for (const char* control : {"Highlight note", "Save"}) {
        pressKey(Qt::Key_PageDown);
        EXPECT_EQ(focusedName(), control) << "where the note is still being written";
        pressKey(Qt::Key_Tab);
    }
    card(token)->saveNote();
    settle();
    ASSERT_TRUE(card(token)->hasFocus());
    for (const Qt::Key key : {Qt::Key_PageDown, Qt::Key_Down, Qt::Key_PageDown}) {
        // Read anew for each key, so that every press has to turn one page further.
        const LXBookLocation place = title->view.currentLocation();
        pressKey(key);
        EXPECT_TRUE(clock->advanceUntil([&] { return title->view.currentLocation() > place; }));
    }
}

TEST_F(MarginTest, ASpaceOpensANoteAndPartsWhatIsTypedNextFromItsLastWord)
{
    const auto token = mark(2, "tide");
    openReader();
    expand();
    settle();
    card(token)->setFocus();
    // The first round opens the note with a space and adds "and", which gives "tide and". The
    // second types only a space, and saving drops it again.
    for (const char* typed : {" and", " "}) {
        for (; *typed; ++typed)
            QTest::keyClick(QApplication::focusWidget(), *typed);
        EXPECT_EQ(focusedName(), "Highlight note");
        // Tab leads from the text to Save, which Space then presses.
        pressKey(Qt::Key_Tab);
        pressKey(Qt::Key_Space);
        settle();
        EXPECT_TRUE(card(token)->hasFocus());
    }
    EXPECT_EQ(noteOf(token), "tide and");
}

TEST_F(MarginTest, WhateverTakesTheEditorAwaySavesItFirst)
{
    const auto other = mark(2, "other");
    openReader();
    // The order matters for the last entry, which destroys the reader. What follows it uses only
    // the clock and the book, and both outlive the title.
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"return", [] { pressKey(Qt::Key_Return); }},
        {"background",
         [&] {
             QTest::mouseClick(gutter().viewport(), Qt::LeftButton, {}, {4, 4});
         }},
        {"collapse", [&] { host().splitView.toggleGutterExpanded(); }},
        {"panel", [&] { host().panels.toggleTrailingPanel(TrailingPanelType::workbook); }},
        {"another card", [&] { card(other)->takeAction(); }},
        {"closing", [&] { title.reset(); }},
    };
    int paragraph = 3;
    for (const auto& [name, leave] : ways) {
        // The counter rises before use, so the six ways mark paragraphs 4 to 9, clear of the other
        // note in paragraph 2.
        const auto token = mark(++paragraph);
        write(token, name, NoteAction::AddToNewHighlight);
        // Leaves a syllable in the input method uncommitted; it has to be saved with the rest, as
        // in "return어".
        compose("어");
        leave();
        settle();
        EXPECT_EQ(noteOf(token), QString(name) + "어");
        EXPECT_TRUE(exists(token));
    }
}

TEST_F(MarginTest, AnOpenEditorOutlivesReloadsAndTheLossOfItsLine)
{
    const auto token = mark(4, "was");
    openReader();
    waitFor("was");
    write(token, "typed");
    EXPECT_EQ(button(token)->y(), card(token)->y());

    // A new note makes the margin reload while the editor is open.
    const auto added = mark(9, "added");
    waitFor("added");
    // Goes to another section, where the edited note has no line. The button of the added note
    // vanishing shows that the margin has caught up; the editor must still be there and in view.
    title->move([&] { title->model.navigation.navigate({book->id(), formats::Cfi(1, {4, 6, 1}, 0)}); });
    ASSERT_TRUE(clock->advanceUntil([&] { return !button(added); }));
    ASSERT_TRUE(card(token) && card(token)->inEditMode());
    EXPECT_TRUE(gutter().rect().contains(card(token)->geometry()));

    click("Save");
    EXPECT_EQ(noteOf(token), "was\ntyped");
    // Once saved, the card has no reason to stay, because its line is not in this section.
    EXPECT_FALSE(button(token));
}

TEST_F(MarginTest, ANoteThatCannotBeStoredStaysInItsEditor)
{
    const auto other = mark(2, "other");
    const auto token = mark(6);
    openReader();
    write(token, "precious", NoteAction::AddToNewHighlight);
    execute("PRAGMA query_only = ON");
    card(other)->takeAction();
    EXPECT_FALSE(card(other)->inEditMode());
    // The editor had the margin expanded, so these two clicks collapse and expand it, and the
    // third collapses it again and hides the message.
    expand();
    expand();
    EXPECT_TRUE(isShowing("The note could not be saved. Check that the disk has room."));
    expand();
    EXPECT_FALSE(isShowing("The note could not be saved. Check that the disk has room."));
    // Puts the focus on the page, so that finding it in the editor afterwards proves that the
    // failed save called it back.
    title->view.setFocus();
    EXPECT_FALSE(host().storeTypedText());
    settle();
    EXPECT_TRUE(isShowing("The note could not be saved. Check that the disk has room."));
    EXPECT_EQ(focusedName(), "Highlight note");
    execute("PRAGMA query_only = OFF");
    click("Save");
    EXPECT_EQ(noteOf(token), "precious");
}

TEST_F(MarginTest, ViewingANoteBringsItIntoSightWithoutEditingIt)
{
    const auto token = mark(28, "far");
    openReader();
    waitFor("far");
    // The workbook is in the margin's place when the note is wanted, so viewing has to bring the
    // margin back as well as scroll to paragraph 28.
    host().panels.toggleTrailingPanel(TrailingPanelType::workbook);
    settle();
    emit host().noteWanted(token, 0, NoteAction::View);
    EXPECT_TRUE(clock->advanceUntil([&] { return gutter().rect().contains(card(token)->geometry()); }));
    EXPECT_TRUE(card(token)->isVisible());
    EXPECT_FALSE(card(token)->inEditMode());
    // The card itself has the focus under the note's text; an editor would be named "Highlight
    // note".
    EXPECT_EQ(focusedName(), "far");
}

TEST_F(MarginTest, AListenersPlaceGoesAlongWhenTheyScrollFromANote)
{
    const auto token = mark(3, "note");
    openReader();
    waitFor("note");
    ScreenReader::shared().isRunning.set(true);
    // The screen reader object is shared by the whole process. The guard resets it even if an
    // ASSERT ends the test early.
    const auto restore = qScopeGuard([] { ScreenReader::shared().isRunning.set(false); });
    emit host().noteWanted(token, 0, NoteAction::View);
    settle();
    ASSERT_EQ(focusedName(), "note");
    const LXBookLocation place = title->view.currentLocation();
    pressKey(Qt::Key_PageDown);
    ASSERT_TRUE(clock->advanceUntil([&] { return title->view.currentLocation() > place; }));
    const LXBookLocation read = title->view.currentLocation();
    // Giving the page the focus must not take the listener back to the note they scrolled away
    // from.
    title->view.setFocus();
    settle();
    EXPECT_EQ(title->view.currentLocation(), read);
}

TEST_F(MarginTest, ANoteOnTheTopmostLineOpensClearOfTheToggle)
{
    const auto token = mark(14, "note");
    openReader();
    waitFor("note");
    // Brings the marked line up under the toggle, where a card at the height of its line would be
    // covered.
    title->move([&] { title->model.navigation.navigate(*book->highlights().getBookLocation(token)); });
    ASSERT_TRUE(clock->advanceUntil([&] { return lineOf(token) < GutterViewController::headroom; }));
    emit host().noteWanted(token, lineOf(token), NoteAction::Edit);
    settle();
    EXPECT_GE(card(token)->y(), GutterViewController::headroom);
}

TEST_F(MarginTest, ANoteIsShownAsLongAsItsLineIs)
{
    const auto token = mark(9, "first");
    const auto next = mark(9, "second", 4);
    openReader();
    waitFor("first");
    expand();
    // Scrolls by the line's distance less 2: a line at 300 needs 298 more to stand at 2. The card
    // then waits at the headroom, with its neighbour pushed below it.
    gutter().verticalScrollBar()->setValue(gutter().verticalScrollBar()->value() + lineOf(token) - 2);
    ASSERT_TRUE(clock->advanceUntil([&] { return lineOf(token) == 2; }));
    EXPECT_EQ(card(token)->y(), GutterViewController::headroom);
    EXPECT_GT(card(next)->y(), card(token)->geometry().bottom());
    gutter().verticalScrollBar()->setValue(gutter().verticalScrollBar()->value() + 300);
    EXPECT_LT(card(next)->geometry().bottom(), 0);
}

TEST_F(MarginTest, InPagesANoteStaysInViewAsTheMarginNarrowsThem)
{
    // Long enough to wrap, so that a narrower page takes more lines, and beginning with the words
    // that mark() quotes.
    const QString wrapping = "<p>" + QString("The water rises and falls. ").repeated(4) + "</p>";
    book = engine.addDownloadedTitle("tides", EpubBuilder("Tides").chapter("One", wrapping.repeated(30)));
    QList<LXHighlightToken> tokens;
    for (int paragraph = 0; paragraph < 25; ++paragraph)
        tokens << mark(paragraph, QString("note %1").arg(paragraph));
    openReader();
    title->model.settings.setPaginated(true);
    // The last note must be on a later page, or the reflow below would have nothing to push out of
    // view.
    ASSERT_TRUE(clock->advanceUntil([&] { return button(tokens.first()) && !button(tokens.last()); }));

    // The lowest note on the page is the first that narrowing could push to the next one. The
    // search always finds one, as the first token is known to have a button.
    const auto last =
        *std::ranges::find_if(tokens | std::views::reverse, [&](auto token) { return button(token); });
    click(button(last));
    settle();
    EXPECT_TRUE(clock->advanceUntil([&] { return !button(tokens.first()) && card(last); }));
    // Reflowing is not a jump by the reader, so there is no page to offer a way back to.
    EXPECT_FALSE(title->model.backToPageViewModel.shouldShowBackToPageButton.value());
}

TEST_F(MarginTest, SomeoneElsesNoteIsOnlyRead)
{
    const auto token = mark(2, "theirs");
    PraxionUserService().createHighlighter("Mine", LXHighlighterColorEnum::Red, false);
    // The only highlight here is the token's, so just its highlighter changes publisher; "Mine"
    // stays the user's own.
    execute(
        "UPDATE highlighters SET published_by = 'Maria' WHERE guid IN (SELECT highlighter FROM highlights)");
    engine.stopService();
    // Lets go of the book before the engine restarts, then fetches it anew, so that the reader
    // sees the changed row and not what was loaded earlier. The token still fits, as it goes by
    // id.
    book.reset();
    engine.restart();
    book = engine.book("essays");
    openReader();
    waitFor("theirs");
    emit host().noteWanted(token, 0, NoteAction::Edit);
    settle();
    click(card(token));
    EXPECT_FALSE(card(token)->inEditMode());
    EXPECT_EQ(card(token)->accessibleDescription(), "Shared by: Maria");
}

TEST_F(MarginTest, QuestionsAreToldOfOnceInAllSectionsOfAChapter)
{
    book = engine.addDownloadedTitle(
        "sections",
        unlabelledTitle().file(
            "book/nav.xhtml",
            R"(<html xmlns="http://www.w3.org/1999/xhtml" xmlns:epub="http://www.idpf.org/2007/ops"><body>)"
            R"(<nav epub:type="toc"><ol><li><a href="c1.xhtml">1</a><ol><li><a href="c2.xhtml">1.1</a></li></ol>)"
            R"(</li><li><a href="c3.xhtml">2</a></li></ol></nav></body></html>)"));
    openReader();
    settle();
    // Asking also claims the announcement, so the answer depends on the sections asked about
    // before: 1 is news, 0 is in the same chapter and is not, 2 is in the next.
    const auto isNewsAt = [&](int section) {
        title->move([&] {
            title->model.navigation.navigate({book->id(), formats::Cfi(section, {4, 6, 1}, 0)});
        });
        return host().marginQuestions.claimAnnouncement();
    };
    EXPECT_TRUE(isNewsAt(1));
    EXPECT_FALSE(isNewsAt(0));
    EXPECT_TRUE(isNewsAt(2));
}

TEST_F(MarginTest, QuestionsShareTheMarginWithNotes)
{
    const auto token = mark(5, "note");
    openReader();
    waitFor("note");
    MarginQuestions& questions = host().marginQuestions;
    QList<qint32> pressed;
    QObject::connect(&questions, &MarginQuestions::pressed, [&pressed](qint32 id) { pressed << id; });
    questions.makeCard = [](qint32 id) {
        auto* made = new MarginCard;
        (new QVBoxLayout(made))->addWidget(new QLabel(QString("card %1").arg(id)));
        return made;
    };
    // Has the same id as the note on purpose: buttons and cards must tell a question from a note
    // by more than the number.
    MarginQuestion near{.id = token.id,
                        .yLocationBottom = lineOf(token) + 20.0,
                        .kind = MarginQuestion::Kind::Formative,
                        .contentsCount = 3,
                        .name = "Answer"};
    questions.points.set({near, {.id = 99, .yLocationBottom = 1000, .name = "Later"}});
    EXPECT_EQ(findNamed("Answer")->y() - button(token)->y(), 46);
    // The question at 1000 lies below the view, so it is neither visible nor counted. The
    // announcement counts buttons and not the three contents of this one.
    EXPECT_EQ(questions.visible.value(), QList{token.id});
    clock->advance(1s);
    EXPECT_EQ(heard.last(), "1 Pellora Mentiva button(s) in margin");
    EXPECT_FALSE(questions.claimAnnouncement()) << "once in a chapter is enough";
    click("Answer");
    // Pressing a question only reports its id; unlike a note's button it does not expand the
    // margin.
    EXPECT_EQ(pressed, QList{token.id});
    EXPECT_FALSE(gutter().isExpanded());

    // Lives on the test's stack although the margin becomes its parent. It is destroyed before the
    // fixture's title and so leaves that parent in time not to be deleted twice.
    QLabel help("POWER FEATURE");
    questions.helpCard.set(&help);
    EXPECT_FALSE(help.isVisible());
    saveSnapshots(*title, "margin-questions");
    click("Pellora Mentiva Help");
    settle();
    EXPECT_TRUE(help.isVisible() && isShowing("card 99"));
    EXPECT_FALSE(isShowing("Pellora Mentiva Help"));
    saveSnapshots(*title, "margin-help");
    // An open editor hides the help card, and saving with Return brings it back.
    write(token, "!");
    EXPECT_FALSE(help.isVisible());
    pressKey(Qt::Key_Return);
    EXPECT_TRUE(help.isVisible());
    // Scrolls the note's line up to the headroom, where the help card stands, so the note has to
    // make way below it.
    gutter().verticalScrollBar()->setValue(button(token)->y() - GutterViewController::headroom);
    EXPECT_GT(card(token)->y(), help.parentWidget()->geometry().bottom());

    near.name = "Review";
    // Setting the points replaces the whole list, so the other question and its card go, and the
    // renamed one stays.
    questions.points.set({near});
    EXPECT_TRUE(isShowing("Review"));
    EXPECT_FALSE(isShowing("Later") || isShowing("card 99"));
}

TEST_F(MarginTest, TheHelpCardGivesWayToANoteThatItLeavesNoRoom)
{
    const auto token = mark(5, "note");
    openReader();
    waitFor("note");
    QLabel help("POWER FEATURE");
    // Leaves 40 pixels of the margin below the headroom, too few for the help card and the note to
    // be shown together.
    help.setFixedHeight(gutter().height() - GutterViewController::headroom - 40);
    host().marginQuestions.helpCard.set(&help);
    click(button(token));
    settle();
    EXPECT_FALSE(help.isVisible());
    EXPECT_TRUE(gutter().rect().contains(card(token)->geometry()));

    expand(); // collapses it
    // Asked for by name, the help card takes the room again, though the note is still there.
    click("Pellora Mentiva Help");
    settle();
    EXPECT_TRUE(help.isVisible());
}

} // namespace
