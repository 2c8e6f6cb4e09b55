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

BENCHMARK(firstPageOfAThousandPagePdf)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

} // namespace
