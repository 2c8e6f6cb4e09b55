/*
 * Measures the library's search page over fifty titles, from the input until a view with matches
 * is visible: for a search of the texts, and for the suggestions that come while typing.
 * SearchedLibrary puts the page into a real window over a fake library, and the benchmarks drive
 * it through its field and the keyboard. Each iteration closes what it opened while the timer is
 * paused; otherwise the next one would find the old view still visible and stop at once.
 */
#include "features/common/support/FakeWindowManager.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/library/search/LibraryContentMatchItem.h"
#include "features/library/search/LibraryMatchViewController.h"
#include "features/library/search/LibrarySearchCoordinator.h"
#include "praxion/support/TestEngine.h"
#include "support/FigureReporter.h"
#include "support/ManualScheduler.h"
#include "support/TestEnvironment.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/support/Driving.h"

#include <QLineEdit>
#include <benchmark/benchmark.h>

namespace {

constexpr int titleCount = 50;

/// The search page over fifty copies of the large textbook.
struct SearchedLibrary
{
    SearchedLibrary()
    {
        for (int number = 0; number < titleCount; ++number) {
            const QString id = QString("volume%1").arg(number);
            engine.addTitleFile(id, testBookPath("large-textbook.epub"), {{"title", id}});
            // Waits for each title, so that the list is complete when the page is built and when
            // downloadAndIndex() reads it.
            library.awaitBook(id);
        }
        auto* search = new LibrarySearchCoordinator(library, windows, optionsMenu, window);
        addFullViewConstraints(search->showSearchPage(), &window);
        window.resize(1280, 800);
        showAndActivate(window);
        field = findNamed<QLineEdit>("Library Search");
        field->setFocus();
    }

    void downloadAndIndex()
    {
        // A copy, so that the loop does not depend on the shared value while the downloads run.
        const BookList titles = *library.unfilteredBooklist.value();
        // One title after another, each awaited, so that the timed searches find every index
        // finished.
        for (const BookViewModelPtr& title : titles)
            await(TestEngine::download(title->book)->search("photosynthesis", LXSearchOptionEnum::Content));
    }

    template <class View>
    void awaitOnScreen()
    {
        // The children are looked up again at each check, because the search may create the view
        // only while this waits.
        if (!waitUntil(
                [this] { return std::ranges::any_of(window.findChildren<View*>(), &QWidget::isVisible); }))
            throw std::runtime_error("Nothing was found");
        drainEvents();
    }

    TestEngine engine;
    LibraryViewModel_V2 model;
    FakeLibrary library{&model};
    FakeWindowManager windows;
    BookOptionsMenuCoordinator optionsMenu{library};
    // Declared after the library and the menu, so that the window and the page in it are destroyed
    // before them.
    QWidget window;
    // Owned by the search page; set at the end of the constructor.
    QLineEdit* field;
};

void searchFiftyTitles(benchmark::State& state)
{
    state.SetLabel("target: 300 ms");
    if (skipWithoutTestBooks(state))
        return;
    SearchedLibrary page;
    page.downloadAndIndex();
    for (auto _ : state) {
        page.field->setText("photosynthesis");
        pressKey(Qt::Key_Return);
        page.awaitOnScreen<LibraryContentMatchItem>();

        state.PauseTiming();
        pressKey(Qt::Key_Escape);
        state.ResumeTiming();
    }
}

void suggestTitles(benchmark::State& state)
{
    state.SetLabel("target: 30 ms");
    if (skipWithoutTestBooks(state))
        return;
    SearchedLibrary page;
    ManualScheduler clock;
    for (auto _ : state) {
        // Every title from volume0 to volume49 begins with these letters.
        page.field->insert("vol");
        page.awaitOnScreen<LibraryMatchViewController>();

        state.PauseTiming();
        pressKey(Qt::Key_Escape);
        page.field->clear();
        // Moves the manual clock on with the timer paused, so that delays begun by this round do
        // not reach into the next.
        clock.advance(2s);
        state.ResumeTiming();
    }
}

} // namespace

// Real time, because processor time would leave out the waiting for results.
BENCHMARK(searchFiftyTitles)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(10);
BENCHMARK(suggestTitles)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(10);
