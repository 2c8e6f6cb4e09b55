#include "ui/support/Fonts.h"

namespace {

QFont sized(int size, QFont::Weight weight)
{
    QFont font;
    font.setPixelSize(size);
    font.setWeight(weight);
    return font;
}

QFont inHelveticaItalic(QFont font)
{
    // Of several families Qt takes the first that is there, and none stands in for a missing one.
    font.setFamilies({"Helvetica", "Nimbus Sans", "Noto Color Emoji"});
    font.setStyleHint(QFont::SansSerif);
    font.setItalic(true);
    return font;
}

} // namespace

QFont Fonts::system(int size)
{
    return sized(size, QFont::Normal);
}

QFont Fonts::light(int size)
{
    return sized(size, QFont::Light);
}

QFont Fonts::medium(int size)
{
    return sized(size, QFont::Medium);
}

QFont Fonts::semibold(int size)
{
    return sized(size, QFont::DemiBold);
}

QFont Fonts::bold(int size)
{
    return sized(size, QFont::Bold);
}

QFont Fonts::helveticaItalic(int size)
{
    return inHelveticaItalic(system(size));
}

QFont Fonts::helveticaBoldItalic(int size)
{
    return inHelveticaItalic(bold(size));
}
