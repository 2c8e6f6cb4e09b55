#pragma once

// Animations that leave the view exactly as it was. They show its live content, so the caller can
// change that halfway. A new one ends the one before; with reduced motion nothing moves.

#include <chrono>

class QWidget;

/// Narrows the view to nothing about its middle, then widens it again.
void animateFlip(QWidget* view, std::chrono::milliseconds duration);

/// Slides the view out to one side, then in from the other.
void animateSlideAcross(QWidget* view, bool toLeft, std::chrono::milliseconds duration);
