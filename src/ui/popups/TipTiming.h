#pragma once

#include "platform/Job.h"

class QWidget;

/// Ends once a tip that nobody asked for would be in nobody's way: `view` is showing in the active window,
/// no other popup, menu or sheet is open there, and the student is neither typing nor dragging. So tips
/// that wait for it, and then show at once, come one at a time.
Job<> untilTipIsWelcome(const QWidget* view);
