/*
 * Measures the time from a click on a library card to the first page of a large textbook. The
 * setup downloads the book, waits for its index and shows the empty reader window, so none of that
 * is timed. In the single iteration the book is prepared while the wait for a second click runs,
 * then the controller is populated and the event loop polled until a navigation is reported. One
 * clock covers both stages, and its reading is handed over as manual time.
 */
#include "core/support/MockAppConfiguration.h"
#include "features/common/support/FakeWindowManager.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/window/BookViewController.h"
#include "praxion/support/TestEngine.h"
#include "state/UserViewModel.h"
#include "support/FigureReporter.h"
#include "support/TestEnvironment.h"
#include "ui/support/CountedClick.h"
#include "ui/support/Driving.h"

#include <QElapsedTimer>
#include <benchmark/benchmark.h>

namespace {

/// From the click on a card, through its wait for a second click, to the first page. It runs once, since
/// only the first title of a run finds the web engine cold.
void clickToFirstPage(benchmark::State& state)
{
    state.SetLabel("target: 700 ms");
    if (skipWithoutTestBooks(state))
        return;

    TestEngine engine;
    LibraryViewModel_V2 model;
    FakeLibrary library(&model);
    FakeWindowManager windows;
    const MockAppConfiguration configuration;
    TestEngine::download(engine.addTitleFile("large", testBookPath("large-textbook.epub")));
    const BookViewModelPtr book = library.awaitBook("large");
    await(book->book->search("photosynthesis", LXSearchOptionEnum::Content)); // so that indexing is over

    UserViewModel user;
    BookViewController reader;
    reader.resize(1280, 800);
    showAndActivate(reader);

    for (auto _ : state) {
        QElapsedTimer clock;
        clock.start();
        // Created before prepareFor and awaited after it, so the preparation can overlap the wait
        // and not simply add to it.
        const Job<> clickWait = delay(CountedClick::interval());
        BookViewController::prepareFor(book);
        await(clickWait);
        // The clock is not restarted here, so this counter is a part of the total below.
        state.counters["the click's wait in ms"] = double(clock.elapsed());

        reader.populate({windows, user, library, configuration, reader}, book);
        const auto hasPage = [&] {
            // The view model is a pointer and is tested first, since the poll may run before there
            // is one.
            return reader.readerViewModel()
                   && reader.readerViewModel()->bookReaderDelegate.didNavigateSubject.value();
        };
        if (!waitUntil(hasPage))
            return state.SkipWithError("No page came");
        // Manual time is in seconds: 650 ms on the clock is passed on as 0.65.
        state.SetIterationTime(double(clock.elapsed()) / 1000);
    }
}
BENCHMARK(clickToFirstPage)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
