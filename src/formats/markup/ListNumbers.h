#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// Gives each item of a numbered list its number, in an attribute of its own: "value" would count for the
/// browser, too, which leaves out hidden items.
void countItems(xml::Node list);

/// An item's number in each way that lists are numbered: "3 c iii". Empty for any other element.
QString itemNumbers(xml::Node item);

/// What a page puts before an item: "3. " or "c. ". Empty for what has no number.
QString itemMarker(xml::Node item);

} // namespace formats
