/*
 * Runs the library view model against a test engine and checks the lists it publishes, the errors
 * it reports and the links it follows. Titles enter through the engine, and a FakeLibrary over the
 * same model exposes the resulting lists. Most effects arrive through the event loop, so a test
 * changes something and then waits until the list or the record of events has the expected
 * content. The fixture subscribes to errors and linked titles before a test starts, so nothing
 * sent during the test is missed.
 */
#include "clients/DateClient.h"
#include "clients/SessionClient.h"
#include "features/library/model/support/FakeLibrary.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// An absent list gives the same result as an empty one, so a test that compares ids cannot tell
// the two apart.
QStringList idsOf(const std::optional<BookList>& books)
{
    QStringList ids;
    for (const BookViewModelPtr& book : books.value_or(BookList()))
        ids << book->bookid;
    return ids;
}

struct LibraryViewModelTest : testing::Test
{
    LibraryViewModelTest()
    {
        model.errors.subscribe(&model, [this](const ErrorMessage& error) { errors << error.description; });
        model.linkedTitles.subscribe(
            &model, [this](const LibraryViewModel_V2::LinkedTitle& title) { linked << title.book->bookid; });
    }

    // Waits for the view model before returning, so a second add starts from a list that already
    // holds the first title, and the caller can use the pointer at once.
    BookViewModelPtr add(const QString& id, const QJsonObject& entry = {})
    {
        engine.addTitle(id, EpubBuilder::textbook(id), entry);
        return library.awaitBook(id);
    }

    static LXLink linkTo(const QString& id)
    {
        return *dependency<SessionClient>().createLink("pellora://books/" + id);
    }

    // Members are built in this order and destroyed in reverse: the scheduler is in place before
    // the engine and model exist, and outlives both.
    ManualScheduler scheduler;
    TestEngine engine;
    EventStream<LXLink> accountLinks;
    int handledLinks = 0;
    LibraryViewModel_V2 model{
        {.hasExplore = {}, .links = accountLinks, .onDidHandleLink = [this] { ++handledLinks; }}};
    FakeLibrary library{&model};
    QStringList errors;
    QStringList linked;
};

} // namespace

TEST_F(LibraryViewModelTest, KeepsOneViewModelForEachTitleAndPutsTheLastOpenedFirst)
{
    const BookViewModelPtr algebra = add("algebra");
    const BookViewModelPtr zoology = add("zoology");
    EXPECT_THAT(idsOf(library.unfilteredBooklist.value()), ElementsAre("algebra", "zoology"));

    zoology->book->markOpened();
    // The lists hold pointers, so this comparison passes only if the update reordered the existing
    // view models. New ones with the same ids would fail.
    ASSERT_TRUE(waitUntil([&] { return library.unfilteredBooklist.value() == BookList{zoology, algebra}; }));

    engine.withdrawTitle("algebra");
    ASSERT_TRUE(waitUntil([&] { return library.unfilteredBooklist.value() == BookList{zoology}; }));
    EXPECT_FALSE(model.findBookViewModel("algebra"));
}

TEST_F(LibraryViewModelTest, FavoritesFollowRequestsAndWithdrawals)
{
    const BookViewModelPtr algebra = add("algebra");
    const BookViewModelPtr zoology = add("zoology");
    const auto favoritesBecome = [&](const QStringList& ids) {
        return waitUntil([&] { return idsOf(library.favoritesBooklist.value()) == ids; });
    };

    // Zoology is marked first but algebra is expected first, so the favorites do not follow the
    // order of the requests.
    library.toggleFavorite(zoology);
    library.toggleFavorite(algebra);
    ASSERT_TRUE(favoritesBecome({"algebra", "zoology"}));
    EXPECT_EQ(LibraryActions::favoritesMenuTitle(algebra), "Remove from Favorites");

    library.toggleFavorite(algebra);
    ASSERT_TRUE(favoritesBecome({"zoology"}));
    EXPECT_FALSE(algebra->isFavorite.value());

    engine.withdrawTitle("zoology");
    EXPECT_TRUE(favoritesBecome({}));
}

TEST_F(LibraryViewModelTest, AFailedUpdateSaysWhyAndKeepsTheList)
{
    add("algebra");
    engine.stopService();

    // Left running on purpose. The second call below is made while this one is under way, and both
    // must end with the same failure. The updating flag has to be set as soon as the call returns,
    // before anything is awaited.
    const Job<std::optional<ErrorMessage>> first = model.updateLibrary();
    EXPECT_TRUE(model.isUpdating.value());
    const std::optional<ErrorMessage> failure = await(model.updateLibrary());
    ASSERT_TRUE(failure);
    EXPECT_NE(failure->description, "Unknown error");
    EXPECT_EQ(await(first), failure);
    EXPECT_FALSE(model.isUpdating.value());
    EXPECT_THAT(idsOf(library.unfilteredBooklist.value()), ElementsAre("algebra"));
}

TEST_F(LibraryViewModelTest, ALinkToAnUnknownTitleUpdatesTheLibraryBeforeItGivesUp)
{
    model.setActive(true);
    // Puts the book and its catalogue entry in place directly and requests no update, so the link
    // itself has to lead to one before the title can be found.
    EpubBuilder::textbook().write(engine.publisher().catalogFolder() + "/new.epub");
    engine.publisher().writeCatalogFile(
        {{"titles", QJsonArray{QJsonObject{{"file", "new.epub"}, {"id", "new"}}}}});

    accountLinks.send(linkTo("new"));
    // Stops on an error as well as on success, so a wrong outcome fails in the next check instead
    // of using up the whole wait.
    ASSERT_TRUE(waitUntil([&] { return !linked.isEmpty() || !errors.isEmpty(); }));
    EXPECT_THAT(linked, ElementsAre("new"));
    EXPECT_EQ(handledLinks, 1);

    // Goes in through the model's own stream, not the account's. No catalogue entry has this id,
    // so an update cannot help and the error has to follow.
    model.links.send(linkTo("nothing"));
    ASSERT_TRUE(waitUntil([&] { return !errors.isEmpty(); }));
    EXPECT_THAT(errors, ElementsAre("The book it leads to is not in your library."));
}

TEST_F(LibraryViewModelTest, ReportsExpiredTitlesAndEachLastDayAsItBegins)
{
    QDateTime now = QDateTime::currentDateTimeUtc();
    DependencyOverride<DateClient> date;
    // The clock reads the local variable by reference, so assigning to it later moves the time for
    // the model too.
    date->now = [&now] { return now; };
    const auto endingIn = [&](std::chrono::seconds span) {
        return QJsonObject{{"expires", now.addSecs(span.count()).toString(Qt::ISODate)}};
    };
    add("over", endingIn(-1h));
    add("today", endingIn(5h));
    add("tomorrow", endingIn(30h));
    add("perpetual");

    QStringList expired, expiring;
    model.bookHasExpired.subscribe(&model, [&](const BookViewModelPtr& book) { expired << book->bookid; });
    model.bookExpiresInOneDay.subscribe(&model,
                                        [&](const BookViewModelPtr& book) { expiring << book->bookid; });

    // Holds back one pass. The test does not set the flag again, yet the second pass is expected
    // to report.
    model.shouldShowExpirationToasts = false;
    model.runExpiryPass();
    EXPECT_THAT(expired + expiring, IsEmpty());

    model.runExpiryPass();
    EXPECT_THAT(expired, ElementsAre("over"));
    EXPECT_THAT(expiring, ElementsAre("today"));

    // After eight hours "tomorrow" has 30 - 8 = 22 hours left and so enters its last day. The
    // clock must move before the scheduler does, because work that the scheduler wakes reads the
    // clock. The list still holds "today" from before, hence the looser match.
    now = now.addSecs(8 * 3600);
    scheduler.advance(8h);
    EXPECT_THAT(expiring, testing::Contains("tomorrow"));
}
