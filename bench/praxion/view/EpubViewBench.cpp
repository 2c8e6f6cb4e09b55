/*
 * Measures the EPUB view as a reader sees it: the first page, jumps, page turns, highlights, text
 * for a screen reader, and memory over long use. The fixture downloads and indexes the textbook
 * before each benchmark. Most figures are taken by grabbing a strip of the window, acting, and
 * polling until the strip looks different. Where an iteration includes waiting or cleaning up that
 * should not count, the time is set by hand.
 */
#include "platform/ScreenReader.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestEpubReader.h"
#include "support/FigureReporter.h"
#include "support/ProcessFigures.h"
#include "support/TestEnvironment.h"

#include <QAccessible>
#include <QApplication>
#include <QElapsedTimer>
#include <QTest>
#include <QWebEnginePage>
#include <benchmark/benchmark.h>

// Each figure runs until the result is on screen.

namespace {

constexpr int chapters = 60;

/// The large textbook, whose every chapter opens with a magenta block.
struct LargeTextbook : benchmark::Fixture
{
    // Without the test books it leaves `book` null. Benchmarks that use the book outside their
    // loop test for that first.
    void SetUp(benchmark::State& state) override
    {
        if (skipWithoutTestBooks(state))
            return;
        engine = std::make_unique<TestEngine>();
        book = TestEngine::download(engine->addTitleFile("large", testBookPath("large-textbook.epub")));
        await(book->search("photosynthesis", LXSearchOptionEnum::Content)); // so that indexing is over
    }

    void TearDown(benchmark::State&) override
    {
        // The book is let go before the engine it came from.
        book.reset();
        engine.reset();
    }

    // The index wraps around at 60, so callers can keep adding: 23, 46, then 69, which is chapter
    // 9. As 23 and 60 have no common factor, 60 such jumps reach every chapter before one comes
    // again.
    LXBookLocation chapter(int index) const { return {book->id(), formats::Cfi(index % chapters)}; }

    std::unique_ptr<TestEngine> engine;
    BookPtr book;
};

/// A strip near the top, which is cheap to look at and changes with every page.
QImage strip(TestReader& reader)
{
    return reader.grab({0, 40, reader.width() / 2, 200}).toImage();
}

// `before` has to be grabbed before the action, or a quick change would already be in it and the
// wait would fail.
void awaitChange(TestReader& reader, const QImage& before)
{
    TestReader::require([&] { return strip(reader) != before; }, "a new frame");
}

// Looks for the magenta block that opens a chapter, so an empty or half-loaded window does not
// count as a page.
void awaitFirstPaint(TestReader& reader)
{
    TestReader::require(
        [&] {
            // The default scaling picks pixels without blending them, so magenta stays exact. It
            // leaves 2,500 pixels to look through on each poll.
            const QImage image = strip(reader).scaled(100, 25);
            // Relies on 32 bits per pixel; rows of 100 such pixels have no padding, so the image
            // can be read as one array.
            const auto* pixels = reinterpret_cast<const QRgb*>(image.constBits());
            return std::any_of(pixels, pixels + 100 * 25,
                               [](QRgb pixel) { return pixel == QColor(Qt::magenta).rgb(); });
        },
        "the first page");
}

double residentMegabytes(const TestEpubReader& reader)
{
    // Adds this process and the one that renders the page, since the web engine keeps a page's
    // memory outside the application. The values are in kilobytes.
    const qint64 kilobytes = processFigure("status", "RssAnon:")
                             + processFigure(reader.page()->renderProcessPid(), "status", "RssAnon:");
    return double(kilobytes) / 1024;
}

} // namespace

BENCHMARK_DEFINE_F(LargeTextbook, FirstPage)(benchmark::State& state)
{
    state.SetLabel("target: 300 ms");
    for (auto _ : state) {
        // Warming up and the half second after it come before the clock starts, so each opening
        // begins with a warm engine. The reader's destruction at the end of the iteration is left
        // out too.
        ViewerBookViewController::warmUp();
        QTest::qWait(500);
        QElapsedTimer clock;
        clock.start();
        TestEpubReader reader(book);
        awaitFirstPaint(reader);
        state.SetIterationTime(clock.elapsed() / 1000.0);
    }
}
BENCHMARK_REGISTER_F(LargeTextbook, FirstPage)->UseManualTime()->Iterations(8)->Unit(benchmark::kMillisecond);

BENCHMARK_DEFINE_F(LargeTextbook, FarJump)(benchmark::State& state)
{
    state.SetLabel("target: 150 ms");
    if (!book)
        return;
    TestEpubReader reader(book);
    // The first chapter must be painted before the loop, or its late arrival would pass for the
    // first jump.
    awaitFirstPaint(reader);
    int index = 0;
    for (auto _ : state) {
        const QImage before = strip(reader);
        reader.go(chapter(index += 23));
        awaitChange(reader, before);
    }
}
BENCHMARK_REGISTER_F(LargeTextbook, FarJump)->UseRealTime()->Iterations(20)->Unit(benchmark::kMillisecond);

/// From the report of the chapter's page until a screen reader can read its first line.
BENCHMARK_DEFINE_F(LargeTextbook, TextForAScreenReader)(benchmark::State& state)
{
    state.SetLabel("target: 100 ms");
    if (!book)
        return;
    const auto firstLine = [] {
        // Asks the focused widget, as a screen reader would. The reader must have the focus and
        // offer text, since neither pointer is tested.
        QAccessibleInterface* focused = QAccessible::queryAccessibleInterface(QApplication::focusWidget());
        int start = 0, end = 0;
        return focused->textInterface()->textAtOffset(0, QAccessible::LineBoundary, &start, &end);
    };
    // Set before the reader is made, so that it opens with a screen reader present. The setting is
    // shared by the whole process and is put back at the end, or later benchmarks would run with
    // it.
    ScreenReader::shared().isRunning.set(true);
    TestEpubReader reader(book);
    TestReader::require([&] { return !firstLine().isEmpty(); }, "the first chapter's text");
    int index = 0;
    for (auto _ : state) {
        const QString before = firstLine();
        reader.go(chapter(index += 23));
        // Started only when go() has returned, so the jump itself is not counted.
        QElapsedTimer clock;
        clock.start();
        TestReader::require([&] { return firstLine() != before; }, "the chapter's text");
        state.SetIterationTime(double(clock.nsecsElapsed()) / 1e9);
    }
    ScreenReader::shared().isRunning.set(false);
}
BENCHMARK_REGISTER_F(LargeTextbook, TextForAScreenReader)
    ->UseManualTime()
    ->Iterations(20)
    ->Unit(benchmark::kMillisecond);

BENCHMARK_DEFINE_F(LargeTextbook, PageTurn)(benchmark::State& state)
{
    state.SetLabel("target: 30 ms");
    if (!book)
        return;
    // The callback sets two columns and pages while the reader is being built, so the first paint
    // already has that layout.
    TestEpubReader reader(book, [](auto& view) {
        view.contentControls()->setPaginationColumnsMode(LXPaginationColumnsModeEnum::Two);
        view.contentControls()->setPaginatedView(true);
    });
    awaitFirstPaint(reader);
    for (auto _ : state) {
        const QImage before = strip(reader);
        reader.nextPage();
        awaitChange(reader, before);
    }
}
BENCHMARK_REGISTER_F(LargeTextbook, PageTurn)->UseRealTime()->Iterations(40)->Unit(benchmark::kMillisecond);

BENCHMARK_DEFINE_F(LargeTextbook, Draw500Highlights)(benchmark::State& state)
{
    state.SetLabel("target: 100 ms");
    if (!book)
        return;
    TestEpubReader reader(book);
    // Collects the CFI steps of the long paragraphs of the first chapter. The body's child i has
    // step 2 * i + 2, so the third child has step 6. Paragraphs of 300 characters or fewer are
    // left out because the highlights below start at 100 and move on from there.
    const QVariantList paragraphs =
        reader
            .evaluate("return [...doc.body.children].flatMap((e, i) => e.localName === 'p' && "
                      "e.textContent.length > 300 ? [2 * i + 2] : [])")
            .toList();
    const auto range = [&](int step, int from, int to) {
        return LXBookTextRange{{book->id(), formats::Cfi(0, {4, step, 1}, from)},
                               {book->id(), formats::Cfi(0, {4, step, 1}, to)}};
    };
    // Stores 499; the one added in the loop is the 500th.
    for (int n = 1; n < 500; ++n) {
        // Goes round the paragraphs and moves 25 characters on after each round, so highlights of
        // 20 do not touch. With 100 paragraphs, n = 250 falls in paragraph 50 at 150 to 170. From
        // 63 paragraphs on, the last one ends by 295.
        const int offset = 100 + 25 * int(n / paragraphs.size());
        book->createHighlight(range(paragraphs[n % paragraphs.size()].toInt(), offset, offset + 20), "words");
    }
    reader.go(range(paragraphs[1].toInt(), 0, 0).startLocation);

    // One more makes the view draw them all anew.
    for (auto _ : state) {
        // Lets the drawing from the removal, or from the jump above, settle. Otherwise that change
        // could be taken for the new highlight.
        QTest::qWait(300);
        const QImage before = strip(reader);
        QElapsedTimer clock;
        clock.start();
        // Characters 0 to 20 lie clear of the others, which start at 100, and the jump above
        // brought this paragraph into view.
        const auto token = book->createHighlight(range(paragraphs[1].toInt(), 0, 20), "words");
        awaitChange(reader, before);
        state.SetIterationTime(clock.elapsed() / 1000.0);
        // Removed after the time is set, so each iteration starts again from 499.
        book->highlights().remove(*token);
    }
}
BENCHMARK_REGISTER_F(LargeTextbook, Draw500Highlights)
    ->UseManualTime()
    ->Iterations(8)
    ->Unit(benchmark::kMillisecond);

BENCHMARK_DEFINE_F(LargeTextbook, MemoryOver200Jumps)(benchmark::State& state)
{
    state.SetLabel("target: flat");
    if (!book)
        return;
    // One reader is kept for all the jumps, so memory that a chapter leaves behind adds up.
    // Readings after 50, 100, 150 and 200 jumps show whether it levels off.
    TestEpubReader reader(book);
    for (auto _ : state) {
        for (int jump = 1; jump <= 200; ++jump) {
            reader.go(chapter(23 * jump));
            if (jump % 50 == 0)
                state.counters[QString::asprintf("MB@%03d", jump).toStdString()] = residentMegabytes(reader);
        }
    }
}
BENCHMARK_REGISTER_F(LargeTextbook, MemoryOver200Jumps)->Iterations(1)->Unit(benchmark::kSecond);

BENCHMARK_DEFINE_F(LargeTextbook, MemoryOver20Openings)(benchmark::State& state)
{
    state.SetLabel("target: flat");
    for (auto _ : state) {
        for (int opening = 1; opening <= 20; ++opening) {
            // Destroyed at the end of each pass, so growth between the readings at 5, 10, 15 and
            // 20 is what closed readers left behind. Each reading is taken with one reader open.
            const TestEpubReader reader(book);
            if (opening % 5 == 0)
                state.counters[QString::asprintf("MB@%02d", opening).toStdString()] =
                    residentMegabytes(reader);
        }
    }
}
BENCHMARK_REGISTER_F(LargeTextbook, MemoryOver20Openings)->Iterations(1)->Unit(benchmark::kSecond);
