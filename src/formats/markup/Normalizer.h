#pragma once

#include <pugixml.hpp>

namespace formats {

/// Turns any tree into XHTML or SVG that a browser parses without complaint, and that does nothing by
/// itself. Afterwards elements have no prefixes, attributes only "xml", "xlink" and "epub", and no two
/// text nodes are neighbours.
void normalize(pugi::xml_document& document);

} // namespace formats
