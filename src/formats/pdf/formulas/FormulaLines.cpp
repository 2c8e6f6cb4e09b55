#include "formats/pdf/formulas/FormulaLines.h"

#include "formats/pdf/Wording.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace formats {
namespace {

/// Whether no other line stands right above or below it, as they do in a column of text.
bool isAlone(const std::vector<PageLine>& lines, size_t line)
{
    const QRectF& box = lines[line].box;
    const auto isNextTo = [&](const QRectF& next) {
        const double gap = std::max(box.top() - next.bottom(), next.top() - box.bottom());
        return shareColumn(box, next) && !areLevel(box, next)
               && gap < 0.8 * std::min(box.height(), next.height());
    };
    return !(line > 0 && isNextTo(lines[line - 1].box))
           && !(line + 1 < lines.size() && isNextTo(lines[line + 1].box));
}

/// Whether the first and the last of some lines are of two columns of a slide, with nothing between them.
bool areColumns(const PageLetters& page, std::span<const PageLine> lines)
{
    const PageLine &first = lines.front(), &last = lines.back();
    const double middle = (first.box.right() + last.box.left()) / 2;
    return page.slideWidth > 0 && isInColumnBeside(last, first)
           && std::ranges::none_of(lines, [=](const PageLine& line) {
                  return line.box.left() < middle && line.box.right() > middle;
              });
}

/// Whether the lines from `first` to `last` are parts of one formula, or at least of one row.
bool isFormula(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t last)
{
    constexpr double mostLines = 4; // above or below its middle
    const QRectF &box = lines[first].box, &end = lines[last].box;
    const std::span parts = std::span(lines).subspan(first, last - first + 1);
    const auto mayBePart = [&](const PageLine& part) {
        const double off = std::abs(part.box.center().y() - box.center().y());
        return part.isPlain() && part.turns == lines[first].turns && !beginsCaption(textOf(page, part))
               && off < (isSentence(textOf(page, part)) ? 0.3 * box.height()
                                                        : mostLines * std::min(box.height(), end.height()));
    };
    return areLevel(box, end) && !areColumns(page, parts) && (isAlone(lines, first) || isAlone(lines, last))
           && std::ranges::all_of(parts, mayBePart);
}

/// Whether the line at `next` stands as far below a formula's first part as others stand above that.
bool endsFormula(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t next)
{
    const auto middle = [&](size_t line) { return lines[line].box.center().y(); };
    double top = middle(first);
    for (size_t part = first; part < next; ++part)
        top = std::min(top, middle(part));
    const double fall = middle(next) - middle(first);
    return lines[next].isPlain() && lines[next].turns == lines[first].turns && fall > 0
           && fall < middle(first) - top + lines[next].size / 2 && !isSentence(textOf(page, lines[next]));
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
        while (last + 1 < lines.size() && endsFormula(page, lines, first, last + 1))
            ++last;
        ++count;
        for (; first < last; ++first)
            lines[first].formula = count;
        lines[last].formula = count;
    }
}

} // namespace formats
