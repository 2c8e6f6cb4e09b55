#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// The MathML of a formula that a title has as a picture, read from the TeX by which converters describe it.
/// Empty for any other picture.
pugi::xml_document formulaShownBy(xml::Node image);

} // namespace formats
