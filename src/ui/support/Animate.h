#pragma once

#include "platform/Job.h"

#include <QEasingCurve>

/// The time between two frames of an animation.
inline constexpr auto animationFrameInterval = 16ms;

/// Calls `changes` once a frame with a progress that runs from 0 to exactly 1, and then ends. With
/// reduced motion there is one call, with 1, at once. To stop halfway, cancel this very job: it outlives
/// one that only awaits it.
Job<> animate(const QObject* owner, std::chrono::milliseconds duration, QEasingCurve timingFunction,
              std::function<void(double progress)> changes);
