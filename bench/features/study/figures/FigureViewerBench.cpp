/*
 * Measures how long the figure viewer takes to show a figure of the large textbook, first in a new
 * window and then by stepping on from the one in view. ViewedTitle holds the downloaded book, the
 * figure to begin with and the current viewer. Both benchmarks end their timing in
 * waitForAnotherFigure, which polls until the new figure is sharp. They use real time, because
 * waiting costs this thread little processor time.
 */
#include "features/common/support/FakeWindowManager.h"
#include "features/study/figures/FigureScrollView.h"
#include "features/study/figures/FigureViewerViewController.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"
#include "support/FigureReporter.h"
#include "support/TestEnvironment.h"

#include <benchmark/benchmark.h>

namespace {

/// A viewer on a figure in the middle of the large textbook. A figure counts as shown once it is sharp.
struct ViewedTitle
{
    ViewedTitle()
    {
        UserState().setHasSeenFigureViewer(true);
        // The book must have more than 300 figures for the token taken next.
        const auto collection = await(book->getFigures()).value();
        const FigureViewModel figure{collection, collection.tokens().at(300)};
        subject = {figure.location(), figure.imageDataPath(), figure.altText()};
    }

    void open()
    {
        // The new viewer is built before the assignment destroys the former one, so from the
        // second iteration on that destruction is timed as well.
        viewer = std::make_unique<FigureViewerViewController>(windows, std::make_shared<BookViewModel>(book),
                                                              subject);
        viewer->resize(1280, 800);
        viewer->show();
        // A new window has no former title, so the first title that is not empty will do.
        waitForAnotherFigure({});
    }

    // Throws if the figure does not come. Figures that follow each other must differ in title, or
    // the change goes unseen.
    void waitForAnotherFigure(const QString& formerTitle) const
    {
        const auto* picture = viewer->findChild<FigureImageView*>();
        if (!waitUntil([&] {
                // Sharpness alone is not enough: just after a step the former picture may still be
                // there, and sharp. The command must be enabled because the next iteration
                // performs it.
                return viewer->windowTitle() != formerTitle && picture->isSharp()
                       && CommandTable::stateOf(Command::NextFigure, viewer.get()).enabled;
            }))
            throw std::runtime_error("No figure came");
    }

    TestEngine engine;
    // Initialized with the engine, which therefore has to be declared above it.
    BookPtr book = TestEngine::download(engine.addTitleFile("large", testBookPath("large-textbook.epub")));
    FakeWindowManager windows;
    FigureViewerViewController::Subject subject;
    std::unique_ptr<FigureViewerViewController> viewer;
};

void showAFigure(benchmark::State& state)
{
    state.SetLabel("target: 200 ms");
    if (skipWithoutTestBooks(state))
        return;
    ViewedTitle title;
    for (auto _ : state)
        title.open();
}
BENCHMARK(showAFigure)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void stepToTheNextFigure(benchmark::State& state)
{
    state.SetLabel("target: 100 ms");
    if (skipWithoutTestBooks(state))
        return;
    ViewedTitle title;
    title.open();
    for (auto _ : state) {
        // Read before the step, since the wait compares the new title with it.
        const QString former = title.viewer->windowTitle();
        CommandTable::perform(Command::NextFigure, title.viewer.get());
        title.waitForAnotherFigure(former);
    }
}
BENCHMARK(stepToTheNextFigure)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(20);

} // namespace
