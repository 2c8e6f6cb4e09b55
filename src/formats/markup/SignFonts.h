#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// The font for which declarations ask, if it shows signs in the places of letters; or else empty.
QString signFontIn(const QString& declarations);

/// Puts in the signs that the fonts of office programs would show: bullets such as "▪" for "§", and "μ" for
/// "m". Few computers have those fonts, and none of them helps a search or a screen reader. `found` has the
/// elements whose font is in a style sheet; the markup tells of the others.
void showSigns(xml::Node root, std::vector<std::pair<xml::Node, QString>> found);

} // namespace formats
