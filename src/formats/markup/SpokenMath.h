#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// A MathML formula as a teacher would say it: the author's own words if there are any, or else ours.
QString spokenMath(xml::Node math);

} // namespace formats
