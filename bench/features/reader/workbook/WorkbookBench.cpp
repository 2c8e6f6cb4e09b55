/*
 * Measures the workbook's list of highlights on a title that has 5,000 of them: filling it,
 * scrolling it and adding one more. MarkedTitle builds the book, marks it and opens it in a hosted
 * reader, and FilledTab puts the annotations tab over that reader's model. The title has to
 * outlive the tab, which refers to its reader. Events are drained inside the timed loops, so the
 * work that a change posts is counted with the change.
 */
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/TableOfContentsViewModel2.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/workbook/HighlightsOutlineView.h"
#include "features/reader/workbook/WorkbookAnnotationsViewController.h"
#include "features/reader/workbook/WorkbookViewModel.h"
#include "praxion/support/TestEngine.h"

#include <QScrollBar>
#include <benchmark/benchmark.h>

namespace {

constexpr int chapterCount = 50;
constexpr int highlightsInChapter = 100;

/// A title with 5,000 highlights of one to six lines, every third with a note.
struct MarkedTitle
{
    MarkedTitle()
    {
        EpubBuilder epub;
        for (int i = 0; i < chapterCount; ++i) {
            epub.chapter(QString("Chapter %1").arg(i),
                         EpubBuilder::pageBreak(QString::number(i + 1))
                             + QString("<p>The water rises and falls.</p>").repeated(highlightsInChapter));
        }
        book = engine.addDownloadedTitle("marked", epub);
        // One running number gives both places: i = 250 is paragraph 50 of chapter 2.
        for (int i = 0; i < chapterCount * highlightsInChapter; ++i)
            mark(i / highlightsInChapter, i % highlightsInChapter);

        // The reader can only be made once the book exists, hence the optional. The highlights are
        // stored by then, so it opens on a title that is already marked.
        reader.emplace(book);
        await(reader->model.bookViewModel->tableOfContentsViewModel2()->loadTableOfContents());
    }

    // Also called by the benchmark that adds highlights, with the reader and the tab open.
    void mark(int chapter, int paragraph)
    {
        const auto at = [&](int offset) {
            // In a CFI, elements have even steps and text has odd ones. 4 is the body, 6 + 2 *
            // paragraph the paragraph and 1 its text, so paragraph 3 has step 12.
            return LXBookLocation(book->id(), formats::Cfi(chapter, {4, 6 + 2 * paragraph, 1}, offset));
        };
        const QString text = QString("The water rises and falls. ").repeated(1 + paragraph % 12);
        // The range is the 26 characters of the paragraph's one sentence. The stored text is
        // longer, as it repeats the sentence up to 12 times to vary the height of the rows.
        const LXHighlightToken token = book->createHighlight({at(0), at(26)}, text).value();
        if (paragraph % 3 == 0)
            book->highlights().setNoteText(token, "Ask about this in the next class.");
    }

    // Members are destroyed from the last to the first: the reader goes before the book, and the
    // book before the engine.
    TestEngine engine;
    BookPtr book;
    std::optional<HostedTitle> reader;
};

// The annotations tab, laid out and filled once the constructor returns. The model is declared
// before the tab because the tab is built on it.
struct FilledTab
{
    explicit FilledTab(MarkedTitle& title) : model(title.reader->model), tab(title.reader->host, model)
    {
        tab.resize(420, 900);
        tab.show();
        drainEvents();
        // One row for each chapter and one for each highlight: 50 * 101 = 5,050. With fewer, the
        // benchmarks would time a list that is partly empty.
        if (list().rowCount() < chapterCount * (1 + highlightsInChapter))
            throw std::runtime_error("The list was not filled");
    }

    HighlightsOutlineView& list() const { return *tab.findChild<HighlightsOutlineView*>(); }

    WorkbookViewModel model;
    WorkbookAnnotationsViewController tab;
};

void fillWorkbookWithFiveThousand(benchmark::State& state)
{
    state.SetLabel("target: 200 ms");
    MarkedTitle title;
    // The tab is built and destroyed within the iteration, so its destruction is timed too.
    for (auto _ : state)
        const FilledTab filled(title);
}

void scrollWorkbookOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    MarkedTitle title;
    const FilledTab filled(title);
    QScrollBar* bar = filled.list().verticalScrollBar();
    for (auto _ : state) {
        // The bar stops at its maximum, after which a step would change nothing; 200 steps need
        // 24,000 units of range.
        bar->setValue(bar->value() + 120);
        drainEvents();
    }
}

/// In sight, and with the store's write.
void addHighlightToWorkbook(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    MarkedTitle title;
    const FilledTab filled(title);
    for (auto _ : state) {
        // The same passage each time, so the highlights pile up there and the list is 50 longer at
        // the end. Paragraph 1 gets no note, as 1 % 3 is not 0.
        title.mark(0, 1);
        drainEvents();
    }
}

} // namespace

BENCHMARK(fillWorkbookWithFiveThousand)->Unit(benchmark::kMillisecond)->Iterations(10);
BENCHMARK(scrollWorkbookOneFrame)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK(addHighlightToWorkbook)->Unit(benchmark::kMillisecond)->Iterations(50);
