#pragma once

#include "formats/pdf/PageLines.h"

#include <limits>

namespace formats {

/// Where the lines of the page's text begin and end, at the outermost but for what reaches into the margin.
struct TextArea
{
    double left = -std::numeric_limits<double>::infinity();
    double right = std::numeric_limits<double>::infinity();
    double columnWidth = 0; ///< 0 if the page has too little text to tell
};

/// Notes are narrower than the text's columns, in parts of whose width this is.
inline constexpr double widestNote = 0.5;

TextArea textAreaOf(const PageLetters& page, const std::vector<PageLine>& lines, const PdfHabits& habits);

} // namespace formats
