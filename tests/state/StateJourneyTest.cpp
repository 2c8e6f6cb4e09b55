#include "praxion/support/TestEngine.h"
#include "state/BookState.h"
#include "state/BookViewModel.h"
#include "state/HighlightEventsObserver.h"

TEST(StateJourney, ATitleIsDownloadedWithItsCoverAndItsHighlightsAreFollowed)
{
    TestEngine engine;
    const auto title = std::make_shared<BookViewModel>(engine.addTitle("tides"));
    title->onSuccessfulDownload.ignore();
    title->setActive(true);
    EXPECT_EQ(title->downloadState.value(), DownloadState::bookInCloud);

    await(title->downloadAsset());
    EXPECT_EQ(title->downloadState.value(), DownloadState::bookOnDevice);
    EXPECT_TRUE(await(title->loadCover()).value().isPortrait);

    HighlightEventsObserver observer(title->book);
    int reports = 0;
    observer.setFilter({});
    observer.highlightsSubject().dropFirst().subscribe(&observer, [&] { ++reports; });
    const auto at = [&](const char* cfi) { return title->book->createLocation(cfi).value(); };
    title->book->createHighlight({at("epubcfi(/6/2!/4/2/1:0)"), at("epubcfi(/6/2!/4/2/1:3)")}, "The");
    EXPECT_EQ(reports, 1);
}

TEST(StateJourney, ATitlesLayoutOutlastsSignOutAndARestart)
{
    TestEngine engine;
    BookState("tides").setPanelWidth(500);
    engine.signOut();
    engine.restart();
    EXPECT_EQ(BookState("tides").panelWidth(), 500);
}
