/*
 * Measures the PDF view with generated files: opening one of 1,000 pages, and making the first
 * selection on a page not selected on before. addPdf writes the file and puts it into the engine
 * as a downloaded title. The benchmarks then open it in a test reader, resetting what the last
 * iteration left while the timing is paused.
 */
#include "fixtures/PdfBuilder.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestReader.h"

#include <benchmark/benchmark.h>

namespace {

void addPdf(TestEngine& engine, const QString& id, int pageCount)
{
    const QString text =
        QString("A line of text that is about as long as those of a printed book.\n").repeated(32);
    PdfBuilder pdf;
    for (int page = 1; page <= pageCount; ++page)
        pdf.page(QString::number(page), text);
    // The folder and the file in it are gone when the function returns, so the title has to be
    // downloaded before that.
    const QTemporaryDir folder;
    TestEngine::download(engine.addTitleFile(id, pdf.write(folder.filePath("title.pdf"))));
}

void firstPageOfAThousandPagePdf(benchmark::State& state)
{
    TestEngine engine;
    addPdf(engine, "long", 1000);
    await(engine.book("long")->search("line", LXSearchOptionEnum::Content)); // so that indexing is over
    for (auto _ : state) {
        state.PauseTiming();
        engine.restart(); // so that nothing of the file is known
        state.ResumeTiming();
        // Making the reader is what is timed, with finding the book after the restart. The reader
        // is destroyed within the iteration as well.
        const TestReader reader(engine.book("long"));
    }
    state.SetLabel("target: 200 ms");
}

void firstSelectionOnAPage(benchmark::State& state)
{
    TestEngine engine;
    addPdf(engine, "notes", 20);
    TestReader reader(engine.book("notes"));
    for (auto _ : state) {
        state.PauseTiming();
        // A new page each time, so no page is selected on twice. The 15 turns fit within the 20
        // pages.
        reader.nextPage();
        // The last selection must be cleared, or the wait below would end at once.
        reader.heard.selection.reset();
        state.ResumeTiming();
        reader.drag({300, 300}, {500, 300});
        TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
    }
    state.SetLabel("target: 100 ms");
}

BENCHMARK(firstSelectionOnAPage)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(15);
BENCHMARK(firstPageOfAThousandPagePdf)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

} // namespace
