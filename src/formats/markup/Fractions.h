#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// What declarations may contribute to a fraction: a box within the line, which may set its rows in the
/// middle and make rows of whatever it holds, or the line between them.
enum FractionPart { Box = 1, CentredBox = 2, ColumnBox = 4, LineBelow = 8, LineAbove = 16 };
/// Of `FractionPart`.
int fractionPartsIn(const QString& declarations);

/// Has fractions that only styles stack read as "(a + b)/c", by the attributes "data-opening" and
/// "data-closing" of their rows, and "data-runs-on" of the lower one. `found` has the parts that style sheets
/// name; the markup tells of the others, and of "2¹/₂". Call it once it is known what has lines of its own.
void joinFractions(xml::Node root, const std::vector<std::pair<xml::Node, int>>& found);

} // namespace formats
