/*
 * Tests the view model of a single title against a scripted book, whose downloads and cover loads
 * stay open until the test ends them. The fixture records what the model tells the outside:
 * notifications and callbacks in `happened`, messages in `errors`, and events in the analytics
 * recorder. A typical test starts an operation, resolves or rejects it through the book and
 * compares these records with the model's state. `use` swaps in a new book and model, but the
 * records carry on.
 */
#include "state/BookViewModel.h"

#include "clients/DateClient.h"
#include "clients/LibraryServiceClient.h"
#include "clients/LocationsClient.h"
#include "clients/MockBook.h"
#include "clients/NetworkMonitorClient.h"
#include "clients/SessionClient.h"
#include "clients/UserDefaultsClient.h"
#include "core/support/AnalyticsRecorder.h"
#include "core/support/MockAppConfiguration.h"
#include "praxion/PraxionError.h"
#include "state/BookNotifications.h"
#include "support/Waiting.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A title whose download and cover end when and how the test says.
struct ScriptedBook : MockBook
{
    using MockBook::MockBook;

    bool isDownloaded() const override { return isOnDevice; }
    void deleteFromDevice() override { isOnDevice = false; }

    // Keeps the handler and stop token of the latest call and answers a task that ends only when
    // the test settles the newest entry of `downloads`. The number of entries thus tells how often
    // the model really asked.
    Task<> download(ProgressHandler handler, std::stop_token token) override
    {
        progress = handler;
        stop = token;
        return downloads.emplace_back().job().toTask();
    }

    Task<std::optional<LXImage>> loadCover() override { return covers.emplace_back().job().toTask(); }

    void arrive()
    {
        // The flag has to be set before the task ends, because a download that ends without the
        // title on the device counts as failed.
        isOnDevice = true;
        downloads.back().resolve();
    }

    bool isOnDevice = false;
    ProgressHandler progress;
    std::stop_token stop;
    std::vector<Deferred<>> downloads;
    std::vector<Deferred<std::optional<LXImage>>> covers;
};

// Takes the error by its concrete type, so that the exception pointer keeps the type the model
// tells errors apart by.
template <class Error>
std::exception_ptr thrown(Error error)
{
    return std::make_exception_ptr(error);
}

} // namespace

class TitleTest : public testing::Test
{
protected:
    TitleTest()
    {
        // An inexpensive network is the default, so downloads start without asking the user.
        network->isExpensive.answer(false);
        // Each handler copies `name`, since the loop variable is gone when a notification arrives.
        for (const auto name : {BookDownloadWasRequestedNotification, BookDownloadCanceledNotification,
                                BookRemovedFromDeviceNotification})
            NotificationCenter::shared().publisher(name).subscribe(&owner,
                                                                   [=, this] { happened << name.text; });
        use({});
    }

    // Sets up a fresh book and model with the given metadata. The id and title are overwritten
    // whatever the caller passes, and the callbacks are attached again because they belong to the
    // model.
    void use(LXBookMetadata::Fields fields)
    {
        fields.id = "b1";
        fields.title = "Tides";
        book = std::make_shared<ScriptedBook>(std::make_shared<LXBookMetadata>(fields));
        model = std::make_shared<BookViewModel>(book);
        model->onError = [this](const QString& title, const QString& text) { errors << title + '|' + text; };
        model->onOpenBookRequest = [this](auto) { happened << "open"; };
        model->onSuccessfulDownload = [this](auto) { happened << "downloaded"; };
    }

    std::optional<DownloadState> state() const { return model->downloadState.value(); }

    AnalyticsRecorder analytics;
    DependencyOverride<NetworkMonitorClient> network;
    DependencyOverride<UserDefaultsClient> defaults{UserDefaultsClient::testValue()};
    QObject owner;
    QStringList happened, errors;
    std::shared_ptr<ScriptedBook> book;
    BookViewModelPtr model;
};

TEST_F(TitleTest, DownloadsOnceThenOpensThenIsRemoved)
{
    // Not yet known is a state of its own, distinct from being in the cloud.
    EXPECT_EQ(state(), std::nullopt);
    model->openOrDownload();
    // Joins the download already running instead of starting another, which the single entry in
    // `downloads` confirms below.
    const Job<> joined = model->downloadAsset();
    // Progress reported before the model is active must still show once it is.
    book->progress({.fraction = 0.5});
    model->setActive(true);
    EXPECT_EQ(state(), DownloadState::downloading(0.5));
    EXPECT_TRUE(joined.isRunning());

    book->arrive();
    await(joined);
    EXPECT_EQ(book->downloads.size(), 1u);
    EXPECT_EQ(state(), DownloadState::bookOnDevice);

    // With the title on the device, the call that downloaded it before now opens it.
    model->openOrDownload();
    model->removeFromDevice();
    // A repeated removal sends its notification again, but only the first counts as a deletion:
    // two notifications, one analytics event.
    model->removeFromDevice();
    EXPECT_EQ(state(), DownloadState::bookInCloud);
    EXPECT_EQ(analytics.sent(AnalyticsEvent::book_delete).size(), 1);
    EXPECT_THAT(happened,
                ElementsAre("BookDownloadWasRequestedNotification", "downloaded", "open",
                            "BookRemovedFromDeviceNotification", "BookRemovedFromDeviceNotification"));
}

TEST_F(TitleTest, ASecondActivationCancelsWithoutAnErrorEvenIfTheEngineThrows)
{
    const Job<> download = model->downloadAsset();
    // During a download this call means cancel. It asks the book to stop, but the job ends only
    // when the book's task does.
    model->openOrDownload();
    EXPECT_TRUE(book->stop.stop_requested());
    // The engine reports the stop as an ordinary error. As the user wanted it, it must be neither
    // shown nor logged.
    book->downloads.back().reject(thrown(std::runtime_error("interrupted")));
    await(download);

    EXPECT_EQ(state(), DownloadState::bookInCloud);
    EXPECT_EQ(happened.last(), "BookDownloadCanceledNotification");
    EXPECT_THAT(errors, IsEmpty());
    EXPECT_THAT(analytics.events, IsEmpty());
}

TEST_F(TitleTest, AnExpiredTitleAsksToOpenAndNeverDownloads)
{
    // The epoch lies long past, so the title has expired. A download would have added its request
    // notification to the list.
    use({.expiration = QDateTime::fromSecsSinceEpoch(0)});
    model->openOrDownload();
    EXPECT_THAT(happened, ElementsAre("open"));
}

TEST_F(TitleTest, EveryFailedDownloadIsShownAndLogged)
{
    using enum LXTaskErrorDomainEnum;
    // Each case gives the error, the code to be logged and the text to be shown. A full storage
    // gets a wording of its own, a service's text is passed on, and a debug text is held back.
    const std::tuple<std::exception_ptr, int, QString> cases[] = {
        {thrown(PraxionError::taskFailed(Storage, 1000, "ENOSPC")), 1000,
         "Device storage full.  You'll have to free up some space before you can download this book."},
        {thrown(PraxionError::auth(Service, 401, "Sign in again")), 401, "Sign in again"},
        {thrown(PraxionError::debug("internal")), 0, "Unknown error"},
        {nullptr, 0, "Unknown error"}, // it ends, but the title is not there
    };
    for (const auto& [error, code, description] : cases) {
        errors.clear();
        // The same model is used throughout, so this also shows that a failure leaves it ready for
        // another try. Each pass adds an entry, hence back() below.
        const Job<> download = model->downloadAsset();
        error ? book->downloads.back().reject(error) : book->downloads.back().resolve();
        await(download);

        EXPECT_THAT(errors, ElementsAre("“Tides” could not be downloaded|" + description));
        EXPECT_EQ(analytics.events.last().second,
                  (QVariantMap{{"lxbid", "b1"}, {"code", code}, {"description", description}}));
        EXPECT_EQ(state(), DownloadState::bookInCloud);
    }
}

TEST_F(TitleTest, AMeteredNetworkNeedsConsent)
{
    network->isExpensive.answer(true);
    std::vector<std::function<void(bool)>> questions;
    // Keeps the answer function instead of calling it, so the test can reply later.
    model->onAskUserToDownloadWithCellularData = [&](auto, auto answer) { questions.push_back(answer); };

    // A stored no is final: the download fails with a message and no question is put.
    defaults->set(false, "LXAllowCellularDownload");
    await(model->downloadAsset());
    EXPECT_EQ(errors.size(), 1);

    // A string is not taken as consent, so the user is asked as if nothing were stored.
    defaults->set("true", "LXAllowCellularDownload"); // no Boolean
    model->openOrDownload();
    questions.at(0)(false);
    EXPECT_THAT(book->downloads, IsEmpty());

    // Question 0 is settled, and these two calls add only one more. Consent to it then starts a
    // single download.
    model->openOrDownload();
    model->openOrDownload();
    ASSERT_EQ(questions.size(), 2u);
    questions[1](true);
    EXPECT_EQ(book->downloads.size(), 1u);
}

TEST_F(TitleTest, ItsDownloadOutlivesACallerButNotTheModel)
{
    // The caller gives up its own job; the download belongs to the model and goes on.
    model->downloadAsset().cancel();
    EXPECT_FALSE(book->stop.stop_requested());

    model.reset();
    EXPECT_TRUE(waitUntil([&] { return book->stop.stop_requested(); }));
    // The book outlives the model and may still report. Neither the late progress nor the arrival
    // may reach the model that is gone.
    book->progress({.fraction = 0.5});
    book->arrive();
    EXPECT_FALSE(happened.contains("downloaded"));
}

TEST_F(TitleTest, TheOwnerMayLetGoWhenTheDownloadEnds)
{
    const QPointer<BookViewModel> watched = model.get();
    // Drops the fixture's reference from within a callback of the model itself. The model must get
    // through the rest of that call and still be destroyed afterwards, which turns `watched` null.
    model->onSuccessfulDownload = [this](auto) { model.reset(); };
    model->openOrDownload();
    book->arrive();
    EXPECT_TRUE(waitUntil([&] { return !watched; }));
}

TEST_F(TitleTest, CallersShareOneCoverLoadAndOnlyAFailureIsRetried)
{
    // Activation and the call after it lead to a single load, so entry 0 is the one to fail and
    // entry 1 belongs to the retry.
    model->setActive(true);
    const auto failed = model->loadCover();
    book->covers.at(0).reject(thrown(std::runtime_error("offline")));
    EXPECT_FALSE(await(failed));
    EXPECT_EQ(analytics.errors.size(), 1);

    const auto first = model->loadCover(), second = model->loadCover();
    // A new QImage has undefined pixels, so it is filled. Being as wide as it is high, it does not
    // count as portrait.
    QImage square(8, 8, QImage::Format_RGB32);
    square.fill(Qt::red);
    book->covers.at(1).resolve(LXImage::fromImage(square));
    EXPECT_FALSE(await(first).value().isPortrait);
    // The last call comes after the load has ended and gets the kept cover; the count stays at
    // two, one failure and one success.
    EXPECT_EQ(await(second), await(model->loadCover()));
    EXPECT_EQ(book->covers.size(), 2u);

    use({});
    model->loadCover();
    // Having no cover is a valid answer, not a failure, so the next call does not load again.
    book->covers.at(0).resolve(std::nullopt);
    EXPECT_FALSE(await(model->loadCover()));
    EXPECT_EQ(book->covers.size(), 1u);
}

TEST_F(TitleTest, DescribesItsEditionAndKinds)
{
    // Cutting off the suffix gives the number: `22nd` becomes 22. The teens, also in 111, take
    // `th` despite their last digit.
    for (const QString ordinal : {"1st", "2nd", "3rd", "4th", "11th", "13th", "22nd", "111th"}) {
        use({.editionNumber = ordinal.chopped(2).toInt()});
        EXPECT_EQ(model->editionText(), ordinal + " Edition");
    }
    // Without a number in the metadata, the edition is read from the title, in either way of
    // writing it.
    for (const char* title : {"Statistics (3rd Edition)", "Statistics, Third ed."})
        EXPECT_EQ(LXBookMetadata({.title = title}).getEditionNumber(), 3) << title;
    // A bundle yields both kinds. The lower-case text further down shows that case does not
    // matter.
    use({.kind = "Online Resource Bundle"});
    EXPECT_EQ(model->editionText(), std::nullopt);
    EXPECT_THAT(model->resourceKinds(), ElementsAre(ResourceKind::eBook, ResourceKind::AccessCode));
    use({.kind = "Access Code"});
    EXPECT_THAT(model->resourceKinds(), ElementsAre(ResourceKind::AccessCode));
    use({.kind = "online resource"});
    EXPECT_THAT(model->resourceKinds(), ElementsAre(ResourceKind::eBook));
}

TEST_F(TitleTest, ExpiryCountsToTheMinuteShown)
{
    const QDate day(2031, 3, 4);
    DependencyOverride<DateClient> date;
    date->now.answer(QDateTime(day, {10, 14, 30}));
    // A title without an expiry answers a huge number, here more than 31 years, so callers need no
    // special case.
    EXPECT_GT(model->secondsUntilExpiration(), 1e9);

    // The expiry is stored in UTC and shown in local time. Seconds are cut off the shown 10:15, so
    // from 10:14:30 the count is 30 and not the 75 that lead to 10:15:45.
    use({.expiration = QDateTime(day, {10, 15, 45}).toUTC()});
    EXPECT_EQ(model->expirationDateString(), "03/04/2031 10:15");
    EXPECT_EQ(model->secondsUntilExpiration(), 30);
}

TEST_F(TitleTest, LinksToTheBrandsHostOrElseToTheReadingSite)
{
    const auto config = std::make_shared<MockAppConfiguration>();
    DependencyOverride<SessionClient> session;
    DependencyOverride<LocationsClient> locations;
    session->getAppConfig.answer(config);
    // The base ends in a slash, which must not be doubled in the link.
    locations->getOnlineUrl.answer(QString("https://read.example/"));
    await(model->updateOnlineURL());
    EXPECT_EQ(model->onlineURL.value(), "https://read.example/books/b1");

    // A configured host name takes the place of the reading site, with https and the same path.
    config->bookLinkingUrlHostnames = "books.example";
    use({});
    await(model->updateOnlineURL());
    EXPECT_EQ(model->onlineURL.value(), "https://books.example/books/b1");
}

TEST_F(TitleTest, AFailedFavouriteCheckLeavesTheFlag)
{
    DependencyOverride<LibraryServiceClient> library{LibraryServiceClient::testValue()};
    library->isBookInCategory.answer(true);
    await(model->refreshIsFavorite());
    // The flag is true from the first check. One that throws tells nothing about the title, so the
    // flag must not fall back to false.
    library->isBookInCategory = [](auto, auto) -> Task<bool> { throw PraxionError::debug("store"); };
    await(model->refreshIsFavorite());
    EXPECT_TRUE(model->isFavorite.value());

    library->getCollections.ignore();
    await(model->refreshIsFavorite());
    EXPECT_FALSE(model->isFavorite.value());
}
