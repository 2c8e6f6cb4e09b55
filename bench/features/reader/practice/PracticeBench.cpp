/*
 * Measures how long a title takes to show its first page, without question sets and with a
 * thousand, which tells whether the questions hold up the opening. The book and the question file
 * are laid out on the same grid of chapters and passages, so that each set points to a paragraph
 * of the book. One lambda does a whole opening and returns its seconds; the further wait for the
 * questions goes into a counter of its own.
 */
#include "core/support/MockAppConfiguration.h"
#include "features/common/support/FakeWindowManager.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/window/BookViewController.h"
#include "praxion/support/TestEngine.h"
#include "state/UserViewModel.h"
#include "ui/support/Driving.h"

#include <QElapsedTimer>
#include <QJsonDocument>
#include <benchmark/benchmark.h>

namespace {

// Together with the passages this gives 50 times 20, or 1,000 places. A larger count of sets would
// point past the last chapter.
constexpr int chapters = 50;
constexpr int passagesInChapter = 20;

EpubBuilder longTitle()
{
    // The same body serves all chapters, so the ids p0 to p19 repeat, and a place needs the
    // chapter's file name as well.
    QString body;
    for (int passage = 0; passage < passagesInChapter; ++passage)
        body += QString("<p id='p%1'>%2</p>")
                    .arg(passage)
                    .arg(QString("The water rises and falls. ").repeated(40));
    EpubBuilder epub("Tides");
    for (int chapter = 1; chapter <= chapters; ++chapter)
        epub.chapter(QString("Chapter %1").arg(chapter), body);
    return epub;
}

void writeQuestions(const QString& path, int count)
{
    const QJsonObject question{{"text", "Why?"},
                               {"choices", QJsonArray{"The Moon", "The wind"}},
                               {"answer", 1},
                               {"explanation", "It pulls."}};
    QJsonArray sets;
    for (int i = 0; i < count; ++i) {
        // Twenty sets fall to each chapter, and chapters count from 1. Set 45 is at c3.xhtml#p5,
        // since 45 / 20 + 1 is 3 and 45 % 20 is 5.
        sets.append(QJsonObject{
            {"id", QString::number(i)},
            {"title", "Tides"},
            {"at", QString("c%1.xhtml#p%2").arg(i / passagesInChapter + 1).arg(i % passagesInChapter)},
            {"questions", QJsonArray{question, question, question}}});
    }
    // Opening for writing empties an earlier file, and the end of the function closes it, so the
    // caller goes on with a complete one.
    QFile file(path);
    file.open(QIODevice::WriteOnly);
    file.write(QJsonDocument(QJsonObject{{"sets", sets}}).toJson());
}

/// From the request to the first page, with the web engine running, by the number of sets. The two
/// figures should be the same.
void openWithQuestions(benchmark::State& state)
{
    state.SetLabel("target: 400 ms");
    const int count = int(state.range(0));
    TestEngine engine;
    LibraryViewModel_V2 model;
    FakeLibrary library(&model);
    FakeWindowManager windows;
    const MockAppConfiguration configuration;
    const QString questions = engine.publisher().catalogFolder() + "/questions.json";
    // Written before the title that names it is added to the catalogue.
    writeQuestions(questions, count);
    engine.addDownloadedTitle("tides", longTitle(), {{"questions", "questions.json"}});
    const BookViewModelPtr book = library.awaitBook("tides");
    await(book->book->search("water", LXSearchOptionEnum::Content)); // so that indexing is over
    UserViewModel user;

    const auto open = [&] {
        writeQuestions(questions, count); // so that the service must read it anew
        // A new reader for each call, destroyed on return, so that no opening finds the title
        // already on screen.
        BookViewController reader;
        reader.resize(1280, 800);
        showAndActivate(reader);
        QElapsedTimer clock;
        // Started once the empty window is up, so that only populate() and what follows it count.
        clock.start();
        reader.populate({windows, user, library, configuration, reader}, book);
        // The view model is tested before it is used, as it may not exist yet at the first checks.
        const bool hasPage = waitUntil([&] {
            return reader.readerViewModel()
                   && reader.readerViewModel()->bookReaderDelegate.didNavigateSubject.value();
        });
        // Returns the time so far and starts again from zero. A page after 380 ms and questions
        // after 450 ms give 380 here and 70 in the counter.
        const qint64 opening = clock.restart();
        const auto& points = reader.readerHost()->marginQuestions.points;
        // Without sets none will come, so a count of zero passes at once.
        if (!hasPage || !waitUntil([&] { return count == 0 || !points.value().isEmpty(); }))
            state.SkipWithError("The title or its questions did not come");
        state.counters["then its questions in ms"] = double(clock.elapsed());
        return double(opening) / 1000;
    };
    // The result is dropped, because the first opening may also have to start the web engine.
    open();
    for (auto _ : state)
        state.SetIterationTime(open());
}
BENCHMARK(openWithQuestions)
    ->Arg(0)
    ->Arg(chapters* passagesInChapter)
    ->Iterations(5)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

} // namespace
