/*
 * Checks the progress ring of a single title and the strip that sums up several downloads. The
 * titles are SlowBooks, which move when the test calls report, arrive or fail, so progress and
 * endings come in an order set by hand. After an ending the tests wait for the count in the
 * strip's label before they go on.
 */
#include "clients/AnalyticsClient.h"
#include "features/library/downloads/DownloadProgressImageView.h"
#include "features/library/downloads/DownloadsViewController.h"
#include "features/library/downloads/support/SlowBook.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QBoxLayout>
#include <QProgressBar>

namespace {

// Pairs a slow book with its view model. The book has to be declared first, because the model is
// initialised from it.
struct Title
{
    explicit Title(const QString& name) : book(std::make_shared<SlowBook>(name))
    {
        model->onError.ignore();
        model->onSuccessfulDownload.ignore();
        model->setActive(true);
    }

    std::shared_ptr<SlowBook> book;
    BookViewModelPtr model = std::make_shared<BookViewModel>(book);
};

class DownloadsTest : public testing::Test
{
protected:
    DownloadsTest()
    {
        analytics->log.ignore();
        auto* column = new QVBoxLayout(&window);
        column->addStretch();
        column->addWidget(strip);
        window.resize(700, 600);
        showAndActivate(window);
    }

    void start(const Title& title)
    {
        // Added before the download starts, so the strip is there for the title's first change of
        // state.
        strip->addDownload(title.model);
        title.model->downloadAsset();
    }

    double barFraction() const
    {
        const auto* bar = strip->findChild<QProgressBar*>();
        // Converted before the division, since whole numbers would give 0 until the bar is full.
        return double(bar->value()) / bar->maximum();
    }

    ManualScheduler scheduler;
    DependencyOverride<AnalyticsClient> analytics;
    AnnouncementRecorder heard;
    Title tides{"Tides"};
    Title bridges{"Bridges"};
    Title colour{"Colour"};
    QWidget window;
    DownloadsViewController* strip = new DownloadsViewController(&window);
};

} // namespace

TEST_F(DownloadsTest, TheRingFollowsItsTitleAndNoFormerOne)
{
    DownloadProgressImageView ring(&window);
    BasicView dimming(&window);
    ring.configure(tides.model, &dimming);
    EXPECT_TRUE(ring.isHidden());

    tides.model->downloadAsset();
    tides.book->report(0.42);
    EXPECT_EQ(ring.toolTip(), "Downloading, 42%");
    EXPECT_TRUE(dimming.isVisible());

    tides.book->arrive();
    ASSERT_TRUE(waitUntil([&] { return ring.toolTip() == "Downloaded Book"; }));
    EXPECT_TRUE(ring.isVisible());
    EXPECT_FALSE(dimming.isVisible());

    ring.configure(bridges.model, &dimming);
    // The ring has moved on to Bridges, so a late change on Tides must not bring it back. The
    // state is set directly because the download of Tides is already over.
    tides.model->downloadState.set(DownloadState::downloading(0.1f));
    EXPECT_TRUE(ring.isHidden());
}

TEST_F(DownloadsTest, TheStripCountsDownloadsAndItsPopoverClosesWithTheLast)
{
    EXPECT_FALSE(strip->isVisible());
    start(tides);
    start(bridges);
    tides.book->report(0.5);
    bridges.book->report(0.25);
    // With Tides at 0.5 and Bridges at 0.25 the bar stands at 0.25, not at the mean of 0.375, and
    // it is still there once Tides is cancelled.
    EXPECT_DOUBLE_EQ(barFraction(), 0.25);

    click("2 downloads in progress...");
    QWidget* popover = findNamed("Download Details");
    EXPECT_THAT(visibleNames(popover),
                testing::IsSupersetOf({"Currently Downloading:", "Tides", "Pending Downloads:", "Bridges"}));
    saveSnapshots(*popover, "download-details");
    saveSnapshots(*strip, "download-strip");

    // This reaches the button of Tides, the current download; Bridges then moves up, which empties
    // the pending section.
    click("Cancel", popover);
    ASSERT_TRUE(waitUntil([] { return isShowing("1 download in progress..."); }));
    EXPECT_FALSE(isShowing("Tides", popover));
    EXPECT_FALSE(isShowing("Pending Downloads:", popover));
    EXPECT_DOUBLE_EQ(barFraction(), 0.25);

    heard.messages.clear();
    // Twenty seconds make this a long download, which is announced. The reports of 0.5 and 0.6 and
    // the arrival give a single message between them, for 50 percent.
    scheduler.advance(20s);
    bridges.book->report(0.5);
    bridges.book->report(0.6);
    bridges.book->arrive();
    EXPECT_EQ(heard.messages, QStringList{"Book Bridges 50 percent downloaded"})
        << "only a long one is told of";
    EXPECT_FALSE(isShowing("Download Details"));
    EXPECT_FALSE(strip->isVisible());
}

TEST_F(DownloadsTest, AKeyThatIsTooLateToCancelADownloadLeavesTheNextAlone)
{
    for (const Title* title : {&tides, &bridges, &colour})
        start(*title);
    click("3 downloads in progress...");
    // The focus is on the button for Tides when that download ends by itself. Return then comes
    // too late and must not cancel the title that moved up, so the count stays at two.
    findNamed<QAbstractButton>("Cancel")->setFocus();
    tides.book->arrive();
    ASSERT_TRUE(waitUntil([] { return isShowing("2 downloads in progress..."); }));
    pressKey(Qt::Key_Return);
    EXPECT_TRUE(isShowing("2 downloads in progress..."));

    // Tab moves the focus on purpose, so this time Return does cancel, and the focus passes to the
    // Cancel that is left.
    pressKey(Qt::Key_Tab);
    pressKey(Qt::Key_Return);
    ASSERT_TRUE(waitUntil([] { return isShowing("1 download in progress..."); }));
    EXPECT_EQ(focusedName(), "Cancel") << "since the last one ended by this key";
}

TEST_F(DownloadsTest, AFailedDownloadLeavesTheQueueWhereverItStands)
{
    for (const Title* title : {&tides, &bridges, &colour})
        start(*title);

    // The middle one of three fails first and then the one at the head, so both places in the
    // queue are covered.
    bridges.book->fail();
    ASSERT_TRUE(waitUntil([] { return isShowing("2 downloads in progress..."); }));
    tides.book->fail();
    ASSERT_TRUE(waitUntil([] { return isShowing("1 download in progress..."); }));

    // Colour is the last one left, so the bar shows its 0.5 undisturbed by the two that failed.
    colour.book->report(0.5);
    EXPECT_DOUBLE_EQ(barFraction(), 0.5);
}
