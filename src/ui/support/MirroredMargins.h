#pragma once

#include <QGuiApplication>
#include <QMargins>

/// Margins by the direction of reading. Qt mirrors the items of a layout, but not its margins.
inline QMargins mirroredMargins(int leading, int top, int trailing, int bottom)
{
    return QGuiApplication::isRightToLeft() ? QMargins(trailing, top, leading, bottom)
                                            : QMargins(leading, top, trailing, bottom);
}
