/*
 * Brings a sheet's lines into reading order, from the top down and from left to right, where the
 * file draws some of them late. Lines are gathered into rows of pointers for as long as they come
 * in order. What is left over must be stacks of several lines, and each stack needs a free place
 * in a row or between two. The page's lines are rewritten in the last step, so an early return
 * leaves them as they were.
 */
#include "formats/pdf/tables/SpreadsheetOrder.h"

#include "formats/pdf/tables/TableRow.h"

#include <algorithm>
#include <ranges>
#include <span>
#include <utility>

namespace formats {
namespace {

/// What stands level on a page that a spreadsheet printed, from the left.
using SheetRow = std::vector<const PageLine*>;

/// Takes pieces out of `rest` so long as they follow one another from the left and from the top.
void takeRows(std::span<const PageLine>& rest, std::vector<SheetRow>& rows)
{
    // On return, `rest` begins with the first line that breaks the order: one level with the last
    // but starting left of its right edge, or one not below its middle.
    for (; !rest.empty(); rest = rest.subspan(1)) {
        const QRectF& box = rest.front().box;
        const QRectF last = rows.empty() ? QRectF() : rows.back().back()->box;
        const bool isInRow = !rows.empty() && areLevel(last, box);
        const bool isBelow = rows.empty() || box.top() > last.center().y();
        if (isInRow ? box.left() < last.right() : !isBelow)
            return;
        if (!isInRow)
            rows.emplace_back();
        rows.back().push_back(&rest.front());
    }
}

/// Puts the lines of a cell into the row that they stand in, or between two rows. Returns whether there was
/// room for them.
bool putInRow(std::span<const PageLine> cell, std::vector<SheetRow>& rows)
{
    QRectF box;
    for (const PageLine& line : cell)
        box |= line.box;
    const auto isBeside = [&](const PageLine* other) { return areLevel(other->box, box); };
    const auto isLevel = [&](const SheetRow& row) { return std::ranges::any_of(row, isBeside); };
    const auto isBelow = [&](const SheetRow& row) { return row.front()->box.top() > box.center().y(); };
    const auto covers = [&](const PageLine* other) {
        return isBeside(other) && other->box.left() < box.right() && other->box.right() > box.left();
    };
    auto row = std::ranges::find_if(rows, isLevel);
    if (row == rows.end()) {
        const auto next = std::ranges::find_if(rows, isBelow);
        if (next == rows.end())
            return false;
        // This row is empty until the loop below fills it, so front() is valid for each row at the
        // next call.
        row = rows.emplace(next);
    } else if (std::any_of(std::next(row), rows.end(), isLevel) || std::ranges::any_of(*row, covers)) {
        // The cell is level with a later row as well, or would cover a piece of this one.
        return false;
    }
    auto next =
        std::ranges::find_if(*row, [&](const PageLine* other) { return other->box.left() > box.left(); });
    // Going on behind each inserted pointer keeps the cell's lines in their order.
    for (const PageLine& line : cell)
        next = std::next(row->insert(next, &line));
    return true;
}

} // namespace

void sortSheet(std::vector<PageLine>& lines)
{
    const auto first = std::ranges::find(lines, PageLine::Kind::Text, &PageLine::kind);
    std::span<const PageLine> rest(first, lines.end());
    const auto isTurned = [&](const PageLine& line) { return line.turns != first->turns; };
    std::vector<SheetRow> rows;
    takeRows(rest, rows);
    // A page without text returns here, before `first` is dereferenced.
    if (rest.empty() || std::any_of(first, lines.end(), isTurned))
        return;
    const auto isAboveFoot = [&](const PageLine& line) {
        return line.box.bottom() < rows.back().front()->box.top();
    };
    // The row taken last may be a foot that was drawn early. It is set aside so that the rows
    // above it can go on, and then put back at the end.
    if (std::ranges::all_of(rest, isAboveFoot)) {
        const SheetRow foot = std::move(rows.back());
        rows.pop_back();
        takeRows(rest, rows);
        rows.push_back(foot);
    }
    const size_t next = lines.size() - rest.size();
    if (!rest.empty() && topOfCellBefore(lines, next) + 1 < next)
        return; // other programs draw one after the other
    while (!rest.empty()) {
        size_t count = 1;
        while (count < rest.size() && isRightBelow(rest[count], rest[count - 1])
               && shareColumn(rest[count].box, rest.front().box))
            ++count;
        if (count == 1 || !putInRow(rest.first(count), rows))
            return;
        rest = rest.subspan(count);
    }
    const auto hasCells = [](const SheetRow& row) { return row.size() > 1; };
    // Of 10 rows, 6 must have several pieces; 5 are too few.
    if (2 * std::ranges::count_if(rows, hasCells) <= std::ssize(rows))
        return;
    // The rows point into `lines`, so their content is copied out before anything is overwritten.
    std::vector<PageLine> sorted;
    for (const PageLine* line : rows | std::views::join)
        sorted.push_back(*line);
    std::ranges::move(sorted, first);
}

} // namespace formats
