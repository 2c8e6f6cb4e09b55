#pragma once

#include <QRect>

class LXPopupMenuLocation;

/// The top left corner, on the screen, of a menu that hangs under what is in sight of its target, or stands
/// on it if there is no room. `edge` is the side on which the two are in line.
QPoint menuOrigin(const LXPopupMenuLocation& location, QSize menuSize, Qt::Alignment edge);
