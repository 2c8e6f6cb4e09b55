/*
 * Runs an animation by elapsed time, not by counting frames, so late frames skip ahead.
 */
#include "ui/support/Animate.h"

#include "platform/Appearance.h"

Job<> animate(const QObject*, std::chrono::milliseconds duration, QEasingCurve timingFunction,
              std::function<void(double progress)> changes)
{
    const auto start = Scheduler::current().now();
    auto elapsed = 0ms;
    while (elapsed < duration && !Appearance::shared().reducedMotion.value()) {
        // A zero duration never gets here, so nothing is divided by 0.
        changes(timingFunction.valueForProgress(double(elapsed.count()) / double(duration.count())));
        // The last wait is shortened: after 96 of 100 ms it is 4 ms.
        co_await delay(std::min(animationFrameInterval, duration - elapsed));
        elapsed = Scheduler::current().now() - start;
    }
    changes(1);
}
