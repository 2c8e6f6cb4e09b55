#pragma once

#include <QList>
#include <QRect>

class QWidget;

/// Whether the controls of lists and pages count that have been scrolled, so that a message needn't run from
/// them.
enum class ScrolledControls { Included, Ignored };

/// Where the controls that show in `window` are on the screen. Those of its popups are left out, and so are
/// cards and other things too tall for a message to hide.
QList<QRect> framesOfControls(const QWidget* window, ScrolledControls scrolled);

/// `frame`, moved down by at most `reach` (up if that is negative) to the nearest place where it covers none
/// of `controls`, or else the least of them.
QRect clearPlace(const QRect& frame, int reach, const QList<QRect>& controls);
