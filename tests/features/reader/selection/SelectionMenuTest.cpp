/*
 * Drives the menus that open over selected text, over a highlight and over a picture. A selection
 * or a click is sent to the reader, the menu opens after a delay on the manual clock, and a chosen
 * row changes the book or asks the host for a note, a flashcard, a figure or reading aloud. The
 * fixture records these requests, so tests compare what was asked for. Much depends on whether the
 * mouse or the keyboard was used last, so the helpers set that state before the menu opens.
 */
#include "clients/AppClient.h"
#include "core/support/AnalyticsRecorder.h"
#include "features/common/Notifications.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/selection/ContextMenuCoordinator.h"
#include "features/reader/selection/DefinitionView.h"
#include "features/reader/selection/FigureContextMenuCoordinator.h"
#include "features/reader/selection/HighlightCreations.h"
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "features/study/flashcards/model/FlashcardDeckListViewModel.h"
#include "features/study/flashcards/support/TestDecks.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "state/BookViewModel.h"
#include "support/ManualScheduler.h"
#include "support/Printers.h"
#include "ui/sheets/Question.h"
#include "ui/support/Accessibility.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Driving.h"
#include "ui/support/KeyboardAccess.h"

#include <QClipboard>
#include <QWindow>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const QString menuName = "Highlight Menu";
const QString noDeckRow = "Go to your flashcards panel to create a new deck!";

/// The caret starts before `heading`, and a picture follows it.
EpubBuilder titleHeaded(const QString& heading = "Mice run")
{
    // The repeated paragraphs make the title long enough for tests that turn pages.
    return EpubBuilder("Essays")
        .chapter(heading, R"(<p><img src="leaf.png" alt="A leaf"/></p>)"
                              + QString("<p>The water rises and falls.</p>").repeated(40))
        .chapter("Two", "<p>The end.</p>")
        .resource("leaf.png", EpubBuilder::png());
}

// Keeps one hosted title together with what its menus asked for. `title` comes last, so it is
// destroyed before the book, the clock and the lists its handlers write to.
class SelectionMenuTest : public testing::Test
{
protected:
    void open(const BookPtr& opened)
    {
        // The reader is closed before `book` changes, so it does not outlive the book it shows.
        title.reset();
        book = opened;
        title.emplace(book);
        title->add<ContextMenuCoordinator>();
        title->add<FigureContextMenuCoordinator>();
        title->add<HighlightCreations>();
        title->showFirstPage();
        title->view.setFocus();

        auto* decks = title->model.bookViewModel->childViewModel<FlashcardDeckListViewModel>();
        // The decks load later and the flashcard row is built from them, so a menu opened sooner
        // could lack it. A title without flashcards would never get a list, hence the first
        // condition.
        waitFor([&] { return !decks->isAvailable() || decks->decks.value(); });
        events().selectionChangedSubject.subscribe(&*title, [this](const BookReaderDelegate::Selection& now) {
            hasSelection = now.hasSelectedText;
        });
        // What the previous title left here must not count as a selection in this one.
        hasSelection = false;
        QObject::connect(&host(), &ReaderHost::noteWanted, [this](LXHighlightToken, int, NoteAction action) {
            // Checked inside the handler, because the menu has to be closed at the moment of the
            // request and not just some time later.
            EXPECT_FALSE(isShowing(menuName));
            notes << action;
        });
        QObject::connect(&host(), &ReaderHost::flashcardWanted,
                         [this](const QString& deck, const LXFlashcardContentRecord& front) {
                             EXPECT_EQ(QApplication::activePopupWidget(), nullptr);
                             // Written as deck, colon and front, so a picture sent without a deck
                             // reads ":book/leaf.png".
                             cards << deck + ':' + front.value;
                         });
    }

    void open() { open(engine.addDownloadedTitle("essays", titleHeaded())); }

    // Runs the manual clock until the condition holds. It throws on failure, since an ASSERT would
    // merely leave this helper. The default argument is evaluated at the call, so the error names
    // the line of the caller.
    void waitFor(const std::function<bool()>& condition,
                 const std::source_location& where = std::source_location::current())
    {
        if (!clock.advanceUntil(condition))
            throw WaitedInVain("something among: " + visibleNames().join(" | "), where);
    }

    /// Turns the caret on, and selects from the start of the title.
    void openMenuFor(int characters)
    {
        pressKey(Qt::Key_F7);
        // Asks again on each call, as the focus may have moved and the text may not be there yet.
        const auto text = [] {
            return QAccessible::queryAccessibleInterface(QApplication::focusWidget())->textInterface();
        };
        waitFor([&] { return text() && text()->characterCount() > 0; });
        pressKey(Qt::Key_Home);
        waitFor([&] { return text()->cursorPosition() == 0; });
        for (int i = 0; i < characters; ++i) {
            // The caret moves some time after the key was sent, so each step is awaited before the
            // next; otherwise the selection could end up too short.
            const int before = text()->cursorPosition();
            pressKey(Qt::Key_Right, Qt::ShiftModifier);
            waitFor([&] { return text()->cursorPosition() > before; });
        }
        pressKey(Qt::Key_Menu);
        waitFor([] { return isShowing(menuName); });
    }

    // Offsets 4 to 9 of "The water rises and falls." cut out "water". The steps 4, 6, 1 lead to
    // the body, its third element, which is the first paragraph after the heading and the picture,
    // and the text in it.
    LXHighlightToken mark()
    {
        const auto at = [&](int offset) {
            return LXBookLocation(book->id(), formats::Cfi(0, {4, 6, 1}, offset));
        };
        return book->createHighlight({at(4), at(9)}, "water").value();
    }

    /// As a click on the highlight does.
    void openMenuOf(LXHighlightToken token, const QRect& rect = {100, 100, 40, 20})
    {
        // A real click first, so that the reader takes the mouse and not the keyboard to be in
        // use.
        QTest::mouseClick(&*title, Qt::LeftButton);
        events().highlightSelectedSubject.send({token, LXPopupMenuLocation(&title->view, rect)});
        // The menu waits until no further click can belong to the same gesture, so it is not there
        // before this interval has passed.
        clock.advance(CountedClick::interval());
    }

    // Lists the rows of the topmost popup, which has to be open. While the deck chooser is open,
    // these are its decks.
    static QStringList rows()
    {
        QStringList names;
        for (auto* button : QApplication::activePopupWidget()->findChildren<QAbstractButton*>()) {
            // A colour button has no text and is listed by its tooltip, such as "Delete
            // highlight".
            if (button->isVisible())
                names << (button->text().isEmpty() ? button->toolTip() : spokenName(button));
        }
        return names;
    }

    static void pointAt(QWidget* widget)
    {
        QWidget* top = QApplication::activePopupWidget();
        // An open popup receives the mouse events, even over a widget that lies outside it. So the
        // move goes to the popup's window, with the widget's centre converted to its coordinates.
        QTest::mouseMove(top->windowHandle(),
                         top->mapFromGlobal(widget->mapToGlobal(widget->rect().center())));
        drainEvents();
    }

    ReaderHost& host() { return title->host; }
    BookReaderDelegate& events() { return title->model.bookReaderDelegate; }
    QList<LXHighlighter> highlighters()
    {
        return host().highlighters.highlighterListViewModel().myHighlighters.value();
    }

    TestEngine engine;
    AnalyticsRecorder analytics;
    ManualScheduler clock;
    BookPtr book;
    bool hasSelection = false;
    QList<NoteAction> notes;
    QStringList cards;
    std::optional<HostedTitle> title;
};

TEST_F(SelectionMenuTest, TheRowsFollowTheTextAndWhatTheTitleAllows)
{
    const QString define = "Define|Search with Wikipedia|";
    // The count of characters decides about Define: 5 select "Mice ", still one word, while 8
    // select "Mice run" and lose the row. A copy limit of 0 takes away Copy and the flashcard. The
    // side-loaded book has no highlighters, notes or flashcards.
    const std::tuple<BookPtr, int, QString> cases[] = {
        {engine.addDownloadedTitle("word", titleHeaded()), 5,
         "Add Note|Copy|" + define + "Create Flashcard|"},
        {engine.addDownloadedTitle("words", titleHeaded()), 8, "Add Note|Copy|Create Flashcard|"},
        {engine.addDownloadedTitle("locked", titleHeaded(), {{"copyLimit", 0}}), 4, "Add Note|" + define},
        {engine.addDownloadedPdf("lockedpdf", {{"copyLimit", 0}}), 3, "Add Note|"},
        {engine.sideLoad("own.epub", titleHeaded()), 4, "Copy|" + define}};
    for (const auto& [each, characters, expected] : cases) {
        SCOPED_TRACE(each->id().toStdString());
        open(each);
        openMenuFor(characters);
        const QStringList shown = rows();
        // Compares what follows the colours. Without that row `indexOf` gives -1, so `mid` starts
        // at 0 and the whole list is compared, which is right for the side-loaded book.
        EXPECT_EQ(shown.mid(shown.indexOf("Add New Highlighter") + 1).join('|'),
                  expected + "Read aloud from here");
        EXPECT_EQ(shown.contains("Add New Highlighter"), !book->isSideLoaded());

        pressKey(Qt::Key_C, Qt::ControlModifier);
        // The shortcut obeys the copy limit too: where copying is not allowed, the menu stays
        // open.
        EXPECT_EQ(isShowing(menuName), !expected.contains("Copy"));
    }
}

TEST_F(SelectionMenuTest, AColourHighlightsRecoloursAndDeletes)
{
    PraxionUserService().createHighlighter("Exam", LXHighlighterColorEnum::Red, false);
    open();
    const LXHighlighter first = highlighters()[0];
    const LXHighlighter second = highlighters()[1];
    openMenuFor(4);
    EXPECT_EQ(focusedName(), first.getLabel());
    EXPECT_EQ(rows().first(), "Create " + first.getLabel() + " highlight");
    // The focus starts on the first colour, so one step to the right and Return highlight with the
    // second.
    pressKey(Qt::Key_Right);
    pressKey(Qt::Key_Return);

    const LXHighlightCollection highlights = book->highlights();
    ASSERT_EQ(highlights.tokens().size(), 1);
    const LXHighlightToken token = highlights.tokens().first();
    EXPECT_EQ(highlights.getSelectionText(token), "Mice");
    EXPECT_EQ(highlights.getHighlighter(token), second);
    EXPECT_FALSE(hasSelection);
    EXPECT_TRUE(title->view.isAncestorOf(QApplication::focusWidget()));

    first.makeActive();
    // The caret is still at the new highlight, so the keyboard opens the menu of that highlight
    // and not one for a selection.
    pressKey(Qt::Key_F10, Qt::ShiftModifier);
    waitFor([] { return isShowing(menuName); });
    // The highlight's own colour comes first and its button deletes, while the other colours
    // recolour.
    EXPECT_THAT(rows().first(2),
                ElementsAre("Delete highlight", "Change to " + first.getLabel() + " highlight"));
    const LXHighlighter third = highlighters()[2];
    const AnnouncementRecorder announced;
    click(third.getLabel());
    EXPECT_EQ(announced.last(), "Highlight changed to " + third.getLabel());
    EXPECT_EQ(highlights.getHighlighter(token), third);
    // Recolouring also makes the chosen highlighter the active one.
    EXPECT_TRUE(third.isActive());

    highlights.setNoteText(token, "Ask");
    openMenuOf(token);
    // The highlight has this colour by now, so the click asks for deletion. A note would be lost
    // with it, hence the question.
    click(third.getLabel());
    waitFor([] { return isShowing("Delete note & highlight?"); });
    click("Delete");
    waitFor([&] { return book->highlights().tokens().isEmpty(); });
}

TEST_F(SelectionMenuTest, AfterAClickReturnHighlightsWithTheRingedColour)
{
    open();
    QTest::mouseClick(&*title, Qt::LeftButton);
    pressKey(Qt::Key_A, Qt::ControlModifier);
    waitFor([] { return isShowing(menuName); });
    // After a mouse click no button has a visible focus, yet Return still takes the ringed colour.
    ASSERT_EQ(focusedName(), "");
    pressKey(Qt::Key_Return);
    EXPECT_EQ(book->highlights().tokens().size(), 1);
    EXPECT_FALSE(isShowing(menuName));

    openMenuOf(book->highlights().tokens().first()); // there the ringed colour deletes
    pressKey(Qt::Key_Return);
    EXPECT_EQ(book->highlights().tokens().size(), 1);
}

TEST_F(SelectionMenuTest, TheSameWordsAreHighlightedOnceWithTheLastColourAndOneNote)
{
    open();
    const QString row[] = {highlighters()[0].getLabel(), highlighters()[1].getLabel(), "Add Note"};
    for (const QString& chosen : row) {
        // The same four characters in each round. The first round creates the highlight, the
        // second recolours it and the third asks for a note without touching the colour.
        openMenuFor(4);
        click(chosen);
        // F7 toggles the caret, so it is turned off here for `openMenuFor` to turn on again.
        pressKey(Qt::Key_F7);
    }
    const LXHighlightCollection highlights = book->highlights();
    ASSERT_EQ(highlights.tokens().size(), 1);
    EXPECT_EQ(highlights.getHighlighter(highlights.tokens().first())->getLabel(), row[1]);
    // The highlight existed before the note was asked for, hence `Edit` and not
    // `AddToNewHighlight`.
    EXPECT_THAT(notes, ElementsAre(NoteAction::Edit)); // which a cancelled note leaves highlighted
}

TEST_F(SelectionMenuTest, AfterAClickOnAHighlightTheKeysReadOnAndNoneDeletesItUnasked)
{
    open();
    const LXHighlightToken token = mark();
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_PageDown}) {
        // Taken anew for each key, since the first one has already moved the page. The key must
        // both close the menu and reach the page.
        const LXBookLocation before = title->view.currentLocation();
        openMenuOf(token);
        ASSERT_TRUE(isShowing(menuName));
        pressKey(key);
        EXPECT_FALSE(isShowing(menuName));
        waitFor([&] { return title->view.currentLocation() != before; });
    }

    openMenuOf(token);
    // An arrow key brings the focus into the menu, and from then on Space presses a button and no
    // longer turns the page.
    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Space);
    waitFor([] { return isShowing("Delete this highlight?"); });
    // Space answers the question with its focused button, which keeps the highlight.
    pressKey(Qt::Key_Space);
    waitFor([] { return !isShowing("Delete this highlight?"); });
    EXPECT_EQ(book->highlights().tokens().size(), 1);
}

TEST_F(SelectionMenuTest, AfterAClickOnAHighlightCtrlCCopiesIt)
{
    open();
    openMenuOf(mark());
    // Emptied first, so that "water" cannot be left over from an earlier copy.
    QGuiApplication::clipboard()->clear();
    pressKey(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "water");
    EXPECT_FALSE(isShowing(menuName));
}

TEST_F(SelectionMenuTest, CtrlCInTheMenuLeavesTheTextSelected)
{
    open();
    openMenuFor(4);
    pressKey(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "Mice");
    EXPECT_FALSE(isShowing(menuName));
    EXPECT_EQ(title->view.getSelectionText(), "Mice");
}

TEST_F(SelectionMenuTest, ShiftAndAnArrowSelectOnWhileTheMenuIsOpen)
{
    open();
    openMenuFor(3);
    ASSERT_EQ(title->view.getSelectionText(), "Mic");
    // The key closes the menu and still extends the selection in the page by the next letter.
    pressKey(Qt::Key_Right, Qt::ShiftModifier);
    EXPECT_FALSE(isShowing(menuName));
    waitFor([&] { return title->view.getSelectionText() == "Mice"; });
}

TEST_F(SelectionMenuTest, ArrowsReachEveryRowOfManyColoursAndGoOnToTheMenu)
{
    // Enough colours to overflow the visible part of the menu, so moving through them has to
    // scroll.
    for (int i = 0; i < 20; ++i)
        PraxionUserService().createHighlighter(QString("Topic %1").arg(i), LXHighlighterColorEnum(i % 10),
                                               i % 3 == 0);
    open();
    openMenuOf(mark());
    saveSnapshots(*findNamed(menuName), "selection-menu");
    // The first press lands on colour 0 and each further one goes down a row of five, so five
    // presses end at 4 times 5, colour 20.
    for (int row = 0; row < 5; ++row)
        pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), highlighters()[20].getLabel());
    // A focused button that was scrolled out of view would have an empty visible region.
    EXPECT_FALSE(QApplication::focusWidget()->visibleRegion().isEmpty());
    // Down leaves the colours for the first row of the menu, while Up from there stops at the
    // button that adds a colour.
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), "Add Note");
    pressKey(Qt::Key_Up);
    EXPECT_EQ(focusedName(), "Add New Highlighter");
}

TEST_F(SelectionMenuTest, TheNoteRowAsksTheMarginOnceTheMenuHasClosed)
{
    open();
    openMenuFor(4);
    pressKey(Qt::Key_Down);
    ASSERT_EQ(focusedName(), "Add Note");
    pressKey(Qt::Key_Return);
    const LXHighlightToken token = book->highlights().tokens().value(0);
    openMenuOf(token);
    click("Add Note");
    book->highlights().setNoteText(token, "Ask");
    openMenuOf(token);
    click("View note");
    // A fresh selection gives `AddToNewHighlight`, a highlight without a note gives `Edit`, and
    // one with text gives `View`.
    EXPECT_THAT(notes, ElementsAre(NoteAction::AddToNewHighlight, NoteAction::Edit, NoteAction::View));
}

TEST_F(SelectionMenuTest, CopiesDefinesReadsAloudAndLeadsToTheHighlighters)
{
    open();
    // Notifications and the request for the preferences share one list, so their order is checked
    // as well.
    QStringList heard;
    localNotifications().subscribe(&*title, [&](const LocalNotification& one) { heard << one.title; });
    QObject::connect(&host(), &ReaderHost::preferencesWanted, [&] { heard << "preferences"; });
    std::optional<LXBookLocation> start;
    QObject::connect(&host(), &ReaderHost::readAloudWanted,
                     [&](const LXBookLocation& from) { start = from; });

    openMenuFor(4);
    click("Define");
    waitFor([] { return isShowing("Definition of Mice"); });
    EXPECT_THAT(findNamed<DefinitionView>("Definition of Mice")->toPlainText().toStdString(),
                HasSubstr("rodents"));
    EXPECT_EQ(analytics.sent(AnalyticsEvent::dictionary_lookup).size(), 1);
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing("Definition of Mice"));

    const LXHighlightToken token = mark();
    // Each row closes the menu, so it is opened again for the next.
    for (const char* row : {"Copy", "Add New Highlighter", "Read aloud from here"}) {
        openMenuOf(token);
        click(row);
        EXPECT_FALSE(isShowing(menuName));
    }
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "water");
    EXPECT_THAT(heard, ElementsAre("Text Copied", "preferences"));
    // Reading starts where the highlight begins.
    EXPECT_EQ(start, book->highlights().getBookLocation(token));

    // A word that looks like markup and is in no dictionary. Title and message have to show the
    // tag as plain text.
    DefinitionView::present(&title->view, {9, 9, 9, 9}, "<b>qwzx");
    waitFor([] { return isShowing("Definition of <b>qwzx"); });
    EXPECT_EQ(findNamed<DefinitionView>("Definition of <b>qwzx")->toPlainText(),
              "No definition found for “<b>qwzx”.");
}

TEST_F(SelectionMenuTest, TheEncyclopediaGetsTheWordAsOneQueryValue)
{
    DependencyOverride<AppClient> browser;
    QByteArray address;
    browser->openExternalBrowser = [&](const QUrl& url) { address = url.toEncoded(); };
    // One word of 13 characters that have a meaning in an address. Left as they are, & would begin
    // another parameter, # the fragment, + could be read as a space and %41 as the letter A.
    open(engine.addDownloadedTitle("essays", titleHeaded("R&D=C++;é#%41")));
    title->configuration.encyclopediaSite = "https://encyclopedia.example";
    openMenuFor(13);
    click("Search with Wikipedia");
    EXPECT_EQ(address,
              "https://encyclopedia.example/wiki/Special:Search?search=R%26D%3DC%2B%2B%3B%C3%A9%23%2541");
}

TEST_F(SelectionMenuTest, TheDeckChooserFollowsThePointerAndTheKeys)
{
    book = engine.addDownloadedTitle("essays", titleHeaded());
    // Stored before the title is opened, so the list that `open` waits for already contains both
    // decks.
    const QString older = storeDeck(*book, "Older");
    storeDeck(*book, "Newer");
    open(book);
    openMenuFor(4);

    QWidget* row = findNamed("Create Flashcard");
    // The click goes to whichever popup is on top, at the place of the row, because an open
    // chooser receives it in place of the menu.
    const auto clickRow = [row] {
        QWidget* popup = QApplication::activePopupWidget();
        QTest::mouseClick(popup, Qt::LeftButton, {},
                          popup->mapFromGlobal(row->mapToGlobal(row->rect().center())));
    };
    pointAt(row);
    // Pointing at the row has just opened the chooser, so a click right after it must not close it
    // again. A second later the same click does.
    clickRow();
    EXPECT_THAT(rows(), ElementsAre("Newer", "Older"));
    clock.advance(1s);
    clickRow();
    EXPECT_FALSE(isShowing("Choose a Deck"));
    pointAt(findNamed("Copy"));
    pointAt(row);
    // Going from the row into the chooser keeps it open; going to another row of the menu closes
    // it.
    pointAt(findNamed("Older"));
    EXPECT_TRUE(isShowing("FLASHCARD DECKS"));
    pointAt(findNamed("Copy"));
    EXPECT_FALSE(isShowing("Choose a Deck"));

    // Two steps up reach Create Flashcard, which is the last row but one.
    pressKey(Qt::Key_Up);
    pressKey(Qt::Key_Up);
    // Both keys close the chooser alone and return the focus to the row it belongs to.
    for (const Qt::Key back : {Qt::Key_Left, Qt::Key_Escape}) {
        pressKey(Qt::Key_Right);
        EXPECT_EQ(focusedName(), "Newer");
        pressKey(back);
        EXPECT_EQ(focusedName(), "Create Flashcard");
    }
    // Return opens the chooser at "Newer", Down moves to "Older" and the second Return picks it.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Down, Qt::Key_Return})
        pressKey(key);
    EXPECT_THAT(cards, ElementsAre(older + ":Mice"));
    EXPECT_FALSE(hasSelection);
}

TEST_F(SelectionMenuTest, OneGestureOpensOneMenuBesideItsTargetAndAPageTurnCallsItOff)
{
    open(engine.addDownloadedPdf("notes"));
    const auto interval = CountedClick::interval();
    KeyboardAccess::shared().enabled.set(false); // as after a click
    pressKey(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return hasSelection; }));
    // For a selection the delay is two click intervals and 500 ms. One millisecond short of that,
    // nothing may show.
    clock.advance(2 * interval + 499ms);
    EXPECT_FALSE(isShowing(menuName));
    clock.advance(1ms);
    pressKey(Qt::Key_Escape);
    // With the mouse in use, Escape ends the selection together with the menu. The keyboard case
    // further down keeps it.
    EXPECT_FALSE(hasSelection);

    pressKey(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return hasSelection; }));
    clock.advance(2 * interval + 500ms);
    QWidget* menu = findNamed(menuName);
    // A press outside a popup is delivered to the popup, so the window's corner is converted to
    // the menu's coordinates and lies outside its area.
    QTest::mouseClick(menu, Qt::LeftButton, {}, menu->mapFromGlobal(title->mapToGlobal(QPoint(1, 1))));
    EXPECT_FALSE(isShowing(menuName));
    EXPECT_TRUE(hasSelection) << "for a command of the menu bar";
    // Cleared by hand, as otherwise `hasSelection` would still be true and the next wait would end
    // before the new selection had arrived.
    title->view.clearTextSelection();

    pressKey(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return hasSelection; }));
    pressKey(Qt::Key_Escape); // before the menu has opened
    EXPECT_FALSE(hasSelection);
    clock.advance(5s);
    EXPECT_FALSE(isShowing(menuName));

    pressKey(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return hasSelection; }));
    clock.advance(2 * interval + 500ms);
    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing(menuName));
    EXPECT_TRUE(hasSelection); // for the next key, since the keyboard is in use
    title->view.clearTextSelection();

    pressKey(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return hasSelection; }));
    // The page turns while the menu is still waiting, so it must not open over the new page.
    title->move([&] { title->view.nextPage(); });
    clock.advance(5s);
    EXPECT_FALSE(isShowing(menuName));

    open();
    const LXHighlightToken token = mark();
    // This request is still waiting when the loop sends its first one. If both opened, the count
    // of menus below would be two.
    events().highlightSelectedSubject.send({token, LXPopupMenuLocation(&title->view, {5, 5, 5, 5})});
    clock.advance(interval / 2);
    title->resize(850, 500); // too low for the menu above or below a line in the middle
    drainEvents();
    const int height = title->view.height();
    // Near the top there is room below the target and near the bottom there is room above it, so
    // the left edges agree. In the middle there is neither, and the menu goes to the side.
    for (const auto& [top, isInLine] : {std::pair(20, true), {height - 20, true}, {height / 2, false}}) {
        const QRect target(100, top, 40, 20);
        openMenuOf(token, target);
        ASSERT_EQ(widgetsNamed(menuName).size(), 1);
        // The menu is a window of its own with a global position, which is moved into the view's
        // coordinates to compare it with the target.
        const QRect menu = findNamed(menuName)->geometry().translated(-title->view.mapToGlobal(QPoint()));
        EXPECT_EQ(menu.left() == target.left(), isInLine);
        EXPECT_FALSE(menu.intersects(target));
    }
    // The menu is open here and has to go with its title.
    title.reset();
    EXPECT_FALSE(isShowing(menuName));
}

TEST_F(SelectionMenuTest, WhoCopiesBeforeTheMenuOpensNeedsNone)
{
    open();
    pressKey(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return hasSelection; }));
    pressKey(Qt::Key_C, Qt::ControlModifier);
    // The page hands over its text later, so the clipboard is polled. Copying also calls off the
    // waiting menu, which the five seconds show.
    EXPECT_TRUE(
        waitUntil([&] { return QGuiApplication::clipboard()->text() == title->view.getSelectionText(); }));
    clock.advance(5s);
    EXPECT_FALSE(isShowing(menuName));
}

TEST_F(SelectionMenuTest, AMenuThatWaitsDoesNotOpenOverAQuestion)
{
    open();
    // The menu is still waiting when the alert appears, and the interval then runs out beneath it.
    events().highlightSelectedSubject.send({mark(), LXPopupMenuLocation(&title->view, {100, 100, 40, 20})});
    presentAlert(&*title, "This link could not be opened", "No program opens it.");
    clock.advance(CountedClick::interval());
    EXPECT_FALSE(isShowing(menuName));
}

TEST_F(SelectionMenuTest, TheWheelKeepsTheSelectionAndAClickOnThePageEndsIt)
{
    open();
    openMenuFor(4);
    QWidget* menu = findNamed(menuName);
    // A point 50 pixels to the right of the menu, so the wheel turns over the page and not over
    // the rows.
    const QPointF beside(menu->width() + 50, 50);
    QWheelEvent wheel(beside, menu->mapToGlobal(beside), {}, {0, -10}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(menu, &wheel);
    EXPECT_FALSE(isShowing(menuName));
    // Scrolling closes the menu but not the selection, so the menu comes back by itself.
    waitFor([] { return isShowing(menuName); });
    EXPECT_TRUE(hasSelection);

    // It is the page that ends the selection, so the press must reach it.
    const QPoint blank = title->view.mapTo(&*title, QPoint(title->view.width() - 60, 200));
    // Sent to the title's window, not to the menu, so the press takes the way it has in use.
    QTest::mouseMove(title->windowHandle(), blank);
    QTest::mousePress(title->windowHandle(), Qt::LeftButton, {}, blank);
    drainEvents();
    QTest::mouseRelease(title->windowHandle(), Qt::LeftButton, {}, blank);
    EXPECT_FALSE(isShowing(menuName));
    waitFor([&] { return !hasSelection; });
}

TEST_F(SelectionMenuTest, SomeoneElsesHighlightCannotBeChanged)
{
    book = engine.addDownloadedTitle("essays", titleHeaded());
    const LXHighlightToken token = mark();
    // Gives the highlighter of the new mark another publisher directly in the store, which makes
    // the highlight one that was shared.
    engine.session().context().store->read([](sqlite::Database& database) {
        database.execute("UPDATE highlighters SET published_by = 'Maria' "
                         "WHERE guid IN (SELECT highlighter FROM highlights)");
    });
    engine.stopService();
    // Let go before the restart, after which the book is fetched again with the changed
    // highlighter.
    book.reset();
    engine.restart();
    open(engine.book("essays"));
    openMenuOf(token);
    EXPECT_TRUE(isShowing("Shared by: Maria"));
    // No colours and no note row are offered, but the rows that leave the highlight as it is
    // remain.
    EXPECT_THAT(rows(), ElementsAre("Copy", "Define", "Search with Wikipedia", "Create Flashcard",
                                    "Read aloud from here"));
}

// Adds the click on a picture, which opens its menu without the delay that text has.
class FigureMenuTest : public SelectionMenuTest
{
protected:
    LXPopupMenuLocation clickPicture()
    {
        KeyboardAccess::shared().enabled.set(false); // whatever was pressed before
        const LXPopupMenuLocation place(&title->view, {100, 100, 300, 200});
        events().imageSelectedSubject.send({title->view.currentLocation(), "book/leaf.png", "A leaf", place});
        drainEvents();
        // Returned so that a test can ask later whether the menu at this place is still open.
        return place;
    }
};

TEST_F(FigureMenuTest, ViewsThePictureOrPutsItOnACard)
{
    open();
    QStringList viewed;
    QObject::connect(
        &host(), &ReaderHost::figureWanted,
        [&](const LXBookLocation&, const QString& path, const QString& alt) { viewed << path << alt; });

    const LXPopupMenuLocation place = clickPicture();
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), "View image");
    click("Add to Flashcard");
    // Reached by a click, the deck list replaces the rows and starts with a way back to them.
    EXPECT_EQ(focusedName(), "Back");
    pressKey(Qt::Key_Return);
    // The way back takes some time on the clock before the focus is on the row again.
    clock.advance(1s);
    EXPECT_EQ(focusedName(), "View image");
    click("Add to Flashcard");
    // No deck is stored, so the row after Back is the hint. Choosing it still sends the picture,
    // with an empty deck name.
    pressKey(Qt::Key_Down);
    EXPECT_EQ(focusedName(), noDeckRow);
    pressKey(Qt::Key_Return);
    EXPECT_THAT(cards, ElementsAre(":book/leaf.png"));
    EXPECT_FALSE(place.menuIsVisible());

    clickPicture();
    EXPECT_THAT(rows(), ElementsAre("View image", "Add to Flashcard"));
    pressKey(Qt::Key_Down);
    pressKey(Qt::Key_Return);
    EXPECT_THAT(viewed, ElementsAre("book/leaf.png", "A leaf"));

    open(engine.sideLoad("own.epub", titleHeaded()));
    clickPicture();
    // A side-loaded book has no flashcards, which leaves viewing as the one row.
    EXPECT_THAT(rows(), ElementsAre("View image"));
}

} // namespace
