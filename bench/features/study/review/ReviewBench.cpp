/*
 * Measures one frame of the animation that flips a flashcard on the study table. Time comes from a
 * manual scheduler: each iteration moves it on by one frame interval and drains the events, so a
 * frame is drawn as fast as the machine can.
 */
#include "features/study/review/CardBox.h"
#include "features/study/review/CardFace.h"
#include "features/study/review/StudyTable.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/support/Animate.h"
#include "ui/support/Driving.h"
#include "ui/support/ViewAnimations.h"

#include <benchmark/benchmark.h>

namespace {

// Both the length of the animation and the number of iterations, so the loop goes through the flip
// exactly once and times no idle frames.
constexpr int framesInAFlip = 31;

void flipACardOneFrame(benchmark::State& state)
{
    state.SetLabel("target: 16 ms");
    ManualScheduler time;
    StudyTable table({}, "Cell biology");
    table.setScene(StudyTable::Scene::Card);
    table.face->setCard(
        {.uuid = "card", .front = LXFlashcardContentRecord::text(QString("Mitochondrion ").repeated(20))});
    table.face->showSide(true);
    table.resize(1280, 800);
    showAndActivate(table);

    // Started after the window is shown and outside the loop, so starting it is not part of a
    // frame.
    animateFlip(table.cardBox, framesInAFlip * animationFrameInterval);
    for (auto _ : state) {
        time.advance(animationFrameInterval);
        drainEvents();
    }
}
BENCHMARK(flipACardOneFrame)->Unit(benchmark::kMillisecond)->Iterations(framesInAFlip);

} // namespace
