/*
 * Puts the shelves, the recent activity row and the explore results in a real window and works
 * them with mouse, keyboard and scrolling. The shelf tests use a FakeLibrary without a view model,
 * so a test sets the lists itself and reads the actions back from the recorded calls. The explore
 * tests put the library over a model and an engine, so borrowing and downloading really happen.
 * Many tests change a list while a card is focused, selected or clicked, and check that the effect
 * stays with the title and not with its position.
 */
#include "clients/AppClient.h"
#include "clients/LocationsClient.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/downloads/support/SlowBook.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/library/shelves/BookListViewController.h"
#include "features/library/shelves/GridViewDataSource.h"
#include "features/library/shelves/cards/CardCoverView.h"
#include "features/library/shelves/cards/ExploreTitle.h"
#include "features/library/shelves/recent/RecentActivityViewController.h"
#include "formats/Images.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"
#include "support/ManualScheduler.h"
#include "ui/lists/CollectionFlowLayout.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/support/CountedClick.h"

#include "ui/support/Driving.h"

#include <QAbstractButton>
#include <QBoxLayout>
#include <QScrollBar>
#include <QTest>

namespace {

// Uses the name as both id and title, replacing whatever the fields held, so the same word
// identifies a title in recorded calls, in selectedId() and in the names of cards.
BookViewModelPtr title(const QString& name, LXBookMetadata::Fields fields = {})
{
    fields.id = fields.title = name;
    return std::make_shared<BookViewModel>(
        std::make_shared<MockBook>(std::make_shared<LXBookMetadata>(std::move(fields))));
}

// Makes new view models on each call, so two lists with the same names share no pointers. A test
// that expects a title to be recognised after a change must reuse the books it already has.
BookList numberedTitles(int count)
{
    BookList books;
    for (int number = 1; number <= count; ++number)
        books.append(title(QString("Volume %1").arg(number)));
    return books;
}

// One colour throughout, so a single pixel is enough to tell which cover a card shows.
QByteArray plainCover(QSize size, QColor color)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(color);
    return formats::encodePng(image);
}

// Finds a card that has already been built and whose book is not downloaded; the name of a
// downloaded one has extra words in it.
CardCoverView* coverOf(const QString& name)
{
    return findNamed("Book card for " + name)->findChild<CardCoverView*>();
}

// The centre lies inside the picture whatever shape the cover was fitted to.
QColor middleOf(const CardCoverView* cover)
{
    return cover->picture().toImage().pixelColor(cover->picture().rect().center());
}

struct ShelvesTest : testing::Test
{
    // The window's layout takes the view in, and with that the window becomes its parent and
    // owner. Pending events are processed before returning, so sizes and positions can be read
    // straight away.
    template <class View>
    View* present(View* view)
    {
        column->addWidget(view);
        window.resize(1100, 1000);
        showAndActivate(window);
        QCoreApplication::processEvents();
        return view;
    }

    // Sets the list before the shelf is made, so the shelf starts with these books and does not
    // pass through an empty state first.
    BookListViewController* showShelf(ShelfType type, const BookList& books)
    {
        (type == ShelfType::myLibrary ? library.unfilteredBooklist : library.favoritesBooklist).set(books);
        return present(new BookListViewController(type, library, optionsMenu, userState));
    }

    QString selectedId() const
    {
        const BookViewModelPtr& book = library.selectedBookViewModel.value();
        return book ? book->bookid : QString();
    }

    ManualScheduler scheduler;
    TestEngine engine;
    // Has no view model, so a request to open or download is noted and goes no further.
    FakeLibrary library;
    BookOptionsMenuCoordinator optionsMenu{library};
    UserState userState;
    QWidget window;
    QVBoxLayout* column = new QVBoxLayout(&window);
};

TEST_F(ShelvesTest, FollowsItsListFromEmptyToFilledAndBack)
{
    showShelf(ShelfType::myLibrary, {});
    EXPECT_FALSE(isShowing("0 Titles"));
    // The keyboard focus is checked after scheduled time has passed, not as soon as the shelf
    // appears.
    scheduler.advance(1s);
    EXPECT_EQ(focusedName(), "Learn More");
    click("Visit our Store");
    EXPECT_EQ(library.calls, QStringList{"openStoreInBrowser main"});

    library.unfilteredBooklist.set(numberedTitles(1));
    EXPECT_TRUE(isShowing("1 Title"));
    EXPECT_FALSE(isShowing("Visit our Store"));

    library.unfilteredBooklist.set(numberedTitles(3));
    EXPECT_TRUE(isShowing("3 Titles"));
    EXPECT_TRUE(isShowing("My Books (3)"));
    // The counts above change at once with the list, but the cards may take a few turns of the
    // event loop.
    ASSERT_TRUE(waitUntil([] { return isShowing("Book options for: Volume 3"); }));
    EXPECT_EQ(findNamed("Book card for Volume 3")->size(), QSize(238, 456));

    // A list that is absent must look the same as an empty one, and the banner with its Close
    // button must go with the books.
    library.unfilteredBooklist.set(std::nullopt);
    EXPECT_TRUE(isShowing("Visit our Store"));
    EXPECT_FALSE(isShowing("Close"));
}

TEST_F(ShelvesTest, EmptyFavoritesOffersOnlyItsQuestions)
{
    DependencyOverride<AppClient> browser;
    QUrl browsed;
    browser->openExternalBrowser = [&](const QUrl& url) { browsed = url; };
    showShelf(ShelfType::favorites, {});
    EXPECT_TRUE(isShowing("Organize Your Content for Quick Access"));
    EXPECT_FALSE(isShowing("Visit our Store"));
    saveSnapshots(window, "shelf-empty");

    click("View FAQs");
    ASSERT_TRUE(waitUntil([&] { return !browsed.isEmpty(); }));
    EXPECT_EQ(browsed.toString(), await(dependency<LocationsClient>().getFavoritesSupportUrl()));
}

TEST_F(ShelvesTest, AClosedBannerStaysClosedOnItsOwnShelf)
{
    const QPointer first = showShelf(ShelfType::myLibrary, numberedTitles(1));
    click("Close");
    scheduler.advance(1s);
    EXPECT_FALSE(isShowing("Quickly Access Your Content"));
    delete first;

    // A second UserState has to find what the first one stored. The choice belongs to one shelf,
    // so favorites still shows its own banner.
    UserState afterRestart;
    EXPECT_FALSE(ShelfViewModel(ShelfType::myLibrary, library, afterRestart).shouldShowOnboarding());
    EXPECT_TRUE(ShelfViewModel(ShelfType::favorites, library, afterRestart).shouldShowOnboarding());
}

TEST_F(ShelvesTest, AClickOnACoverActsOnceOnTheTitleThatWasUnderThePointer)
{
    const BookList books{title("Tides"), title("Lab", {.kind = "Access Code"})};
    showShelf(ShelfType::myLibrary, books);
    BookViewModelPtr announced;
    library.titlePressed.subscribe(&window, [&](const BookViewModelPtr& book) { announced = book; });

    // Two quick clicks must give one action. The pause after them keeps the next click from being
    // counted together with this pair.
    doubleClick(coverOf("Tides"));
    scheduler.advance(2s);
    click(findNamed("Lab"));
    EXPECT_EQ(library.calls, (QStringList{"openOrDownloadBook Tides", "showAccessCodeInfo Lab"}));

    scheduler.advance(2s);
    CardCoverView* cover = coverOf("Tides");
    QTest::mousePress(cover, Qt::LeftButton);
    // The press alone announces nothing, so the value is still "Lab" from the click before. The
    // release announces "Tides".
    EXPECT_EQ(announced, books[1]);
    QTest::mouseRelease(cover, Qt::LeftButton);
    EXPECT_EQ(announced, books[0]);
    // The list changes after the release but before the click is acted on, so another title now
    // has that place. The action must still go to "Tides", which was there when the mouse was
    // used.
    library.unfilteredBooklist.set(BookList{books[1], books[0]});
    scheduler.advance(CountedClick::interval());
    // Skips the two calls made earlier in the test.
    EXPECT_EQ(library.calls.mid(2), QStringList{"openOrDownloadBook Tides"});
}

TEST_F(ShelvesTest, TheKeyboardSelectsCardsAndOpensTheirMenuWhichScrollingCloses)
{
    // Thirty titles are more than the window can show, so there is something to scroll.
    BookListViewController* shelf = showShelf(ShelfType::myLibrary, numberedTitles(30));
    findNamed("Store")->setFocus();
    // Tab goes from the store button into the grid and Right moves on by one card, which makes
    // Volume 2 the current one.
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Right);
    EXPECT_EQ(focusedName(), "Book card for Volume 2");
    EXPECT_EQ(selectedId(), "Volume 2");

    pressKey(Qt::Key_Return);
    ASSERT_TRUE(waitUntil([] { return isShowing("Book Details"); }));
    // Return on a card opens its menu and must not open the book.
    EXPECT_EQ(library.calls, QStringList());
    EXPECT_EQ(selectedId(), "Volume 2");

    shelf->verticalScrollBar()->setValue(100);
    EXPECT_TRUE(waitUntil([] { return !isShowing("Book Details"); }));
    // A hidden shelf gives up the selection, so nothing stays selected that the reader cannot see.
    shelf->hide();
    EXPECT_EQ(selectedId(), "");

    shelf->show();
    // With the mouse used last, focus returning to the grid must select a title but leave the
    // scroll position alone. Jumping to the selected card would take the reader away from what
    // they were looking at.
    QTest::mousePress(&window, Qt::LeftButton);
    findNamed("Store")->setFocus();
    shelf->verticalScrollBar()->setValue(2000);
    findNamed("My Books (30)")->setFocus();
    EXPECT_NE(selectedId(), "");
    EXPECT_GT(shelf->verticalScrollBar()->value(), 1500);
}

TEST_F(ShelvesTest, AKeyAfterTheMouseActsOnTheTitleThatWasClickedAndShowsIt)
{
    const BookList books = numberedTitles(30);
    BookListViewController* shelf = showShelf(ShelfType::myLibrary, books);
    QWidget* grid = findNamed("My Books (30)");
    click(coverOf("Volume 2"));

    shelf->hide(); // behind the reader's tab
    // Swaps the first two while the shelf is hidden, so remembering a position instead of a title
    // would give Volume 1 later.
    library.unfilteredBooklist.set(BookList{books[1], books[0]} + books.mid(2));
    shelf->show();
    findNamed("Store")->setFocus();
    shelf->verticalScrollBar()->setValue(2000);
    grid->setFocus();
    // The focus brings the selection back although its card is far above the visible part, and it
    // does not scroll there yet.
    EXPECT_GT(shelf->verticalScrollBar()->value(), 1500);
    EXPECT_EQ(selectedId(), "Volume 2");

    // A key acts on the selected title, so now the shelf has to scroll until that card can be
    // seen.
    pressKey(Qt::Key_Return);
    ASSERT_TRUE(waitUntil([] { return isShowing("Book Details"); }));
    EXPECT_FALSE(findNamed("Book card for Volume 2")->visibleRegion().isEmpty());
}

TEST_F(ShelvesTest, TheSelectionKeepsItsTitleOrMovesBackByOne)
{
    const BookList books = numberedTitles(4);
    BookListViewController* shelf = showShelf(ShelfType::favorites, books);
    // Focusing a button inside a card selects the card's title.
    findNamed<QAbstractButton>("Book options for: Volume 3")->setFocus();

    // Volume 3 moves from index 2 to index 1 and stays selected.
    library.favoritesBooklist.set(BookList{books[0], books[2], books[1], books[3]});
    EXPECT_EQ(selectedId(), "Volume 3");
    // Volume 3 is removed from index 1, so the selection steps back to index 0, which is Volume 1,
    // and the keyboard focus goes there too.
    library.favoritesBooklist.set(BookList{books[0], books[1], books[3]});
    EXPECT_EQ(selectedId(), "Volume 1");
    EXPECT_EQ(focusedName(), "Book card for Volume 1");

    library.favoritesBooklist.set(numberedTitles(500) + BookList{books[0]});
    // The 500 new titles include another "Volume 1", so the pointer is compared here and not the
    // id.
    EXPECT_EQ(library.selectedBookViewModel.value(), books[0]);
    // The kept title is now at index 500. At most four cards of 238 fit across 1100, so at least
    // 125 rows of 456 lie above it, about 57,000 in height, and the shelf has to scroll far down
    // to show it.
    EXPECT_TRUE(waitUntil([&] { return shelf->verticalScrollBar()->value() > 40'000; }));
}

TEST_F(ShelvesTest, TheKeyboardStaysWithATitleThatIsOpenedAndMovesToTheFront)
{
    const BookList books = numberedTitles(4);
    BookListViewController* shelf = showShelf(ShelfType::myLibrary, books);
    findNamed("Store")->setFocus();
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Right);
    pressKey(Qt::Key_Right);

    // A screen reader may ask for the name of what had the focus only after the change.
    const QWidget* focused = QApplication::focusWidget();
    library.unfilteredBooklist.set(BookList{books[2], books[0], books[1], books[3]});
    // The focused widget must travel with its title. If cards were simply refilled in place, this
    // one would now carry another name while it held the focus.
    EXPECT_EQ(QApplication::focusWidget(), focused);
    EXPECT_EQ(focused->accessibleName(), "Book card for Volume 3");
    pressKey(Qt::Key_Right);
    EXPECT_EQ(focusedName(), "Book card for Volume 1");

    shelf->hide(); // behind the reader's tab
    // While the shelf is hidden, Volume 1 goes from index 1 to index 2. The focus has to find it
    // there, not return to the old position.
    library.unfilteredBooklist.set(BookList{books[2], books[1], books[0], books[3]});
    shelf->show();
    findNamed("Store")->setFocus();
    findNamed("My Books (4)")->setFocus();
    EXPECT_EQ(focusedName(), "Book card for Volume 1");
}

TEST_F(ShelvesTest, AVastShelfHasFewCardsAndReachesItsLast)
{
    BookListViewController* shelf = showShelf(ShelfType::myLibrary, numberedTitles(6000));
    // The list is laid out in full even though few cards exist: 6000 titles in rows of at most
    // four give at least 1500 rows of 456, or 684,000 in height.
    ASSERT_TRUE(waitUntil([&] { return shelf->verticalScrollBar()->maximum() > 600'000; }));
    shelf->verticalScrollBar()->setValue(shelf->verticalScrollBar()->maximum());
    EXPECT_TRUE(isShowing("Book card for Volume 6000"));
    // Cards are reused while scrolling, so their number depends on the window and not on the size
    // of the library.
    EXPECT_LT(shelf->findChildren<BookCardViewItem*>().size(), 20);
}

TEST_F(ShelvesTest, CoversAreFittedAndALateOneStaysOffAReusedCard)
{
    const BookList books{title("Red"), title("Wide"), title("Broken")};
    showShelf(ShelfType::myLibrary, {books[0]});
    // Read before the card has a cover, as the colour that a cover which cannot be decoded must
    // leave in place.
    const QColor blank = middleOf(coverOf("Red"));

    books[0]->coverItem.set(BookCoverItem{plainCover({100, 400}, Qt::red)});
    books[1]->coverItem.set(BookCoverItem{plainCover({600, 300}, Qt::blue)});
    books[2]->coverItem.set(BookCoverItem{"no picture"});
    // The card that showed "Red" may now be given to "Broken", at the moment when Red's new cover
    // is still on its way. That late cover must not land on the wrong title.
    library.unfilteredBooklist.set(BookList{books[2], books[1], books[0]});
    ASSERT_TRUE(waitUntil([] {
        return isShowing("Book card for Red") && middleOf(coverOf("Red")) == Qt::red
               && middleOf(coverOf("Wide")) == Qt::blue;
    }));
    EXPECT_EQ(middleOf(coverOf("Broken")), blank);
    // The tall cover would be 880 high at a width of 220, so it is held to 292. The wide one keeps
    // its shape: 220 * 300 / 600 = 110.
    EXPECT_EQ(coverOf("Red")->picture().size(), QSize(220, 292));
    EXPECT_EQ(coverOf("Wide")->picture().size(), QSize(220, 110));

    library.unfilteredBooklist.set(books);
    // Checked without waiting: a cover that was fitted once must not leave a blank moment when its
    // card changes.
    EXPECT_EQ(middleOf(coverOf("Red")), Qt::red) << "a cover that was shown before is there at once";
}

TEST_F(ShelvesTest, ACardKeepsItsCoverWhileTheLibraryLetsOldOnesGo)
{
    // Supplies a cover on request, so that loading and loading again can be tested without files.
    // The books keep the mock's default title, so just one of them is put on the shelf to keep the
    // card's name unique.
    struct RedBook : MockBook
    {
        Task<std::optional<LXImage>> loadCover() override
        {
            co_return LXImage::fromPng(plainCover({3, 4}, Qt::red));
        }
    };
    BookList books(500);
    std::ranges::generate(books, [] { return std::make_shared<BookViewModel>(std::make_shared<RedBook>()); });
    showShelf(ShelfType::myLibrary, {books[0]});
    const CardCoverView* cover = coverOf("test book title");
    ASSERT_TRUE(waitUntil([&] { return middleOf(cover) == Qt::red; }));

    // Loads 500 covers one after the other, enough for the library to let the first one go.
    for (const BookViewModelPtr& book : books)
        await(book->loadCover());
    // The view model has dropped its picture but the card still shows it, and a new request can
    // load it again.
    EXPECT_FALSE(books[0]->coverItem.value());
    EXPECT_EQ(middleOf(cover), Qt::red);
    EXPECT_TRUE(await(books[0]->loadCover()));
}

TEST_F(ShelvesTest, NoTitleOverflowsItsCard)
{
    // Edition, kind and expiry all take up space on the card, which leaves less for the title.
    const LXBookMetadata::Fields fields{.editionNumber = 12,
                                        .kind = "Online Resource Bundle",
                                        .expiration = QDateTime::currentDateTime().addDays(3)};
    BookList books;
    // The titles stress wrapping in different ways: words with tags and an ampersand, text from
    // right to left, characters without spaces, and a single word of forty letters that offers no
    // place to break.
    for (const QString words : {"Thermodynamics and <b>Heat</b> & Work ", "مقدمة في علم الأحياء الحديث ",
                                "現代生物学入門と演習問題", "W"})
        books.append(title(words.repeated(40), fields));
    showShelf(ShelfType::myLibrary, books);
    saveSnapshots(window, "shelf-titles");

    const auto cards = window.findChildren<BookCardViewItem*>();
    // Makes sure that the loop below sees a card for every title.
    ASSERT_EQ(cards.size(), books.size());
    for (BookCardViewItem* card : cards) {
        EXPECT_TRUE(isShowing("Expires: 3 days", card));
        // Asks the layout how much height it needs at the card's real width. A larger answer than
        // the card's height would mean that something is cut off.
        EXPECT_LE(card->layout()->heightForWidth(card->width()), card->height())
            << card->accessibleName().left(30).toStdString();
    }
}

TEST_F(ShelvesTest, RecentActivityShowsTwoTitlesAndOffersTheRestFromThree)
{
    present(new RecentActivityViewController(library, optionsMenu, &window));
    // Ends with a step from three back to one, so the second card and the button for the rest must
    // also go away again.
    for (const int count : {0, 1, 2, 3, 1}) {
        library.unfilteredBooklist.set(numberedTitles(count));
        EXPECT_EQ(isShowing("Recent Activity"), count > 0) << count;
        EXPECT_EQ(widgetsNamed("Download Book").size(), std::min(count, 2)) << count;
        EXPECT_EQ(isShowing("View All Books"), count > 2) << count;
    }
}

TEST_F(ShelvesTest, KeysOnARecentCardNeverActOnItsNeighbour)
{
    const BookList books = numberedTitles(4);
    library.unfilteredBooklist.set(books.mid(0, 3));
    auto* recent = present(new RecentActivityViewController(library, optionsMenu, &window));
    // Searches inside the card of Volume 2, because two cards have a button with this name.
    auto* download = findNamed<QAbstractButton>("Download Book", findNamed("Volume 2"));
    download->setFocus();

    // Volume 2 moves from second to first. The same button must keep the focus, so that Return
    // still acts on that title.
    library.unfilteredBooklist.set(BookList{books[1], books[0], books[2]}); // it was opened
    EXPECT_TRUE(download->hasFocus());
    pressKey(Qt::Key_Return);
    EXPECT_EQ(library.calls, QStringList{"openOrDownloadBook Volume 2"});
    // Applies the pending layout now, so that the positions compared next are the new ones.
    recent->layout()->activate();
    EXPECT_LT(findNamed("Volume 2")->x(), findNamed("Volume 1")->x());
    // Tab has to follow the new order on screen, where Volume 1 comes after Volume 2.
    pressKey(Qt::Key_Tab);
    EXPECT_EQ(focusedName(), "Book options for: Volume 1");

    // Volume 1 is pushed to third place and loses its card while its button has the focus. The
    // focus goes to a button that belongs to no title, so the next key cannot act on a neighbour.
    library.unfilteredBooklist.set(BookList{books[3], books[1], books[0]}); // one was borrowed
    EXPECT_EQ(focusedName(), "View All Books");
}

TEST_F(ShelvesTest, ARecentCardsButtonFollowsTheDownloadAndTheKind)
{
    // Its progress and arrival are reported by hand below, so each stage of a download can be held
    // and looked at.
    const auto slow = std::make_shared<SlowBook>("Tides");
    const auto book = std::make_shared<BookViewModel>(slow);
    book->onSuccessfulDownload.ignore();
    library.unfilteredBooklist.set(BookList{book, title("Lab", {.kind = "Access Code"})});
    present(new RecentActivityViewController(library, optionsMenu, &window));

    click("Access Code Instructions");
    click("Download Book");
    EXPECT_EQ(library.calls, (QStringList{"showAccessCodeInfo Lab", "openOrDownloadBook " + book->bookid}));
    // The library only notes the click, so the card must not claim progress until the book itself
    // starts downloading.
    EXPECT_FALSE(isShowing("Downloading, 0%")) << "nothing has begun";

    book->downloadAsset();
    slow->report(0.42);
    EXPECT_TRUE(isShowing("Cancel Download"));
    EXPECT_TRUE(isShowing("Downloading, 42%"));
    saveSnapshots(window, "recent-downloading");
    // All has been received but the book has not arrived yet. Cancelling is no longer offered in
    // this gap.
    slow->report(1);
    EXPECT_FALSE(isShowing("Cancel Download")) << "a click waits for it, and opens it";
    slow->arrive();
    ASSERT_TRUE(waitUntil([] { return isShowing("Continue Reading"); }));
    EXPECT_TRUE(isShowing("Book card for downloaded book: Tides"));

    // Focusing a button on a recent card selects its title, as it does on a shelf.
    findNamed<QAbstractButton>("Continue Reading")->setFocus();
    EXPECT_EQ(library.selectedBookViewModel.value(), book);
}

struct ExploreCardsTest : testing::Test
{
    // The titles and the borrowing limit have to be in the catalogue before the search, which runs
    // once here for all the tests.
    ExploreCardsTest()
    {
        engine.addTitle("tides", EpubBuilder::textbook("Sea Tides"),
                        {{"access", "explore"}, {"days", 14}, {"edition", 3}});
        engine.addTitle("waves", EpubBuilder::textbook("Sea Waves"), {{"access", "explore"}, {"days", 14}});
        engine.setInCatalog("explore", QJsonObject{{"borrowLimit", 1}});
        grid.resize(800, 600);
        showAndActivate(grid);
        search();
    }

    // Replaces the results with new objects built from the service's current answer. A test calls
    // it again after a borrow, so the cards do not rest on records from before it.
    void search()
    {
        const LXExploreAssets assets = await(PraxionUserService().exploreService()->search("sea")).value();
        results.clear();
        for (const LXExploreAssetRecord& record : assets.assetRecords())
            results.append(std::make_shared<ExploreTitle>(library, assets, record));
        source->setExploreResults(results);
    }

    ManualScheduler scheduler;
    TestEngine engine;
    LibraryViewModel_V2 model;
    FakeLibrary library{&model};
    BookOptionsMenuCoordinator optionsMenu{library};
    // Declared before the grid and so destroyed after it, which keeps the results alive as long as
    // the cards.
    QList<std::shared_ptr<ExploreTitle>> results;
    LXCollectionView grid{
        new CollectionFlowLayout({.itemSize = BookCardViewItem::cardSize, .sectionInset = {}})};
    TitleMatchDataSource* source = new TitleMatchDataSource(grid, library, optionsMenu);
};

TEST_F(ExploreCardsTest, BorrowsAndDownloadsWithinTheLimit)
{
    EXPECT_TRUE(isShowing("3rd Edition"));
    // One click borrows the title and then downloads it. It also uses up the limit of one, so the
    // second borrow below is refused.
    click(coverOf("Sea Tides"));
    ASSERT_TRUE(waitUntil([] { return isShowing("Book card for downloaded book: Sea Tides"); }));
    EXPECT_TRUE(library.findBookViewModel("tides"));

    search();
    click(coverOf("Sea Waves"));
    ASSERT_TRUE(waitUntil([] { return isShowing("Borrow failed."); }));
    EXPECT_TRUE(isShowing(
        "You have exceeded your borrowing limit. Please check your account online for more details."));
}

TEST_F(ExploreCardsTest, CancellingDuringTheBorrowDownloadsNothing)
{
    results[0]->borrowAndDownload();
    EXPECT_TRUE(isShowing("Downloading, 0%"));
    // The same call made while the first is under way cancels it, and the progress disappears at
    // once.
    results[0]->borrowAndDownload();
    EXPECT_FALSE(isShowing("Downloading, 0%"));
    // The borrow had already been sent and still completes. The title therefore reaches the
    // library, but it stays in the cloud because the download was given up.
    ASSERT_TRUE(waitUntil([&] { return !results[0]->status().activationInProgress; }));
    EXPECT_EQ(library.awaitBook("tides")->downloadState.value(), DownloadState::bookInCloud);
}

TEST_F(ExploreCardsTest, AFailedBorrowSaysSoAndCanBeTriedAgain)
{
    engine.stopService();
    click(coverOf("Sea Tides"));
    ASSERT_TRUE(waitUntil([] { return isShowing("Borrow failed."); }));
    // A failed borrow must also clear the progress, or the card would look busy for good.
    EXPECT_FALSE(isShowing("Downloading, 0%"));
    click("OK");

    engine.startService();
    // Uses the same result object without a new search, so the failure must not have left it in a
    // state that blocks another try.
    results[0]->borrowAndDownload();
    EXPECT_TRUE(waitUntil([&] { return results[0]->status().isDownloaded; }));
}

} // namespace
