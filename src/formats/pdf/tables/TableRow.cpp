/*
 * Writes found cells into the page's lines, and measures lines and cells for the search for
 * tables.
 */
#include "formats/pdf/tables/TableRow.h"

#include "formats/pdf/Wording.h"

namespace formats {

void markRow(std::vector<PageLine>& lines, const TableRow& row, int number)
{
    for (const TableCell& cell : row) {
        for (size_t index = cell.first; index < cell.end; ++index)
            lines[index].cell = {number, int(cell.column)};
    }
}

size_t topOfCellBefore(const std::vector<PageLine>& lines, size_t next)
{
    const PageLine& line = lines[next];
    // `next` must be above 0, or this wraps around.
    size_t first = next - 1;
    while (first > 0 && lines[first - 1].isPlain() && isRightBelow(lines[first], lines[first - 1])
           && shareColumn(lines[first].box, lines[first - 1].box)
           && lines[first - 1].box.bottom() > line.box.top() + line.size / 3)
        --first;
    // Four lines still count as a cell. With five, only the last of them is returned.
    return next - first > mostInHead ? next - 1 : first;
}

size_t startOfLine(const std::vector<PageLine>& lines, const TableCell& cell, size_t last)
{
    size_t first = last;
    while (first > cell.first && areLevel(lines[first - 1].box, lines[last].box))
        --first;
    return first;
}

bool isFull(const PageLetters& page, const std::vector<PageLine>& lines, const TableCell& cell, size_t last,
            double cellWidth)
{
    const double width = lines[last].box.right() - lines[startOfLine(lines, cell, last)].box.left();
    // In a cell 100 wide, a line of 80 is full if a blank and the next word need more than 20. A
    // line must follow `last`.
    return width + firstWordWidth(page, lines[last + 1]) + leastBlank * lines[last].size > cellWidth;
}

} // namespace formats
