/*
 * Measures the contents list of a very long title: building and showing it with everything
 * expanded, scrolling it by one step, and marking the entry of the current page. LongTitle makes
 * the book and waits for its contents, and ExpandedList lays a model and a view over them. Only
 * the first benchmark builds the list inside the timed loop; the others work on one that is
 * already shown.
 */
#include "features/reader/contents/TOCOutlineView.h"
#include "features/reader/contents/TOCTreeModel.h"
#include "features/reader/model/TableOfContentsViewModel.h"
#include "praxion/support/TestEngine.h"

#include <QApplication>
#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

/// A title of 100 chapters with 50 sections each.
struct LongTitle
{
    LongTitle()
    {
        // One string serves every chapter. 100 chapters and 100 times 50 sections make 5,100
        // entries.
        QString sections;
        for (int i = 0; i < 50; ++i)
            sections += EpubBuilder::section(QString("s%1").arg(i), QString("Section %1").arg(i));
        EpubBuilder epub;
        for (int i = 0; i < 100; ++i)
            epub.chapter(QString("Chapter %1").arg(i), EpubBuilder::pageBreak(QString::number(i)) + sections);

        book = engine.addDownloadedTitle("long", epub);
        const TableOfContentsViewModel contents(book);
        if (!waitUntil([&] { return contents.rootItem.value().has_value(); }))
            throw std::runtime_error("The contents did not load");
        // Copied out, because the view model that loaded it ends with this constructor.
        root = contents.rootItem.value();
    }

    TestEngine engine;
    BookPtr book;
    std::optional<TableOfContentsItemViewModel> root;
};

struct ExpandedList
{
    // The root can be dereferenced here, since LongTitle throws when the contents do not load.
    explicit ExpandedList(const LongTitle& title) : model(*title.root), view(title.book)
    {
        view.setContents(&model);
        view.expandAll();
        view.resize(434, 900);
        view.show();
        QApplication::processEvents();
    }

    // Declared before the view, which keeps a pointer to it, and so destroyed after it.
    TOCTreeModel model;
    TOCOutlineView view;
};

void showFiveThousandEntries(benchmark::State& state)
{
    state.SetLabel("target: 100 ms");
    const LongTitle title;
    // The list goes at the end of each pass, so destroying it counts as well.
    for (auto _ : state)
        const ExpandedList list(title);
}

void scrollContentsOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    const LongTitle title;
    const ExpandedList list(title);
    QScrollBar* bar = list.view.verticalScrollBar();
    for (auto _ : state) {
        // Starts again near the top when the sum reaches the maximum; at the end of the range the
        // bar would stand still and nothing would be painted.
        bar->setValue((bar->value() + 120) % bar->maximum());
        drainEvents();
    }
}

void followTheReader(benchmark::State& state)
{
    state.SetLabel("target: 1 ms");
    const LongTitle title;
    ExpandedList list(title);
    // An entry at the far end, so that a walk from the top has to pass all the others. Looked up
    // before the loop to keep that out of the time.
    const LXBookLocation last = *title.root->descendants().last().bookLocation();
    for (auto _ : state)
        list.view.markCurrentPage(last, false);
}

} // namespace

BENCHMARK(showFiveThousandEntries)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(scrollContentsOneFrame)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK(followTheReader)->Unit(benchmark::kMillisecond)->Iterations(1000);
