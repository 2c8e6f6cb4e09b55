/*
 * Measures the time from the click on a colour in the highlight menu until the page shows its
 * tint, for an EPUB and for a PDF, and the time of one look-up in the dictionary. Each iteration
 * selects text with the keyboard, opens the menu, clicks, and then grabs one row of pixels until
 * the tint is there. The selection itself reports where that row lies. The highlight is removed at
 * the end, so that the next iteration starts on an untinted line.
 */
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/selection/ContextMenuCoordinator.h"
#include "features/reader/selection/HighlightCreations.h"
#include "platform/dictionary/Dictionary.h"
#include "praxion/support/TestEngine.h"
#include "ui/support/Driving.h"
#include "ui/support/KeyboardAccess.h"

#include <QAbstractButton>
#include <QElapsedTimer>
#include <QTest>
#include <benchmark/benchmark.h>

namespace {

/// Without pauses, which would be counted.
void spinUntil(const std::function<bool()>& condition)
{
    // Events are handled between the checks, since the page could not change otherwise. A
    // condition that holds at the start returns at once; one that fails for ten seconds throws.
    for (const QDeadlineTimer limit(10s); !condition(); QCoreApplication::processEvents()) {
        if (limit.hasExpired())
            throw std::runtime_error("Waited in vain");
    }
}

/// Whether a row of pixels has the colour that a highlight gives to a white page.
bool showsTint(QWidget& view, const QRect& row, const QColor& color)
{
    // Four fifths of the colour over one fifth of white: a full value of 200 gives (800 + 255) / 5
    // = 211, and anything from 205 to 217 is accepted.
    const auto isThinned = [](int seen, int full) { return std::abs(seen - (4 * full + 255) / 5) <= 6; };
    const QImage pixels = view.grab(row).toImage();
    for (int x = 0; x < pixels.width(); ++x) {
        const QColor seen = pixels.pixelColor(x, 0);
        // All three channels must agree in the same pixel. One such pixel is enough, since letters
        // cover part of the row.
        if (isThinned(seen.red(), color.red()) && isThinned(seen.green(), color.green())
            && isThinned(seen.blue(), color.blue()))
            return true;
    }
    return false;
}

void highlightFromTheMenu(benchmark::State& state, bool isPdf)
{
    state.SetLabel("target: 50 ms");
    TestEngine engine;
    const BookPtr book =
        isPdf ? engine.addDownloadedPdf("notes") : engine.addDownloadedTitle("tides", tallPagedTitle());
    HostedTitle title(book);
    title.add<ContextMenuCoordinator>();
    title.add<HighlightCreations>();
    title.showFirstPage();
    title.view.setFocus();
    KeyboardAccess::shared().enabled.set(true); // as after Tab
    pressKey(Qt::Key_F7);

    QRect row;
    title.model.bookReaderDelegate.selectionChangedSubject.subscribe(
        &title, [&](const BookReaderDelegate::Selection& selection) {
            // The middle line of the selection, one pixel high, which keeps each grab small. A
            // selection without a place for the menu leaves the last row as it was.
            if (const auto& place = selection.menuLocation)
                row = {place->targetRect().left(), place->targetRect().center().y(),
                       place->targetRect().width(), 1};
        });

    for (auto _ : state) {
        showAndActivate(title);
        // Goes to the start of the line, selects to its end and asks for the menu.
        for (const auto key :
             {QKeyCombination(Qt::Key_Home), Qt::SHIFT | Qt::Key_End, QKeyCombination(Qt::Key_Menu)}) {
            // Gives the page time to act on the key before. Manual time leaves this pause out.
            QTest::qWait(200);
            pressKey(key.key(), key.keyboardModifiers());
        }
        // The menu has to be up before the active popup is asked for its focused button.
        spinUntil([] { return isShowing("Highlight Menu"); });
        auto* color = qobject_cast<QAbstractButton*>(QApplication::activePopupWidget()->focusWidget());

        QElapsedTimer clock;
        clock.start();
        color->click();
        const LXHighlightCollection highlights = book->highlights();
        // Each pass removes its own highlight, so the first token is the one just made.
        const LXHighlightToken token = highlights.tokens().value(0);
        spinUntil([&] { return showsTint(title.view, row, QColor(highlights.getHexColor(token))); });
        // Read before the highlight is removed, and in nanoseconds: 42,000,000 become 0.042 s.
        state.SetIterationTime(double(clock.nsecsElapsed()) / 1e9);
        highlights.remove(token);
    }
}

void defineAWord(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    // A new Dictionary for every pass, so constructing it counts too. DoNotOptimize() keeps the
    // unused result from being optimised away.
    for (auto _ : state)
        benchmark::DoNotOptimize(Dictionary().lookUp("breaking"));
}

} // namespace

// The last argument chooses the kind of book: false makes an EPUB, true a PDF.
BENCHMARK_CAPTURE(highlightFromTheMenu, epub, false)
    ->UseManualTime()
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(highlightFromTheMenu, pdf, true)
    ->UseManualTime()
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(defineAWord)->Iterations(100)->Unit(benchmark::kMillisecond);
