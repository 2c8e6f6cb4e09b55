#pragma once

#include "formats/pdf/ReadingOrder.h"

#include <span>

namespace formats {

/// What is seen as a blank before each letter of a row where words have their letters set apart, in sizes of
/// the type. 0 where they haven't.
std::vector<double> blanksBetweenSpacedWords(std::span<const ReadLetter> row, const QString& text);

} // namespace formats
