/*
 * Checks how commands find their handlers and how notifications show, using real widgets. The
 * command tests register handlers in a table and reach them through the static calls or through
 * key presses. The notification tests post a notice, move the manual scheduler on until its button
 * appears, and then read from FakeWindowManager what a click led to.
 */
#include "clients/MockBook.h"
#include "features/common/CommandTable.h"
#include "features/common/NotificationPresenter.h"
#include "features/common/support/FakeWindowManager.h"
#include "platform/Announcements.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/sheets/SheetTitlebarViewController.h"
#include "ui/support/Driving.h"

#include <QLineEdit>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

TEST(CommandTableTest, ACommandLastsAsLongAsItsTable)
{
    QWidget tab;
    // The table belongs to a child widget while the lookups below pass the tab, so a table has to
    // be found from a widget above its own.
    auto table = std::make_unique<CommandTable>(new QWidget(&tab));
    // The handler destroys the table that holds it, so perform has to cope with losing the entry
    // while its call is still running.
    table->add(Command::RemoveDownload, [&] { table.reset(); });
    EXPECT_FALSE(CommandTable::perform(Command::RemoveDownload, nullptr));
    EXPECT_TRUE(CommandTable::stateOf(Command::RemoveDownload, &tab).visible);

    EXPECT_TRUE(CommandTable::perform(Command::RemoveDownload, &tab));
    EXPECT_FALSE(CommandTable::stateOf(Command::RemoveDownload, &tab).visible);
}

TEST(CommandTableTest, ASheetLetsOnlyTheNamedCommandsThrough)
{
    QWidget tab;
    showAndActivate(tab);
    QStringList performed;
    CommandTable table(&tab);
    table.add(Command::ToggleFitWidth, [&] { performed << "fit"; });
    table.add(Command::PrintBook, [&] { performed << "print"; });

    auto* content = new QLineEdit;
    // ToggleFitWidth is the one command passed on to the tab, so Ctrl+1 gets through from inside
    // the sheet while Ctrl+P stops there.
    forwardCommands(content, &tab, {Command::ToggleFitWidth});
    SheetTitlebarViewController::show(&tab, content, "Preferences", {});
    // Without this wait the keys could still go to the tab, where both handlers are registered.
    ASSERT_TRUE(waitUntil([&] { return content->window() == QApplication::activeWindow(); }));
    pressKey(Qt::Key_P, Qt::ControlModifier);
    pressKey(Qt::Key_1, Qt::ControlModifier);
    EXPECT_THAT(performed, ElementsAre("fit"));
}

/// Tests have no session bus, so every notification ends up in the window.
class NotificationsTest : public testing::Test
{
protected:
    NotificationsTest()
    {
        window.resize(800, 400);
        showAndActivate(window);
        field->setFocus();
    }

    bool delivers(const QString& name)
    {
        // Moves the manual clock past the delay before a notice shows, then waits in real time for
        // its widget.
        scheduler.advance(1s);
        return waitUntil([&] { return isShowing(name); });
    }

    // Declared ahead of the presenter, so it is in place before the presenter is built and
    // outlives it.
    ManualScheduler scheduler;
    QWidget window;
    QLineEdit* field = new QLineEdit(&window);
    FakeWindowManager windows;
    NotificationPresenter presenter{windows};
    BookViewModelPtr book = std::make_shared<BookViewModel>(std::make_shared<MockBook>());
};

TEST_F(NotificationsTest, TheButtonLeadsBackIntoTheProgram)
{
    windows.library = {book};
    showNotification(MyNotificationCategories::openBook, "Book download completed", "It is there.", book);
    ASSERT_TRUE(delivers("Open book"));
    saveSnapshots(window, "notification");
    click("Open book");
    EXPECT_THAT(windows.openedIds(), ElementsAre(book->bookid));

    showNotification(MyNotificationCategories::favoriteAdded, "Added");
    ASSERT_TRUE(delivers("Go to Favorites"));
    click("Go to Favorites");
    EXPECT_THAT(windows.calls, ElementsAre("showFavorites"));
}

TEST_F(NotificationsTest, AClickMeantForANoticeDoesNothingOnTheOneThatTookItsPlace)
{
    showNotification(MyNotificationCategories::openBook, "Book download completed", {}, book);
    ASSERT_TRUE(delivers("Open book"));
    showNotification(MyNotificationCategories::favoriteAdded, "Added");
    ASSERT_TRUE(delivers("Go to Favorites"));
    click("Go to Favorites");
    EXPECT_THAT(windows.calls, ElementsAre());
    // The replacement ignored a click made as soon as it appeared; after one more second the same
    // button answers.
    scheduler.advance(1s);
    click("Go to Favorites");
    EXPECT_THAT(windows.calls, ElementsAre("showFavorites"));
}

TEST_F(NotificationsTest, AMessageIsSpokenAtOnceAndPassesWithoutTakingTheFocus)
{
    QStringList spoken;
    announcements().subscribe(&window, [&](const QString& message) { spoken << message; });
    showNotification(MyNotificationCategories::appTextMsg, "Copy URL", "URL Copied");
    // Lets pending events run without moving the clock, which shows that the notice itself waits
    // for the scheduler.
    drainEvents();
    EXPECT_FALSE(isShowing("Dismiss"));

    ASSERT_TRUE(delivers("Dismiss"));
    // Title and text are spoken as one message joined by a comma, and the exact match also fails
    // if it is spoken twice.
    EXPECT_THAT(spoken, ElementsAre("Copy URL, URL Copied"));
    EXPECT_TRUE(field->hasFocus());
    scheduler.advance(6s);
    EXPECT_FALSE(isShowing("Dismiss"));
}

} // namespace
