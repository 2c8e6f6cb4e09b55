#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// A MathML formula as a teacher would say it: the author's own words if there are any, or else ours.
QString spokenMath(xml::Node math);

constexpr QStringView signsWithLimits = u"∑∏∐∫∬∭∮⋃⋂";

/// One of these, several integrals, or "lim", with what stands below and above it: "the sum from 1 to n of".
/// `upper` may be empty. Null for another sign, or without `lower`.
QString spokenWithLimits(const QString& sign, const QString& lower, const QString& upper);

} // namespace formats
