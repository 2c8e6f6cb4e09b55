#pragma once

#include <QRect>

class LXPopupMenuLocation;

/// The top left corner, on the screen, of a menu that hangs under what is in sight of its target. If there is
/// no room, it stands on the target or beside it, or else where it covers the least of it.
QPoint menuOrigin(const LXPopupMenuLocation& location, QSize menuSize);
