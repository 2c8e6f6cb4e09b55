#pragma once

#include "platform/Scheduler.h"

class QWidget;

/// Focuses `target` after `wait`, unless it is hidden by then or the user has meanwhile pressed a
/// key or a mouse button.
void focusAfter(std::chrono::milliseconds wait, QWidget* target);

/// The same for a place that the user has just opened: a Tab that comes sooner goes on from there.
void focusOpenedAfter(std::chrono::milliseconds wait, QWidget* target);

/// The same rule for a move whose target is only known when the time comes.
void moveFocusAfter(std::chrono::milliseconds wait, const QObject* owner, std::function<void()> move);

/// What Tab reaches first in `container`, which may be the container itself; null if nothing.
QWidget* firstFocusableIn(QWidget* container);
