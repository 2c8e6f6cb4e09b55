#pragma once

#include "formats/markup/TexFormulas.h"

namespace formats {

/// Turns any tree into XHTML or SVG that a browser parses without complaint, and that does nothing by
/// itself. Afterwards elements have no prefixes, attributes only "xml", "xlink" and "epub", and no two
/// text nodes are neighbours. Returns the formulas that are still to be read.
TexFormulas normalize(pugi::xml_document& document);

/// The same for a formula on its own, of which it returns the `math` element.
xml::Node normalizeFormula(pugi::xml_document& document);

} // namespace formats
