#include "formats/pdf/kinds/TextArea.h"

#include "formats/pdf/PdfHabits.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>

namespace formats {
namespace {

/// How far each row of the page's tables reaches.
std::vector<QRectF> tableRows(const std::vector<PageLine>& lines)
{
    std::map<int, QRectF> rows;
    for (const PageLine& line : lines) {
        if (line.isInTable())
            rows[line.cell.row] |= line.box;
    }
    const auto boxes = rows | std::views::values;
    return {boxes.begin(), boxes.end()};
}

/// Whether `line` begins right below `heading`, whose type is larger, also than that of the text. A chapter's
/// number has fewer letters.
bool isHeadingOver(const PageLine& line, const PageLine& heading, double bodySize)
{
    constexpr int leastLetters = 4;
    return heading.isPlain() && line.isPlain() && heading.letterCount >= leastLetters
           && std::abs(line.box.left() - heading.box.left()) < 1 && line.box.top() > heading.box.center().y()
           && isLarger(heading.size, bodySize) && isLarger(heading.size, line.size);
}

/// As much of a row as most of those above and below it take up, too. An address, a heading or a table may
/// reach out of their column.
QRectF withoutOverhang(const QRectF& row, const std::vector<QRectF>& rows)
{
    constexpr double mostOutside = 0.2;
    std::vector<double> lefts, rights;
    for (const QRectF& other : rows) {
        if (row.left() < other.right() && other.left() < row.right()) {
            lefts.push_back(other.left());
            rights.push_back(other.right());
        }
    }
    return {QPointF(std::max(row.left(), quantile(lefts, mostOutside)), row.top()),
            QPointF(std::min(row.right(), quantile(rights, 1 - mostOutside)), row.bottom())};
}

/// Whether there are notes on the left or right of the text, which are narrow and in smaller type, and little
/// else. On the left, it may be a program's short lines, or the numbers of its lines.
bool hasNotesBeside(const PageLetters& page, const std::vector<PageLine>& lines, const TextArea& area,
                    double bodySize)
{
    const auto beginsAsText = [&](const PageLine& line) {
        return std::ranges::any_of(lines, [&](const PageLine& other) {
            return std::abs(other.box.left() - line.box.left()) < 0.5 && other.box.right() > area.left
                   && isSameSize(other.size, line.size);
        });
    };
    std::array<int, 2> notes{}, others{}; // on the left and on the right
    for (const PageLine& line : lines) {
        const bool isOnLeft = line.box.right() < area.left;
        const bool isOnRight = line.box.left() > area.right;
        if (!line.isPlain() || !(isOnLeft || isOnRight))
            continue;
        const bool mayBeOfProgram = isOnLeft && (!hasLetter(page, line) || beginsAsText(line));
        const bool isNote = isLarger(bodySize, line.size) && !mayBeOfProgram
                            && line.box.width() < widestNote * area.columnWidth;
        ++(isNote ? notes : others)[isOnRight];
    }
    return notes[0] > 2 * others[0] || notes[1] > 2 * others[1];
}

} // namespace

TextArea textAreaOf(const PageLetters& page, const std::vector<PageLine>& lines, const PdfHabits& habits)
{
    constexpr int leastWords = 4;
    constexpr size_t leastLines = 3;
    const auto isProse = [&](const PageLine& line) {
        return line.isPlain() && line.wordCount >= leastWords && isSameSize(line.size, habits.bodySize);
    };
    std::vector<double> widths;
    for (const PageLine& line : lines) {
        if (isProse(line))
            widths.push_back(line.box.width());
    }
    if (widths.size() < leastLines)
        return {};
    TextArea area{std::numeric_limits<double>::infinity(), -std::numeric_limits<double>::infinity(),
                  quantile(widths, 0.75)};
    const auto takeIn = [&](const QRectF& box) {
        area.left = std::min(area.left, box.left());
        area.right = std::max(area.right, box.right());
    };
    std::vector<QRectF> rows = tableRows(lines);
    std::erase_if(rows, [&](const QRectF& row) { return row.width() <= area.columnWidth * widestNote; });
    for (const PageLine& line : lines) {
        if (isProse(line) && line.box.width() > area.columnWidth * 0.6)
            rows.push_back(line.box);
    }
    for (const QRectF& row : rows)
        takeIn(withoutOverhang(row, rows));
    if (!hasNotesBeside(page, lines, area, habits.bodySize))
        std::ranges::for_each(rows, takeIn);
    // A column of references may be in smaller type, and so may what a program printed. Where programs fill
    // most of a file, their type passes for that of the text, which is larger.
    const std::vector<double> typewriter = typewriterWidths(page, habits);
    std::vector<QRectF> onLeft, onRight;
    std::vector<double> endsInLargerType;
    for (const PageLine& line : lines) {
        const bool isOnLeft = line.box.right() < area.left;
        const bool isOnRight = line.box.left() > area.right;
        if (line.isPlain() && line.box.width() > area.columnWidth * widestNote && (isOnLeft || isOnRight)
            && (line.wordCount >= leastWords || typewrittenShare(page, line, typewriter) > 0.5))
            (isOnLeft ? onLeft : onRight).push_back(line.box);
        if (line.isPlain() && line.box.width() > area.columnWidth && line.wordCount >= leastWords
            && isLarger(line.size, habits.bodySize))
            endsInLargerType.push_back(line.box.right());
    }
    for (const std::vector<QRectF>& column : {onLeft, onRight}) {
        if (column.size() >= leastLines)
            std::ranges::for_each(column, takeIn);
    }
    if (endsInLargerType.size() >= leastLines)
        area.right = std::max(area.right, std::ranges::max(endsInLargerType));
    // One of mere lists has headings that no note has.
    for (size_t index = 1; index < lines.size(); ++index) {
        const PageLine& heading = lines[index - 1];
        if (!isHeadingOver(lines[index], heading, habits.bodySize)
            || typewrittenShare(page, heading, typewriter) >= 0.5)
            continue;
        area.left = std::min(area.left, heading.box.left());
    }
    return area;
}

} // namespace formats
