/*
 * Measures the margin beside a chapter with two hundred notes: building it whole, and scrolling it
 * by one step. NotedTitle writes the notes first, then opens the book and waits until the page has
 * reported them all, so that this wait stays out of both figures. The scrolling benchmark moves
 * the margin's bar and checks at the end that the page has followed.
 */
#include "features/reader/margin/MarginCoordinator.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "praxion/support/TestEngine.h"

#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

constexpr int noteCount = 200;

/// A chapter with 200 notes of one to eight lines, and its margin expanded.
struct NotedTitle
{
    NotedTitle()
    {
        const QString text = QString("<p>The water rises and falls.</p>").repeated(5 * noteCount);
        const BookPtr book = engine.addDownloadedTitle("noted", EpubBuilder().chapter("Tides", text));
        for (int i = 0; i < noteCount; ++i) {
            const auto at = [&](int offset) {
                // Steps to elements are even in a CFI, so 6 is the third child of the body, and 10
                // more is five children further. The last note is at step 1996, the 998th child,
                // which the 1,000 paragraphs reach.
                return LXBookLocation(book->id(), formats::Cfi(0, {4, 6 + 10 * i, 1}, offset));
            };
            // Offsets 0 to 9 span the nine characters of "The water". The note repeats its
            // sentence one to eight times: once for note 0, eight times for note 7, once again for
            // note 8.
            book->highlights().setNoteText(book->createHighlight({at(0), at(9)}, "The water").value(),
                                           QString("Ask about this in class. ").repeated(1 + i % 8));
        }
        // Stored before the reader is made, so that it opens with the margin expanded.
        BookState(book->id()).setGutterExpanded(true);
        reader.emplace(book);
        reader->resize(1200, 900);
        reader->showFirstPage();

        qsizetype reported = 0;
        const QObject listener;
        feed().reloaded().subscribe(&listener, [&](const auto& points) { reported = points.notes.size(); });
        // A report with fewer notes does not end the wait.
        if (!waitUntil([&] { return reported == noteCount; }))
            throw std::runtime_error("The page did not report its notes");
    }

    LXContentPointOfInterestSet& feed() { return reader->view.contentPointOfInterestSet(); }

    TestEngine engine;
    std::optional<HostedTitle> reader;
};

/// From nothing: every button and card is made, placed and shown.
void layOutMarginOfTwoHundred(benchmark::State& state)
{
    state.SetLabel("target: 100 ms");
    NotedTitle title;
    for (auto _ : state) {
        auto margin = std::make_unique<MarginCoordinator>(title.reader->host);
        drainEvents();
        state.PauseTiming();
        // Taken down with the timer paused, and before the next one is made, so that two margins
        // never share the host.
        margin.reset();
        state.ResumeTiming();
    }
}

void scrollMarginOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    NotedTitle title;
    title.reader->add<MarginCoordinator>();
    drainEvents();
    QScrollBar* bar = title.reader->findChild<GutterViewController*>()->verticalScrollBar();
    for (auto _ : state) {
        bar->setValue(bar->value() + 120);
        drainEvents();
    }
    // The page may follow a little later, hence the wait. A bar still at zero would agree with a
    // page that never moved, so it must be above zero. The page's position is rounded, so 2399.6
    // agrees with 2400.
    if (!waitUntil([&] { return bar->value() > 0 && qRound(title.feed().scrollPos()) == bar->value(); }))
        state.SkipWithError("The page did not keep in step");
}

} // namespace

BENCHMARK(layOutMarginOfTwoHundred)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(scrollMarginOneFrame)->Unit(benchmark::kMillisecond)->Iterations(200);
