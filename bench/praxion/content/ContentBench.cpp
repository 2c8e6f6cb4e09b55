/*
 * Measures the content layer without a view: reading the contents and page labels, building the
 * search index, and searching for a rare and a common word. LargeTextbook pairs the book's file
 * with a temporary folder for the index. The first two make a new one in each iteration so that
 * nothing is left over, while the searches share one that is already indexed.
 */
#include "praxion/content/TitleContent.h"
#include "praxion/search/Search.h"
#include "praxion/search/SearchIndex.h"
#include "support/FigureReporter.h"
#include "support/TestEnvironment.h"
#include "support/Waiting.h"

#include <benchmark/benchmark.h>

namespace {

/// The large textbook, with nothing read yet and no index.
struct LargeTextbook
{
    // Declared before the content, so that the folder exists first and is removed last.
    QTemporaryDir folder;
    std::shared_ptr<TitleContent> content = std::make_shared<TitleContent>(
        "large", testBookPath("large-textbook.epub"), folder.filePath("index"));
};

// Returns false if the benchmark has to stop for want of the test books. The label is set either
// way.
bool begin(benchmark::State& state, const char* target)
{
    state.SetLabel(target);
    return !skipWithoutTestBooks(state);
}

void loadContentsAndPages(benchmark::State& state)
{
    if (!begin(state, "target: 50 ms"))
        return;
    for (auto _ : state) {
        const LargeTextbook book;
        await(book.content->loadTableOfContents());
        state.counters["pages"] = double(await(book.content->getPageLabels()).tokens().size());
    }
}

void buildIndex(benchmark::State& state)
{
    if (!begin(state, "target: 2 s"))
        return;
    // The temporary lives until the end of the statement, so its folder is still there while the
    // index is built.
    for (auto _ : state)
        LargeTextbook().content->searchIndex().prepare();
}

void search(benchmark::State& state, const char* word, const char* target)
{
    if (!begin(state, target))
        return;
    // Static, so that both words and repeated calls by the library use one index. It is made only
    // after begin() has found the test books.
    static const LargeTextbook book;
    const auto find = [&] { return await(searchTitle(book.content, word, {}, {})); };
    // The first search is not timed, as it may have to wait for the index.
    find();
    for (auto _ : state)
        state.counters["hits"] = double(find().getTextHits()->tokens().size());
}

// The work is done on other threads, so both clocks are the whole process's.
void timeWholeProcess(benchmark::internal::Benchmark* each)
{
    each->Unit(benchmark::kMillisecond)->UseRealTime()->MeasureProcessCPUTime();
}

} // namespace

BENCHMARK(loadContentsAndPages)->Apply(timeWholeProcess);
BENCHMARK(buildIndex)->Apply(timeWholeProcess);
BENCHMARK_CAPTURE(search, rareWord, "photosynthesis", "target: 10 ms")->Apply(timeWholeProcess);
BENCHMARK_CAPTURE(search, commonestWord, "nesi", "target: 200 ms")->Apply(timeWholeProcess);
