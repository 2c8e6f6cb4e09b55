#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// A MathML formula in one line, such as "(a + b)/2", for copying, cards and search. Two that mean different
/// things never read the same, so brackets stand wherever a fraction, a root or a power would take in more or
/// less than it does.
QString writtenMath(xml::Node math);

} // namespace formats
