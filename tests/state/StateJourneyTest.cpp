/*
 * Runs the state classes on the test engine instead of a scripted book, to show that download,
 * cover and stored layout work together with it.
 */
#include "praxion/support/TestEngine.h"
#include "state/BookState.h"
#include "state/BookViewModel.h"

TEST(StateJourney, ATitleIsDownloadedWithItsCover)
{
    TestEngine engine;
    const auto title = std::make_shared<BookViewModel>(engine.addTitle("tides"));
    title->onSuccessfulDownload.ignore();
    title->setActive(true);
    EXPECT_EQ(title->downloadState.value(), DownloadState::bookInCloud);

    await(title->downloadAsset());
    EXPECT_EQ(title->downloadState.value(), DownloadState::bookOnDevice);
    EXPECT_TRUE(await(title->loadCover()).value().isPortrait);
}

TEST(StateJourney, ATitlesLayoutOutlastsSignOutAndARestart)
{
    TestEngine engine;
    // Both BookState objects are temporary, so the width can only come back from what was stored.
    BookState("tides").setPanelWidth(500);
    engine.signOut();
    engine.restart();
    EXPECT_EQ(BookState("tides").panelWidth(), 500);
}
