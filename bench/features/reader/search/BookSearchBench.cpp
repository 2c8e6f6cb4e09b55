/*
 * Measures searching inside one large title: showing the results for two words, suggesting
 * chapters while typing, and scrolling the results. SearchedTitle downloads and indexes the book,
 * then opens it with the search panel, whose field the benchmarks fill and confirm from the
 * keyboard. A time ends when a view of the expected class is visible and the pending events have
 * been handled.
 */
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/search/BookResultsViewController.h"
#include "features/reader/search/SearchCoordinator.h"
#include "features/reader/search/WorkbookMatchViewController.h"
#include "features/study/searchresults/HitOutlineView.h"
#include "praxion/support/TestEngine.h"
#include "support/FigureReporter.h"
#include "support/ManualScheduler.h"
#include "support/TestEnvironment.h"
#include "ui/support/Driving.h"

#include <QLineEdit>
#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

/// The large textbook, indexed, with its search panel open.
struct SearchedTitle
{
    SearchedTitle()
    {
        // Awaited before the reader is built, so that no timed search has to wait for the index.
        await(book->search("photosynthesis", LXSearchOptionEnum::Content));
        reader.resize(1280, 800);
        reader.add<SearchCoordinator>();
        reader.showFirstPage();
        // The coordinator is added before its panel is opened. Without the animation the field can
        // be looked up in the next line.
        reader.host.panels.setTrailingVC(TrailingPanelType::search, {.animate = false});
        field = findNamed<QLineEdit>("Search book");
        field->setFocus();
    }

    template <class View>
    void awaitOnScreen()
    {
        const auto isShown = [this] {
            return std::ranges::any_of(reader.findChildren<View*>(), &QWidget::isVisible);
        };
        if (!waitUntil(isShown))
            throw std::runtime_error("Nothing was found");
        drainEvents();
    }

    void search(const QString& term)
    {
        // Replaces the whole text, so that repeated calls do not string the terms together.
        field->setText(term);
        pressKey(Qt::Key_Return);
        awaitOnScreen<BookResultsViewController>();
    }

    TestEngine engine;
    // Members are made in the order of their declaration: the book needs the engine, and the
    // reader needs the book. The file must exist, so callers ask skipWithoutTestBooks() before
    // they make a SearchedTitle.
    BookPtr book = TestEngine::download(engine.addTitleFile("large", testBookPath("large-textbook.epub")));
    HostedTitle reader{book};
    QLineEdit* field;
};

// The term and the label come from BENCHMARK_CAPTURE, so that one body serves both words.
void returnToResults(benchmark::State& state, const char* term, const char* target)
{
    state.SetLabel(target);
    if (skipWithoutTestBooks(state))
        return;
    SearchedTitle title;
    for (auto _ : state)
        title.search(term);
}

void suggestChapters(benchmark::State& state)
{
    state.SetLabel("target: 30 ms");
    if (skipWithoutTestBooks(state))
        return;
    SearchedTitle title;
    const auto contents = await(title.book->loadTableOfContents()).value();
    // The first four letters of the last entry's title; "Glossary" would give "Glos".
    const QString typed = contents.getTitle(contents.tokens().last()).left(4);
    ManualScheduler clock;
    for (auto _ : state) {
        // The field emits textEdited() for insert(), as it does for typing, but not for setText().
        title.field->insert(typed);
        title.awaitOnScreen<WorkbookMatchViewController>();

        state.PauseTiming();
        // Closes the suggestions, empties the field and moves the manual clock past any delay
        // still open, all untimed, so that each round starts from the same state.
        pressKey(Qt::Key_Escape);
        title.field->clear();
        clock.advance(2s);
        state.ResumeTiming();
    }
}

void scrollResultsOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    if (skipWithoutTestBooks(state))
        return;
    SearchedTitle title;
    title.search("nesi");
    // Looked up after the search, which brings the list on screen.
    QScrollBar* bar = findNamed<HitOutlineView>("Content results")->verticalScrollBar();
    for (auto _ : state) {
        // setValue() does not go past the maximum, so the bar stays at the end if the steps reach
        // it.
        bar->setValue(bar->value() + 120);
        drainEvents();
    }
}

void timeTenRuns(benchmark::internal::Benchmark* benchmark)
{
    // Real time, because the wait for the results is what counts, whichever thread does the work.
    benchmark->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(10);
}

} // namespace

BENCHMARK_CAPTURE(returnToResults, rareWord, "photosynthesis", "target: 100 ms")->Apply(timeTenRuns);
BENCHMARK_CAPTURE(returnToResults, commonestWord, "nesi", "target: 300 ms")->Apply(timeTenRuns);
BENCHMARK(suggestChapters)->Apply(timeTenRuns);
BENCHMARK(scrollResultsOneFrame)->Unit(benchmark::kMillisecond)->Iterations(200);
