/*
 * Opens the options menu for library titles and for explore results, and checks which rows it
 * offers and where a click on them leads. Library titles come from TestEngine by way of
 * FakeLibrary, which records the requests it gets as text. Explore results come from a small stub
 * whose status the test sets. The rows are read from the visible buttons of the popup, so a menu
 * has to be open before they are asked for.
 */
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/model/support/FakeLibrary.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Driving.h"
#include "ui/support/KeyboardAccess.h"

namespace {

// Has a status that the test changes between openings, and counts borrowings instead of making
// them.
class ExploreResult : public BorrowableTitle
{
public:
    QString lxbid() const override { return "tides"; }
    Status status() const override { return now; }
    void borrowAndDownload() override { ++borrows; }
    Stream<std::optional<DownloadState>> downloadStatePublisher() const override { return {}; }

    Status now;
    int borrows = 0;
};

class BookOptionsMenuTest : public testing::Test
{
protected:
    BookOptionsMenuTest()
    {
        window.resize(400, 400);
        showAndActivate(window);
    }

    QStringList rows() const
    {
        QStringList titles;
        for (const BasicButton* row : findNamed("More Options")->findChildren<BasicButton*>()) {
            // A row that is hidden rather than removed is still found as a child, so visibility
            // decides what counts as offered.
            if (row->isVisible())
                titles << row->title();
        }
        return titles;
    }

    QStringList open(const BookPtr& book)
    {
        const BookViewModelPtr title = library.awaitBook(book->id());
        title->setActive(true);
        menu.showMenu(title, anchor, [this] { ++closings; });
        // EXPECT and not ASSERT, because ASSERT returns without a value and does not compile in a
        // function that returns a list.
        EXPECT_TRUE(waitUntil([] { return isShowing("More Options"); }));
        return rows();
    }

    TestEngine engine;
    ManualScheduler scheduler;
    LibraryViewModel_V2 model;
    // Stands after the model it points to and before the menu that uses it, since members are
    // destroyed in reverse order.
    FakeLibrary library{&model};
    int closings = 0;
    QWidget window;
    BasicButton* anchor = new BasicButton("Options", &window);
    BookOptionsMenuCoordinator menu{library};
};

} // namespace

TEST_F(BookOptionsMenuTest, OffersWhatEachKindOfTitleAllows)
{
    EXPECT_EQ(open(engine.addTitle("cloud")), (QStringList{"Download Book", "Book Details",
                                                           "Add to Favorites", "View Accessibility Claims"}));
    EXPECT_EQ(open(engine.sideLoad("mine.epub")),
              (QStringList{"Open book", "Book Details", "Add to Favorites", "Remove from Device"}));
    EXPECT_EQ(open(engine.addTitleFile("lab", {}, {{"title", "Lab"}, {"kind", "Access Code"}})),
              (QStringList{"Access Code Instructions", "Add to Favorites", "View Accessibility Claims"}));
    // The first three rows are compared, so what follows them is left open.
    EXPECT_EQ(open(engine.addTitle("bundle", EpubBuilder::textbook(), {{"kind", "Online Resource Bundle"}}))
                  .mid(0, 3),
              (QStringList{"Download Book", "Access Code Instructions", "Book Details"}));
    // Four menus were opened and opening one closes the one before, so three have closed and the
    // last is still up.
    EXPECT_EQ(closings, 3);
}

TEST_F(BookOptionsMenuTest, AnOpenMenuGrowsWithTheDownloadAndKeepsItsFocus)
{
    KeyboardAccess::shared().enabled.set(true); // as after Tab
    open(engine.addTitle("tides"));
    const QWidget* popup = findNamed("More Options");
    const int height = popup->height();
    // Puts the focus on Book Details, the second row, which keeps its place while the rows around
    // it change.
    pressKey(Qt::Key_Down);

    library.findBookViewModel("tides")->downloadAsset();
    // Read without a wait, so the row must have changed by the time downloadAsset returns.
    EXPECT_EQ(rows().first(), "Cancel Download");
    // The height is part of the condition because the finished download brings six rows, and the
    // popup has to make room for them.
    ASSERT_TRUE(waitUntil([&] { return isShowing("Remove from Device") && popup->height() > height; }));
    EXPECT_EQ(rows(), (QStringList{"Open book", "Book Details", "Add to Favorites", "Check for Book Updates",
                                   "View Accessibility Claims", "Remove from Device"}));
    EXPECT_EQ(focusedName(), "Book Details");
}

TEST_F(BookOptionsMenuTest, EachChoiceClosesTheMenuAndReachesTheLibrary)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    const std::pair<const char*, const char*> choices[] = {
        {"Open book", "downloadBookIfOnline tides"},
        {"Book Details", "presentBookInfoPanel tides"},
        {"Check for Book Updates", "checkForBookUpdate tides showErrors"},
        {"View Accessibility Claims", "presentBookInfoPanel tides claims"},
        {"Remove from Device", "confirmRemoveFromDevice tides"},
    };
    for (const auto& [row, call] : choices) {
        // Cleared so that value(0) is the first request of this round. If the click records
        // nothing, value gives an empty string and the comparison fails without a crash.
        library.calls.clear();
        open(book);
        click(row);
        EXPECT_EQ(library.calls.value(0), call);
        EXPECT_FALSE(isShowing("More Options"));
    }
    EXPECT_EQ(library.lastOpener, anchor);
}

TEST_F(BookOptionsMenuTest, AnExploreResultIsBorrowedUnlessThatIsUnderWay)
{
    using enum LXExploreAssetBorrowStatusEnum;
    // Borrowable appears three times, so the flags after it decide: with none set the title can be
    // borrowed, with the second set the row asks to wait, and with the third set as well it offers
    // to cancel.
    const std::pair<BorrowableTitle::Status, const char*> cases[] = {
        {{Borrowable}, "Borrow book"},
        {{Activatable}, "Download Book"},
        {{AlreadyOwned, true}, "Open book"},
        {{Borrowable, false, true, true}, "Cancel Download"},
        {{Borrowable, false, true}, "Please Wait..."},
    };
    ExploreResult result;
    for (const auto& [status, row] : cases) {
        result.now = status;
        menu.showMenu(result, anchor);
        EXPECT_EQ(rows(), QStringList{row});
        click(row);
    }
    // The count runs over the whole loop: five rows are clicked and four calls arrive, so one of
    // the choices leaves the loan alone.
    EXPECT_EQ(result.borrows, 4);
}

TEST_F(BookOptionsMenuTest, AnExploreResultThatIsInTheLibraryCanBecomeAFavourite)
{
    engine.addTitle("tides");
    const BookViewModelPtr title = library.awaitBook("tides");
    ExploreResult result;
    menu.showMenu(result, anchor);
    click("Add to Favorites");
    // The stub and the library title share the id "tides", so a favourite chosen on the result
    // shows on the library's view model.
    EXPECT_TRUE(waitUntil([&] { return title->isFavorite.value(); }));
}
