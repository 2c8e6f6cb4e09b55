/*
 * Hands out fonts by weight and size, built on the system font. The Helvetica variants start from
 * a system font to keep its size and weight, and change only family and slant.
 */
#include "ui/controls/Fonts.h"

#include "core/Theme.h"

namespace {

QFont inHelveticaItalic(QFont font)
{
    font.setFamilies({"Helvetica"});
    // Guides Qt's substitute where Helvetica is not installed.
    font.setStyleHint(QFont::SansSerif);
    font.setItalic(true);
    return font;
}

} // namespace

QFont Fonts::system(int size) { return systemFont(size); }

QFont Fonts::light(int size) { return systemFont(size, QFont::Light); }

QFont Fonts::medium(int size) { return systemFont(size, QFont::Medium); }

QFont Fonts::semibold(int size) { return systemFont(size, QFont::DemiBold); }

QFont Fonts::bold(int size) { return boldSystemFont(size); }

QFont Fonts::helveticaItalic(int size) { return inHelveticaItalic(system(size)); }

QFont Fonts::helveticaBoldItalic(int size) { return inHelveticaItalic(bold(size)); }
