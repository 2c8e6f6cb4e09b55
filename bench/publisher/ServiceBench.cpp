/*
 * Measures how long a service takes to start, to list a catalogue of 2000 titles and to list it
 * again after a restart, and how far memory grows while one 500 MB title is downloaded. Both
 * listing benchmarks share one catalogue, built at first use and kept until the process ends. Two
 * labels carry a target in ms, which the reporter holds against the time; the other two carry
 * words, so the reporter prints their counter instead.
 */
#include "praxion/support/TestEngine.h"
#include "publisher/support/HttpClient.h"
#include "publisher/support/TestPublisher.h"
#include "support/ProcessFigures.h"

#include <QJsonArray>

#include <QDirIterator>
#include <benchmark/benchmark.h>

namespace {

constexpr int catalogSize = 2000;

struct LargeCatalog
{
    LargeCatalog()
    {
        for (int i = 0; i < catalogSize; ++i) {
            const QString name = QString("%1.epub").arg(i);
            service.addToCatalog(publisher::sampleCatalogFolder() + "/tides.epub", name);
            // The digits go behind the end of the copied archive: 0.epub gains "0" and 1999.epub
            // gains "1999". The file closes at the end of each round, so the digits are on disk
            // before the catalogue is listed.
            QFile file(service.catalogFolder() + '/' + name);
            file.open(QIODevice::Append);
            file.write(QByteArray::number(i)); // a checksum of its own
        }
        // Listing once here keeps the first pass over the new titles out of the timed loops, and
        // gives listLargeCatalog a count to check.
        listed = client.get("/api/library")["titles"].toArray().size();
    }

    static LargeCatalog& shared()
    {
        static LargeCatalog catalog;
        return catalog;
    }

    // Declared before the client, whose initialiser needs the url and an account from a service
    // that already exists.
    TestPublisher service{TestPublisher::Samples::None};
    HttpClient client{service.url(), service.createAccount()};
    qsizetype listed = 0;
};

void startEmbedded(benchmark::State& state)
{
    TestPublisher service;
    for (auto _ : state) {
        // Only the start is timed; the stop before it falls in the pause.
        state.PauseTiming();
        service.stop();
        state.ResumeTiming();
        service.start();
    }
    state.SetLabel("target: 5 ms");
}

void listLargeCatalog(benchmark::State& state)
{
    LargeCatalog& catalog = LargeCatalog::shared();
    // Once the state is marked with an error, the loop below runs no rounds.
    if (catalog.listed != catalogSize)
        state.SkipWithError("titles are missing");
    for (auto _ : state)
        catalog.client.get("/api/library");
    state.SetLabel("target: 100 ms");
}

void listLargeCatalogAfterRestart(benchmark::State& state)
{
    LargeCatalog& catalog = LargeCatalog::shared();
    // rchar counts bytes handed over by read calls, even when they come from the page cache, so
    // rereading the titles would show here.
    const qint64 readBefore = processFigure("io", "rchar:");
    for (auto _ : state) {
        catalog.service.stop();
        catalog.service.start();
        catalog.client.get("/api/library");
    }
    state.counters["MB read"] = (processFigure("io", "rchar:") - readBefore) / 1e6 / state.iterations();
    state.SetLabel("target: the index is read, not the 120 MB of titles");
}

/// The engine does the downloading, so the growth is that of both sides together.
void downloadHugeFile(benchmark::State& state)
{
    constexpr qint64 size = 500'000'000;
    const QTemporaryDir folder;
    QFile file(folder.filePath("huge.pdf"));
    QFile::copy(publisher::sampleCatalogFolder() + "/field-notes.pdf", file.fileName());
    file.open(QIODevice::ReadWrite);
    const QByteArray contents = file.readAll();
    // The end of the sample, from startxref on, is written again at the very end of the 500 MB.
    // The offset in it still holds, because the original bytes stay where they were at the front.
    const QByteArray trailer = contents.mid(contents.lastIndexOf("startxref"));
    // Seeking past the end and then writing leaves a gap that reads as zeros, so the size is
    // reached without writing 500 MB.
    file.seek(size - trailer.size());
    file.write(trailer);
    file.close();
    TestEngine engine;
    engine.addTitleFile("huge", file.fileName());
    const BookPtr book = engine.waitUntilListed("huge");

    const qint64 before = processFigure("status", "VmRSS:");
    // Starting from the figure before the download keeps the growth from going below zero.
    qint64 peak = before;
    for (auto _ : state) {
        await(book->download(
            [&](const ProgressEvent&) { peak = std::max(peak, processFigure("status", "VmRSS:")); }));
        // Takes the first file found under the library folder; if there is none, the size is 0 and
        // the check fails as well.
        if (QFileInfo(
                QDirIterator(engine.session().libraryFolder(), QDir::Files, QDirIterator::Subdirectories)
                    .next())
                .size()
            != size)
            state.SkipWithError("the download is incomplete");
    }
    // VmRSS is given in kB, so dividing by 1024 gives MB.
    state.counters["MB growth"] = (peak - before) / 1024.0;
    state.SetLabel("target: flat memory");
}

BENCHMARK(startEmbedded)->Unit(benchmark::kMillisecond)->Iterations(20);
BENCHMARK(listLargeCatalog)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(10);
BENCHMARK(listLargeCatalogAfterRestart)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->Iterations(3);
BENCHMARK(downloadHugeFile)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->Iterations(1);

} // namespace
