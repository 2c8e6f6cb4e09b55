#include "fixtures/PdfBuilder.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestReader.h"

#include <benchmark/benchmark.h>

namespace {

void firstPageOfAThousandPagePdf(benchmark::State& state)
{
    const QString text =
        QString("A line of text that is about as long as those of a printed book.\n").repeated(32);
    PdfBuilder pdf;
    for (int page = 1; page <= 1000; ++page)
        pdf.page(QString::number(page), text);

    TestEngine engine;
    const QTemporaryDir folder;
    TestEngine::download(engine.addTitleFile("long", pdf.write(folder.filePath("long.pdf"))));
    await(engine.book("long")->search("line", LXSearchOptionEnum::Content)); // so that indexing is over
    for (auto _ : state) {
        state.PauseTiming();
        engine.restart(); // so that nothing of the file is known
        state.ResumeTiming();
        const TestReader reader(engine.book("long"));
    }
    state.SetLabel("target: 200 ms");
}

void firstSelectionOnADensePage(benchmark::State& state)
{
    const QString text =
        QString("A line of text that is about as long as those of a printed book in two columns.\n")
            .repeated(34);
    PdfBuilder pdf;
    for (int page = 1; page <= 20; ++page)
        pdf.page(QString::number(page), text);

    TestEngine engine;
    const QTemporaryDir folder;
    TestEngine::download(engine.addTitleFile("dense", pdf.write(folder.filePath("dense.pdf"))));
    TestReader reader(engine.book("dense"));
    for (auto _ : state) {
        state.PauseTiming();
        reader.nextPage();
        reader.heard.selection.reset();
        state.ResumeTiming();
        reader.drag({300, 300}, {500, 300});
        TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
    }
    state.SetLabel("target: 100 ms");
}

BENCHMARK(firstSelectionOnADensePage)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(15);
BENCHMARK(firstPageOfAThousandPagePdf)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

} // namespace
