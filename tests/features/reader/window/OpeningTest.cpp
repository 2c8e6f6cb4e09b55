/*
 * Follows a reader window from the request for a book to the page it shows, and on to its end by
 * failure, expiry or tear-down. Tests add a title through the fixture, open it and then read what
 * was recorded: library calls, closed window ids, followed links. After open the page can be read
 * at once, whereas beginOpening returns earlier and is followed by waiting or draining events.
 * Where time matters, a ManualScheduler is declared before the opening and moved on by advance.
 */
#include "clients/DateClient.h"
#include "clients/SessionClient.h"
#include "features/reader/window/OpenFailure.h"
#include "features/reader/window/ReaderFixture.h"
#include "platform/Workers.h"
#include "praxion/content/TitleContent.h"
#include "state/UserState.h"

#include <QApplication>
#include <QFile>

namespace {

class ReaderOpeningTest : public ReaderFixture
{
protected:
    void expire(const QString& id)
    {
        engine.addTitle(id, tallPagedTitle(), {{"expires", "2020-01-01T00:00:00Z"}});
    }
    // Calls add up over a test, so expectations are running totals. filter matches part of an
    // entry, so a book id behind the name does no harm.
    qsizetype updateChecks() const { return library.calls.filter("checkForBookUpdate").size(); }
};

TEST_F(ReaderOpeningTest, OpensWithThePageFocusedAndReopensWhereItWasLeft)
{
    const auto book = addTitle();
    open(book);
    EXPECT_TRUE(announced.messages.contains("Opened book " + book->book->title()));
    EXPECT_TRUE(view().isAncestorOf(QApplication::focusWidget()));
    EXPECT_EQ(analytics.sent(AnalyticsEvent::page_load_avg_speed).size(), 1);

    goToPage("3");
    open(book);
    EXPECT_EQ(pageLabel(), "3");
}

TEST_F(ReaderOpeningTest, ResumingATitleIsNoActivityButReadingOnIs)
{
    const auto mostRecent = [] {
        return await(PraxionLibraryService().getBooks({}, {}, LXLibrarySortOrderEnum::RecentActivity))
            .first()
            ->id();
    };
    const auto tides = addTitle("tides");
    open(tides);
    open(addTitle("moon"));
    // Moon was the last title opened in the ordinary way and stays in front; the page turn below
    // then brings tides ahead of it.
    open(tides, {.isResumed = true});
    EXPECT_EQ(mostRecent(), "moon");
    move([this] { perform(Command::NextPage); });
    EXPECT_EQ(mostRecent(), "tides");
}

TEST_F(ReaderOpeningTest, GoesToTheLinkOrPlaceAskedForEvenWhileStillOpening)
{
    const auto book = addTitle();
    open(book);
    goToPage("A-1");
    const LXBookLocation appendix = view().currentLocation();
    goToPage("4");
    const auto link = dependency<SessionClient>().createLink(book->book->linkTo(view().currentLocation()));
    ASSERT_TRUE(link);

    open(book, {.location = appendix});
    EXPECT_EQ(pageLabel(), "A-1");
    // Both targets are given and differ: the location is A-1, the link leads to page 4, and the
    // link wins.
    move([&] { reader->onOpenBook({.link = link, .location = appendix}); });
    EXPECT_EQ(pageLabel(), "4");

    // The second request comes before the book is ready and must not be lost. The wait tests the
    // view model first, so that pageLabel() is not called without one.
    beginOpening(book);
    reader->onOpenBook({.location = appendix});
    EXPECT_TRUE(waitUntil([&] { return reader->readerViewModel() && pageLabel() == "A-1"; }));

    beginOpening(book,
                 {.link = dependency<SessionClient>().createLink("lbk://books/" + book->bookid + "?page=3")});
    EXPECT_TRUE(waitUntil([&] { return reader->readerViewModel() && pageLabel() == "3"; }));
}

TEST_F(ReaderOpeningTest, ATitleThatIsSlowToOpenShowsTheBusyIndicatorMeanwhile)
{
    const auto book = addPdf();
    ManualScheduler clock;
    beginOpening(book, {.delayedOpen = true});
    EXPECT_FALSE(isShowing("Please Wait..."));
    // The indicator appears after one second and the delayed opening goes on after two, so it is
    // absent at 0 s, shown at 1 s and gone once the book is there.
    clock.advance(1s);
    drainEvents();
    EXPECT_TRUE(isShowing("Please Wait..."));

    clock.advance(1s);
    ASSERT_TRUE(waitUntil([&] { return reader->readerViewModel() != nullptr; }));
    EXPECT_FALSE(isShowing("Please Wait..."));
}

TEST_F(ReaderOpeningTest, ADamagedCopyIsClosedAndOfferedAgainOnTheLibrary)
{
    const auto book = addTitle();
    spareWorker().waitForDone(); // the index of a new download keeps the sound copy open
    QFile file(book->book->content()->filePath());
    ASSERT_TRUE(file.resize(100));
    showAndActivate(libraryView);

    // Cancel comes first because it must leave the file alone: the second pass fails on the same
    // 100 bytes before the book is fetched again. Without clearing the closed ids, the second wait
    // would be met by the first pass.
    for (const QString choice : {"Cancel", "Download again"}) {
        windows.closedIds.clear();
        beginOpening(book);
        ASSERT_TRUE(waitUntil([&] { return windows.closedIds.contains("tides"); }));
        reader.reset();
        EXPECT_TRUE(isShowing("The book “" + book->book->title() + "” could not be opened.", &libraryView));
        EXPECT_EQ(file.size(), 100);
        click(choice, &libraryView);
    }
    ASSERT_TRUE(waitUntil([&] { return book->downloadState.value() == DownloadState::bookOnDevice; }));
    open(book);
    EXPECT_EQ(pageLabel(), "i");
}

TEST_F(ReaderOpeningTest, OtherFailuresAreOnlyReported)
{
    const auto book = addTitle();
    showAndActivate(libraryView);
    // The detail of an Other error is added in brackets, while the text of a foreign exception
    // stays out of the message.
    const std::pair<OpenFailure, QString> cases[] = {
        {OpenFailure(BookOpenError(BookOpenError::Kind::FileMissing)), "The book was not on the device."},
        {OpenFailure(BookOpenError(BookOpenError::Kind::Other, "no spine")),
         "Something went wrong. Please try again later. (no spine)"},
        {OpenFailure(std::runtime_error("inner detail")), "Something went wrong. Please try again later."}};
    for (const auto& [failure, message] : cases) {
        failure.present({windows, user, library, configuration, libraryView}, book);
        EXPECT_TRUE(isShowing(message, &libraryView)) << message.toStdString();
        click("OK", &libraryView);
    }

    book->removeFromDevice();
    beginOpening(book);
    drainEvents();
    // The list holds exactly one id, which also shows that presenting the failures above closed no
    // window.
    EXPECT_EQ(windows.closedIds, QStringList{"tides"});
}

TEST_F(ReaderOpeningTest, AnExpiredTitleStopsAtTheNextMoveAndDoesNotOpenAgain)
{
    const auto book = addTitle();
    open(book);
    expire("tides");
    ASSERT_TRUE(book->hasExpired());
    EXPECT_TRUE(windows.closedIds.isEmpty());

    goToPage("3");
    ASSERT_TRUE(waitUntil([&] { return !windows.closedIds.isEmpty(); }));
    EXPECT_EQ(library.calls.count("bookHasExpired tides"), 1);

    // The id from the first closing is still in the list, so the refused opening makes it two.
    beginOpening(book);
    ASSERT_TRUE(waitUntil([&] { return windows.closedIds.size() == 2; }));
    EXPECT_EQ(reader->readerViewModel(), nullptr);
}

TEST_F(ReaderOpeningTest, LooksForANewVersionAfterTenSecondsUnlessItDidWithinTwoDays)
{
    const auto book = addPdf();
    ManualScheduler clock;
    open(book);
    clock.advance(9s);
    EXPECT_EQ(updateChecks(), 0);
    clock.advance(1s);
    EXPECT_EQ(updateChecks(), 1);

    UserState().setLastCheckForUpdatedBook(book->bookid);
    DependencyOverride<DateClient> date;
    // The scheduler runs the timers, while this date decides whether a check is due. At 47 hours
    // the last check is too recent, so the total stays 1; four days on, 48 more scheduler hours
    // bring the second check without reopening the book.
    date->now.answer(QDateTime::currentDateTime().addSecs(47 * 3600));
    open(book);
    clock.advance(10s);
    EXPECT_EQ(updateChecks(), 1);
    date->now.answer(QDateTime::currentDateTime().addDays(4));
    clock.advance(48h);
    EXPECT_EQ(updateChecks(), 2);
}

TEST_F(ReaderOpeningTest, LinksGoToTheLibraryOrTheBrowserButToNoOtherHandler)
{
    const auto book = addPdf();
    open(book);
    QStringList followed;
    libraryModel.links.subscribe(reader.get(),
                                 [&](const LXLink& link) { followed << link.getBookIdentifier(); });

    // The https and mailto addresses reach the browser, the book's own address reaches the library
    // as the id notes, and the file and ssh ones are dropped.
    for (const QString& url : QStringList{"https://example.org/a", "file:///etc/passwd", "ssh://example.org",
                                          "mailto:ada@example.org", book->book->urlString()})
        model().bookReaderDelegate.openURL.send(QUrl(url));
    drainEvents();
    EXPECT_EQ(browsed, (QList{QUrl("https://example.org/a"), QUrl("mailto:ada@example.org")}));
    EXPECT_EQ(followed, QStringList{"notes"});
}

TEST_F(ReaderOpeningTest, ClosingAtAnyStageReleasesEverything)
{
    const auto book = addTitle();
    ManualScheduler clock;
    const auto isMade = [this] { return reader->readerViewModel() != nullptr; };
    const std::function<void()> stages[] = {
        [&] { beginOpening(book, {.delayedOpen = true}); },
        [&] { beginOpening(book); },
        [&] {
            beginOpening(book, {.delayedOpen = true});
            clock.advance(2s);
            ASSERT_TRUE(waitUntil(isMade));
        },
        [&] {
            open(book);
            perform(Command::ShowTOC);
            perform(Command::NextPage);
            perform(Command::GoToPage);
        },
        [&] {
            open(book);
            click("More Options");
        },
    };
    for (const auto& reach : stages) {
        reach();
        reader->tearDown();
        // A minute outlasts both the two-second opening and the ten-second update check, so a
        // timer that survived the tear-down would fire here and show in the checks.
        clock.advance(1min);
        drainEvents();
        EXPECT_EQ(reader->findChildren<QWidget*>().size(), 0);
        EXPECT_FALSE(isMade() || state(Command::GoToPage).enabled);
    }
    EXPECT_EQ(updateChecks(), 0);
    EXPECT_TRUE(windows.closedIds.isEmpty());
    EXPECT_TRUE(waitUntil([] {
        return std::ranges::none_of(QApplication::allWidgets(), [](QWidget* widget) {
            return widget->inherits("ViewerBookViewController");
        });
    }));
}

} // namespace
