/*
 * Follows one downloaded title through a restart with the service stopped: account, file, cover,
 * contents, page labels, last location and search must all work from what the device holds.
 */
#include "praxion/support/TestEngine.h"

#include <gmock/gmock.h>

TEST(Journey, ADownloadedTitleWorksAfterARestartWithTheServiceDown)
{
    TestEngine engine;
    const BookPtr before = engine.addDownloadedTitle("tides");
    ASSERT_TRUE(await(before->loadCover()));
    const auto labels = await(before->getPageLabels()).value();
    // The fourth label reads "2", which is what the check after the restart expects.
    before->setLastLocation(labels.getBookLocation(labels.tokens()[3]).value());

    engine.stopService();
    engine.restart();

    EXPECT_EQ(PraxionUserService().email(), "ada@example.org");
    const BookPtr book = engine.book("tides");
    ASSERT_TRUE(book && book->isDownloaded());
    EXPECT_TRUE(await(book->loadCover()));
    EXPECT_FALSE(await(book->loadTableOfContents())->tokens().isEmpty());
    EXPECT_EQ(book->pageLabel(book->lastLocation()), "2");
    EXPECT_TRUE(await(book->search("page 4", LXSearchOptionEnum::Everything))->hasTextHits());
}
