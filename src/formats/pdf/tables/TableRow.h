#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Lines that follow one another, all in one column of what may be a table.
struct TableCell
{
    size_t first = 0;
    size_t end = 0;
    size_t column = 0;
    QRectF box;
};

using TableRow = std::vector<TableCell>;

/// Lines in a cell of a table's head. A column of prose has more.
inline constexpr size_t mostInHead = 4;

/// Gives the lines of a row their cells. Its `number` is counted on the page.
void markRow(std::vector<PageLine>& lines, const TableRow& row, int number);

/// The first of the lines that stand below one another beside `next`, and end right before it.
size_t topOfCellBefore(const std::vector<PageLine>& lines, size_t next);
/// The first piece of the line in `cell` that ends with `last`. A justified one may have blanks as wide as
/// gaps.
size_t startOfLine(const std::vector<PageLine>& lines, const TableCell& cell, size_t last);
/// Whether that line had no room for the word that begins the next one.
bool isFull(const PageLetters& page, const std::vector<PageLine>& lines, const TableCell& cell, size_t last,
            double cellWidth);

} // namespace formats
