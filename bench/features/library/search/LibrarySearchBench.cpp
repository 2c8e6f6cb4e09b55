#include "features/common/support/FakeWindowManager.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/library/search/LibraryContentMatchItem.h"
#include "features/library/search/LibraryMatchViewController.h"
#include "features/library/search/LibrarySearchCoordinator.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"
#include "support/FigureReporter.h"
#include "support/ManualScheduler.h"
#include "support/TestEnvironment.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/support/Driving.h"

#include <QLineEdit>
#include <benchmark/benchmark.h>

namespace {

constexpr int titleCount = 50;

/// The search page over fifty copies of the large textbook, downloaded and indexed.
struct SearchedLibrary
{
    SearchedLibrary()
    {
        for (int number = 0; number < titleCount; ++number) {
            const QString id = QString("volume%1").arg(number);
            const BookPtr book = TestEngine::download(
                engine.addTitleFile(id, testBookPath("large-textbook.epub"), {{"title", id}}));
            await(book->search("photosynthesis", LXSearchOptionEnum::Content));
            library.awaitBook(id);
        }
        auto* search = new LibrarySearchCoordinator(library, windows, optionsMenu, userState, window);
        addFullViewConstraints(search->showSearchPage(), &window);
        window.resize(1280, 800);
        showAndActivate(window);
        field = findNamed<QLineEdit>("Library Search");
        field->setFocus();
    }

    template <class View>
    void awaitOnScreen()
    {
        if (!waitUntil([this] { return std::ranges::any_of(window.findChildren<View*>(), &QWidget::isVisible); }))
            throw std::runtime_error("Nothing was found");
        drainEvents();
    }

    TestEngine engine;
    LibraryViewModel_V2 model;
    FakeLibrary library{&model};
    FakeWindowManager windows;
    BookOptionsMenuCoordinator optionsMenu{library};
    UserState userState;
    QWidget window;
    QLineEdit* field;
};

/// Both are timed on one library, which takes long to index.
void searchFiftyTitles(benchmark::State& state)
{
    state.SetLabel("target: 300 ms, and 30 ms for the suggestions");
    if (skipWithoutTestBooks(state))
        return;
    SearchedLibrary page;
    ManualScheduler clock;
    const auto reset = [&] {
        pressKey(Qt::Key_Escape);
        clock.advance(2s);
    };

    QElapsedTimer suggesting;
    double suggestionTime = 0;
    for (auto _ : state) {
        page.field->setText("photosynthesis");
        pressKey(Qt::Key_Return);
        page.awaitOnScreen<LibraryContentMatchItem>();

        state.PauseTiming();
        reset();
        suggesting.start();
        page.field->insert("vol");
        page.awaitOnScreen<LibraryMatchViewController>();
        suggestionTime += double(suggesting.nsecsElapsed()) / 1e6;
        reset();
        state.ResumeTiming();
    }
    state.counters["suggestions in ms"] = {suggestionTime, benchmark::Counter::kAvgIterations};
}

} // namespace

BENCHMARK(searchFiftyTitles)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(10);
