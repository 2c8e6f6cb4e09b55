#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// The MathML of a formula that a title has as a picture, read from the TeX by which converters describe it.
/// Empty for any other picture.
pugi::xml_document formulaShownBy(xml::Node image);

/// Puts MathML in place of the TeX that converters leave for a script to set, which would be shown as it
/// stands. One with unknown commands is kept, and so is what goes beyond the `allowance` of characters.
void setFormulasIn(xml::Node element, qsizetype& allowance);

} // namespace formats
