#pragma once

#include <QString>

#include <vector>

namespace formats {

/// The MathML of formulas in TeX, in their order; none of one that has an error or an unknown command. One
/// that is to have a line of its own stands in "$$" or "\[".
///
/// They are read in a confined process, for which this waits, and the latest are remembered. Throws
/// DecoderUnavailable. The markup is no more to be trusted than a title's own.
std::vector<QString> readFormulas(const std::vector<QString>& formulas);

} // namespace formats
