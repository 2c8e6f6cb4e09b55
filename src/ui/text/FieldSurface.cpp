/*
 * Works out the border to paint from a copy of the resting surface. Disabled wins over focused,
 * and a focused field keeps any border colour but the default.
 */
#include "ui/text/FieldSurface.h"

#include "core/Colors.h"

#include <QWidget>

Surface surfaceOf(const QWidget& field, Surface atRest)
{
    if (!field.isEnabled()) {
        atRest.borderColor = Colors::separator;
    } else if (field.hasFocus() && atRest.borderColor == Colors::controlBorder) { // others are a message
        atRest.borderColor = Colors::PaletteBrandPrimary;
        atRest.borderWidth = 2;
    }
    return atRest;
}
