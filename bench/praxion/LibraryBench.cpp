/*
 * Measures the store behind the library and the highlights: listing 2,000 titles, loading 5,000
 * highlights, and adding one highlight while its book is observed. The first two go through
 * measureAfterRestart, which restarts the engine outside the timing so that each load begins in a
 * new session. Each benchmark also checks how many things came back, so a fast but incomplete
 * answer is reported as an error.
 */
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int titleCount = 2000;
constexpr int highlightCount = 5000;

void addTitles(TestEngine& engine)
{
    QJsonArray titles;
    for (int index = 0; index < titleCount; ++index) {
        // 7919 has no factor in common with 2,000, so each number from 0 to 1999 appears once, but
        // out of order: index 1 gives 1919 and index 2 gives 1838. Sorting by title therefore has
        // work to do.
        titles.append(
            QJsonObject{{"id", QString("title-%1").arg(index)},
                        {"title", QString("An Introduction to Subject %1").arg(index * 7919 % titleCount)},
                        {"authors", QJsonArray{"Ada Author", "Bob Writer"}},
                        {"publisher", "The University Press"},
                        {"kind", "Access Code"},
                        {"days", 180}});
    }
    engine.publisher().writeCatalogFile({{"titles", titles}});
    // The refresh has to follow the writing of the catalog, which is where the titles come from.
    await(PraxionLibraryService().refresh());
}

void addHighlights(const Book& book)
{
    const QString selection = QString("A sentence worth marking. ").repeated(4);
    for (int index = 0; index < highlightCount; ++index) {
        // The two numbers repeat together only after 40 * 997 = 39,880 steps, so the 5,000 pairs
        // all differ. Index 33 gives 33 and 1023 % 997 = 26.
        const auto token = book.createHighlight(passageIn(book, index % 40, index * 31 % 997), selection);
        // Every fifth has a note, 1,000 in all.
        if (index % 5 == 0)
            book.highlights().setNoteText(token.value(), selection);
    }
}

/// Times `load` in a session that has read nothing yet. It answers how many things it got.
void measureAfterRestart(benchmark::State& state, TestEngine& engine, int expected,
                         const std::function<qsizetype()>& load)
{
    for (auto _ : state) {
        state.PauseTiming();
        engine.restart();
        state.ResumeTiming();
        if (load() != expected)
            state.SkipWithError("some are missing");
    }
}

void listTwoThousandTitles(benchmark::State& state)
{
    TestEngine engine;
    addTitles(engine);
    measureAfterRestart(state, engine, titleCount,
                        [] { return await(PraxionLibraryService().getBooks()).size(); });
    state.SetLabel("target: 50 ms");
}
BENCHMARK(listTwoThousandTitles)->Unit(benchmark::kMillisecond)->Iterations(20);

void loadFiveThousandHighlights(benchmark::State& state)
{
    TestEngine engine;
    addHighlights(*engine.addTitle("tides"));
    // The book is asked for again by its id within the timed call, so finding it in the new
    // session is part of the figure.
    measureAfterRestart(state, engine, highlightCount,
                        [&] { return engine.book("tides")->highlights().tokens().size(); });
    state.SetLabel("target: 50 ms");
}
BENCHMARK(loadFiveThousandHighlights)->Unit(benchmark::kMillisecond)->Iterations(20);

void addAndPublishOneMoreHighlight(benchmark::State& state)
{
    TestEngine engine;
    const BookPtr book = engine.addTitle("tides");
    addHighlights(*book);
    // Set up after the 5,000 highlights are stored, so it records none of their changes one by
    // one.
    const Recorded published(book->observeHighlights());
    for (auto _ : state)
        book->createHighlight(passageIn(*book, 20), "One more.");
    // After 200 iterations it wants 201 values: one for each highlight added and one that
    // observing itself brings.
    if (published.values.size() != state.iterations() + 1)
        state.SkipWithError("not published");
    state.SetLabel("target: 15 ms");
}
BENCHMARK(addAndPublishOneMoreHighlight)->Unit(benchmark::kMillisecond)->Iterations(200);

} // namespace
