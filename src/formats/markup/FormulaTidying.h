#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// Mends one element of MathML, after those inside it: so that it can be set as its author meant, and has the same
/// letters for whoever sets, copies, finds or says it.
void tidyFormula(xml::Node element);

} // namespace formats
