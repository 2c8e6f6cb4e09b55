#include "formats/pdf/formulas/FormulaLines.h"

#include "formats/pdf/Wording.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace formats {
namespace {

/// Whether the lines from `first` to `last` are parts of one formula, or at least of one row.
bool isFormula(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t last)
{
    constexpr double mostLines = 4; // above or below its middle
    const QRectF &box = lines[first].box, &end = lines[last].box;
    const std::span parts = std::span(lines).subspan(first, last - first + 1);
    const auto mayBePart = [&](const PageLine& part) {
        const double off = std::abs(part.box.center().y() - box.center().y());
        return part.isPlain() && part.turns == lines[first].turns && !beginsCaption(textOf(page, part))
               && off < mostLines * std::min(box.height(), end.height());
    };
    const bool areColumns = page.slideWidth > 0 && isInColumnBeside(lines[last], lines[first]);
    return areLevel(box, end) && !areColumns && std::ranges::all_of(parts, mayBePart);
}

} // namespace

/// A part of a formula is level with another, and those read between the two stand around them.
void markFormulas(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr size_t mostParts = 30;
    int count = 0;
    for (size_t first = 0; first < lines.size(); ++first) {
        size_t last = std::min(first + mostParts, lines.size() - 1);
        while (last > first && !isFormula(page, lines, first, last))
            --last;
        if (last == first)
            continue;
        ++count;
        for (; first < last; ++first)
            lines[first].formula = count;
        lines[last].formula = count;
    }
}

} // namespace formats
