#pragma once

#include <QFont>

/// The interface's fonts by weight and size in pixels, as in `Fonts::semibold(15)`.
namespace Fonts {

QFont system(int size);
QFont light(int size);
QFont medium(int size);
QFont semibold(int size);
QFont bold(int size);

/// Where Helvetica is not installed, these give the nearest sans-serif.
QFont helveticaItalic(int size);
QFont helveticaBoldItalic(int size);

} // namespace Fonts
