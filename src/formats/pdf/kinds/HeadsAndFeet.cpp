#include "formats/pdf/kinds/HeadsAndFeet.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/paragraphs/Paragraphs.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// A slide's head may have a line for each section, and not the same on all slides. They stand above the
/// title, which is in larger type than the head's first row.
void markRestOfHead(const PageLetters& page, std::vector<PageLine>& lines, double headSize)
{
    const double lowestTitle = 0.2 * page.slideWidth;
    std::vector<PageLine> marked = lines;
    PageRow row = outermostRow(page, marked, true);
    while (!row.lines.empty() && !isLarger(row.size, headSize) && row.height < lowestTitle) {
        for (const size_t line : row.lines)
            marked[line].kind = Kind::Running;
        row = outermostRow(page, marked, true);
    }
    if (!row.lines.empty() && row.height < lowestTitle)
        lines = std::move(marked);
}

/// Whether a row is the first or last line of a program, which may come again at the same height.
bool isInProgram(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines,
                 const std::vector<double>& widths)
{
    const auto isTypewritten = [&](const PageLine& line) {
        return line.kind == Kind::Text && typewrittenShare(page, line, widths) > 0.5;
    };
    const auto isBeside = [](const PageLine& line, const PageLine& next) {
        const double pitch = std::abs(next.foot - line.foot);
        return pitch > line.size / 2 && pitch < 1.3 * line.size;
    };
    return std::ranges::any_of(row.lines, [&](size_t index) {
        return isTypewritten(lines[index]) && std::ranges::any_of(lines, [&](const PageLine& next) {
                   return isBeside(lines[index], next) && isTypewritten(next);
               });
    });
}

/// Whether a row of the page's foot is a footnote, or ends one, which several pages may have.
bool isOfFootnote(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines,
                  double bodySize)
{
    static const QRegularExpression mark(R"(^\s*[*†‡§¶∗])");
    return std::ranges::any_of(row.lines, [&](size_t index) {
        const PageLine& line = lines[index];
        const auto isAbove = [&](const PageLine& other) {
            return other.kind == Kind::Text && other.turns == line.turns && isRightBelow(line, other);
        };
        return !noteNumber(page, line).isEmpty() || mark.match(textOf(page, line)).hasMatch()
               || (isLarger(bodySize, line.size) && std::ranges::any_of(lines, isAbove));
    });
}

/// Whether a line of the text stands beside the page's number, or beside its foot in smaller type.
bool isOfText(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines, size_t index,
              bool isFirst)
{
    const PageLine& line = lines[index];
    const auto isBeside = [&](size_t other) {
        return other != index
               && (isDigits(textOf(page, lines[other]).trimmed())
                   || (!isFirst && isLarger(line.size, lines[other].size)));
    };
    const auto isNext = [&](const PageLine& next) {
        const double widestStep = isFirst ? 1.7 : 2.5; // the latter from item to item
        const double step = isFirst ? next.foot - line.foot : line.foot - next.foot;
        return shareColumn(next.box, line.box) && step > line.size / 2 && step < widestStep * line.size;
    };
    return std::ranges::any_of(row.lines, isBeside) && std::ranges::any_of(lines, isNext);
}

/// Whether a row at the page's top is a line of text that goes on in the next one. All pages may begin alike.
bool goesOnInText(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines)
{
    const PageRow next = outermostRow(page, lines, true);
    if (row.lines.size() != 1 || next.lines.empty())
        return false;
    const PageLine &line = lines[row.lines.front()], &below = lines[next.lines.front()];
    return isRightBelow(below, line) && line.box.right() > below.box.right() - line.size
           && !endsSentence(textOf(page, line).trimmed()) && goesOnLower(textOf(page, below).trimmed());
}

/// Whether all that stands in a row has something of the `next` one close to it, in the same column.
bool isInTableWith(const PageRow& next, const PageRow& row, const std::vector<PageLine>& lines)
{
    constexpr size_t fewestCells = 3; // a head of two parts may stand over two columns of text
    return std::min(row.lines.size(), next.lines.size()) >= fewestCells && row.gap < row.size
           && std::ranges::all_of(row.lines, [&](size_t cell) {
                  return std::ranges::any_of(next.lines, [&](size_t other) {
                      return shareColumn(lines[cell].box, lines[other].box);
                  });
              });
}

} // namespace

void markRunning(const PageLetters& page, std::vector<PageLine>& lines, int index, const PdfHabits& habits)
{
    constexpr int mostRows = 3;
    const std::vector<double> widths = typewriterWidths(page, habits);
    bool isNumbered = false;
    double headSize = 0;
    // If it stands alone, a line of text may begin or end with the same number.
    const bool isNumberAlone = std::ranges::any_of(std::array{true, false}, [&](bool isFirst) {
        const PageRow row = outermostRow(page, lines, isFirst);
        return row.words.isEmpty() && habits.isNumbered(row, index);
    });
    for (const bool isFirst : {true, false}) {
        std::vector<PageRow> unnumbered;
        for (int i = 0; i < mostRows; ++i) {
            const PageRow row = outermostRow(page, lines, isFirst);
            const bool hasNumber =
                !isNumbered && (!isNumberAlone || row.words.isEmpty()) && habits.isNumbered(row, index);
            if ((!hasNumber && !habits.isRepeated(row)) || isInProgram(page, row, lines, widths))
                break;
            isNumbered |= hasNumber;
            for (const size_t line : row.lines) {
                if (!isOfText(page, row, lines, line, isFirst))
                    lines[line].kind = Kind::Running;
            }
            if (!hasNumber)
                unnumbered.push_back(row);
            headSize = isFirst && i == 0 ? row.size : headSize;
        }
        // Tables may have names in common, of their columns and of a row, though not all that the row has.
        bool isInTable = false;
        for (const PageRow& row : unnumbered | std::views::reverse) {
            isInTable = (isInTable || !habits.isWhollyRepeated(row))
                        && isInTableWith(outermostRow(page, lines, isFirst), row, lines);
            const bool isText =
                isFirst ? goesOnInText(page, row, lines) : isOfFootnote(page, row, lines, habits.bodySize);
            if (!isInTable && !isText)
                break;
            for (const size_t line : row.lines)
                lines[line].kind = Kind::Text;
        }
    }
    if (headSize > 0 && page.slideWidth > 0)
        markRestOfHead(page, lines, headSize);
}

} // namespace formats
