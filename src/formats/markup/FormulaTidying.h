#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// Mends one element of MathML, after those inside it: so that it can be set as its author meant, and has the
/// same letters for whoever sets, copies, finds or says it.
void tidyFormula(xml::Node element);

/// Some converters draw a formula by themselves, and hide its MathML beside that for screen readers. Then
/// both would be kept and found. Leaves only the MathML, if `holder` has nothing else, before its content has
/// been normalized.
void keepFormulaItself(xml::Node holder);

} // namespace formats
