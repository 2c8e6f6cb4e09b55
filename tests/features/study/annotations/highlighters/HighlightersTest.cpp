/*
 * Checks how highlighters are listed, created, edited and deleted, and how a single highlight is
 * deleted. The tests of the list put it into the shared window with showList(), open a sheet from
 * it with openSheet() and go on by click and key. What comes of it is read from the rows in view,
 * the highlights of the book and the recorded announcements and analytics. Highlighters made
 * before showList() come from the fixture's add() and named().
 */
#include "clients/DateClient.h"
#include "clients/StorageClients.h"
#include "features/study/annotations/highlighters/HighlighterColors.h"
#include "features/study/annotations/highlighters/ManageHighlightersViewController.h"
#include "features/study/annotations/highlighters/support/HighlightersFixture.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/KeyboardAccess.h"

#include <QLineEdit>
#include <QTest>

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class HighlightersTest : public HighlightersFixture
{
protected:
    void showList() { show(new ManageHighlightersViewController(coordinator, std::nullopt)); }

    /// Clicks, and waits for the sheet to have the keyboard.
    void openSheet(const QString& control)
    {
        click(control);
        // The window that holds Cancel is the sheet. Keys typed before it is active could go to
        // the window behind it.
        ASSERT_TRUE(waitUntil([&] { return QApplication::activeWindow() == findNamed("Cancel")->window(); }));
    }

    static QLineEdit* nameField() { return findNamed<QLineEdit>("Highlighter name"); }
    static bool isChosen(const QString& color) { return findNamed<BasicButton>(color)->isOn(); }

    /// From the top.
    QStringList rows()
    {
        // The map sorts by height in the window, so the order in which the buttons were created
        // does not matter. Two buttons at one height would replace each other, but the rows stand
        // in a single column.
        QMap<int, QString> titles;
        for (const BasicButton* button : window.findChildren<BasicButton*>()) {
            // The ending of the name leaves out the delete buttons, whose names begin with
            // "Delete" and end with the label.
            if (button->isVisible() && button->accessibleName().endsWith("activate to manage"))
                titles.insert(button->mapTo(&window, QPoint()).y(), button->title());
        }
        return titles.values();
    }
};

} // namespace

TEST(HighlighterColors, WhatIsNotInTheTableHasAFallback)
{
    const auto unknown = LXHighlighterColorEnum::Count;
    EXPECT_EQ(colorName(unknown), "Pink");
    EXPECT_EQ(defaultHighlighterName(unknown), "Need Clarification");
    EXPECT_EQ(colorName("#8ac6ff"), "Dark Blue");
    EXPECT_EQ(colorName("#FFA0EA"), "Yellow");
}

TEST_F(HighlightersTest, TheListIsByRecentUseThenByNameAndRemembersIt)
{
    // A stored record of recent use that cannot be parsed has to count as no use at all, which
    // leaves the order to the names alone.
    dependency<AnonymousUserStorageEntityClient>().setText("{broken",
                                                           HighlighterListViewModel::recentHighlightersKey);
    DateClient clock;
    // Each reading is a second later than the one before, so two activations in quick succession
    // cannot share a time that would leave their order open.
    clock.now = [time = QDateTime::currentDateTime()]() mutable { return time = time.addSecs(1); };
    const DependencyOverride ticking(clock);
    add("Marker 10");
    add("Marker 9");
    const auto list = std::make_unique<HighlighterListViewModel>();
    // Digits compare as numbers: 9 comes before 10, which plain text order would turn round.
    EXPECT_THAT(labelsOf(list->allHighlighters.value()),
                ElementsAre("Groovy Green", "Marker 9", "Marker 10", "Mellow Yellow"));

    named("Mellow Yellow").makeActive();
    named("Marker 10").makeActive();
    EXPECT_EQ(list->activeHighlighter.value()->getLabel(), "Marker 10");
    // A new view model has only what was stored to go by. The last one used comes first, then the
    // one before, then the unused ones by name.
    EXPECT_THAT(labelsOf(HighlighterListViewModel().myHighlighters.value()),
                ElementsAre("Marker 10", "Mellow Yellow", "Groovy Green", "Marker 9"));
}

TEST_F(HighlightersTest, ANewHighlighterGetsAnUnusedColourWhoseNameFollowsUntilOneIsTyped)
{
    // Red has no highlighter here, but its default name is taken, by this teal one. The sheet goes
    // on to propose Peachy Pink.
    add("Rad Red", Color::Teal);
    add("Sky", Color::Blue);
    showList();
    openSheet("Add New Highlighter");
    EXPECT_THAT(announced.values, Contains("Create highlighter panel active"));
    EXPECT_TRUE(isChosen("Peachy Pink"));
    EXPECT_EQ(nameField()->text(), "Peachy Pink");
    EXPECT_EQ(focusedName(), "Add");

    click("Brave Blue");
    EXPECT_EQ(nameField()->text(), "Brave Blue");
    nameField()->selectAll();
    QTest::keyClick(nameField(), Qt::Key_Backspace);
    EXPECT_FALSE(findNamed("Add")->isEnabled());
    // Return must do nothing while the name is empty; a closed sheet would have no field for the
    // typing that follows.
    QTest::keyClick(nameField(), Qt::Key_Return);
    QTest::keyClicks(nameField(), "Q&A <b>");
    // The name is the user's own by now, so another colour leaves it as it is. Its ampersand and
    // angle brackets must also come out as typed, not as a mnemonic or as markup.
    click("Handsome Hazel");
    EXPECT_TRUE(isShowing("Private Highlighters can only be seen by you."));
    click("Public");
    EXPECT_TRUE(isShowing("Public highlighters can be seen by everyone who follows you."));
    QTest::keyClick(nameField(), Qt::Key_Return);

    EXPECT_FALSE(isShowing("Cancel"));
    EXPECT_TRUE(isShowing("Brown Public Highlighter Q&A <b>, activate to manage"));
    // The count is taken without the new highlighter: two of the account, Rad Red and Sky make 4.
    EXPECT_THAT(analytics.sent(AnalyticsEvent::highlighter_add),
                ElementsAre(QVariantMap{
                    {"lxbid", "tides"}, {"color", "Handsome Hazel"}, {"number_of_highlighters", 4}}));
}

TEST_F(HighlightersTest, ANameMayBeTypedAtOnceInPlaceOfTheProposedOne)
{
    showList();
    // Does without openSheet(), whose wait would hide the case: a key that still arrives at the
    // main window has to end up in the name field.
    QTest::mouseClick(findNamed("Add New Highlighter"), Qt::LeftButton);
    QTest::keyClick(window.windowHandle(), 's'); // opens the sheet, which is not active yet
    EXPECT_EQ(nameField()->text(), "s");
}

TEST_F(HighlightersTest, WithEveryColourTakenTheSheetWaitsForAName)
{
    for (int color = 0; color < 10; ++color)
        add(QString::number(color), Color(color));
    showList();
    openSheet("Add New Highlighter");
    EXPECT_TRUE(isChosen("Rad Red"));
    EXPECT_TRUE(nameField()->hasFocus() && nameField()->text().isEmpty());

    // Text from an input method arrives without key presses, and has to enable Add as typed
    // letters do.
    compose("뜻");
    EXPECT_TRUE(findNamed("Add")->isEnabled());
    QTest::keyClicks(nameField(), "Dropped");
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing("Cancel"));
    // Ten were added above and two belong to the account. The name that was being typed went with
    // the sheet.
    EXPECT_EQ(rows().size(), 12);
}

TEST_F(HighlightersTest, RowsAreByNameAndAnEditKeepsTheFocusOnItsRow)
{
    named("Groovy Green").setLabel("cherry");
    named("Mellow Yellow").setLabel("Banana");
    add("apple");
    showList();
    // Case is ignored: by character code, Banana would come before apple.
    EXPECT_THAT(rows(), ElementsAre("apple", "Banana", "cherry"));

    scheduler.advance(500ms);
    // The word Public has a place of its own in the name. A private highlighter leaves it empty,
    // hence the two spaces.
    EXPECT_EQ(focusedName(), "Teal  Highlighter apple, activate to manage");
    openSheet(focusedName());
    EXPECT_TRUE(isChosen("Tenacious Teal"));
    // In an edit the name already belongs to the highlighter, so choosing a colour proposes no
    // other.
    click("Rad Red");
    EXPECT_EQ(nameField()->text(), "apple");
    nameField()->setText("Zebra");
    click("Save");

    drainEvents();
    EXPECT_THAT(rows(), ElementsAre("Banana", "cherry", "Zebra"));
    // The new name moves the row from first to last, and the focus has to move along with it.
    EXPECT_EQ(window.focusWidget(), findNamed("Red  Highlighter Zebra, activate to manage"));
    EXPECT_THAT(analytics.sent(AnalyticsEvent::highlighter_edit_name),
                ElementsAre(QVariantMap{{"lxbid", "tides"}, {"name", "Zebra"}}));

    showAndActivate(window);
    // One step back from Zebra is the delete button of the row above, so the tab order follows the
    // new order of the rows.
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_EQ(focusedName(), "Delete Green  Highlighter cherry");
}

TEST_F(HighlightersTest, DeletingAHighlighterAsksAndTakesItsHighlightsButNeverTheLast)
{
    const auto kept = highlight(named("Mellow Yellow"));
    highlight(named("Groovy Green"), "note");
    const BookPtr other = engine.addDownloadedTitle("waves");
    // Takes Groovy Green, which highlight() has just left active. This makes two highlights in two
    // titles, of which only the first has a note.
    other->createHighlight(passageIn(*other, 0), "cells");
    showList();
    openSheet("Delete Green  Highlighter Groovy Green");
    EXPECT_TRUE(
        isShowing(R"(Are you sure you want to delete "Groovy Green" and all of its highlights and notes?)"));
    EXPECT_TRUE(isShowing("This deletes 2 highlights and 1 note. 1 other title loses some of them."));
    // Return has to leave both highlighters in place, so a hasty key press deletes nothing.
    pressKey(Qt::Key_Return);
    EXPECT_EQ(rows().size(), 2);

    openSheet("Delete Green  Highlighter Groovy Green");
    click("Delete");
    EXPECT_THAT(rows(), ElementsAre("Mellow Yellow"));
    EXPECT_THAT(book->highlights().tokens(), ElementsAre(kept));
    EXPECT_FALSE(findNamed("Delete Yellow  Highlighter Mellow Yellow")->isEnabled());
}

TEST_F(HighlightersTest, DeletingAHighlightAsksOnlyAboutANote)
{
    show(new QWidget);
    KeyboardAccess::shared(); // sees the click: what a key deletes is always asked about
    QTest::mouseClick(&window, Qt::LeftButton);
    const AnnouncementRecorder announced;
    const auto remove = [&](const QString& note, HighlightersCoordinator::Confirm confirm) {
        coordinator.deleteHighlight(book->highlights(), highlight(named("Groovy Green"), note), confirm);
        drainEvents();
    };
    remove("", HighlightersCoordinator::Confirm::IfLosesWork);
    remove("note", HighlightersCoordinator::Confirm::Never);
    EXPECT_THAT(book->highlights().tokens(), IsEmpty());
    EXPECT_THAT(announced.messages, ElementsAre("Highlight deleted", "Highlight deleted"));

    // A note of a single space is still a note, and is asked about.
    remove(" ", HighlightersCoordinator::Confirm::IfLosesWork);
    EXPECT_TRUE(isShowing("Delete note & highlight?"));
    click("Cancel");
    const auto token = book->highlights().tokens().at(0);
    // The cancelled deletion reports nothing; these two events are from the calls that went
    // through.
    EXPECT_EQ(analytics.sent(AnalyticsEvent::highlight_delete).size(), 2);

    // Without a third argument the coordinator asks about this note too.
    coordinator.deleteHighlight(book->highlights(), token);
    drainEvents();
    click("Delete");
    EXPECT_THAT(book->highlights().tokens(), IsEmpty());
    // The length is that of "cells", 5 characters, and is sent as text.
    EXPECT_EQ(analytics.sent(AnalyticsEvent::highlight_delete).last(),
              (QVariantMap{{"lxbid", "tides"}, {"sync_id", token.id}, {"length", "5"}}));
}
