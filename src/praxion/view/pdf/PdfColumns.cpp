#include "praxion/view/pdf/PdfColumns.h"

#include <algorithm>
#include <limits>

using Column = PdfPlaces::Column;
using Line = PdfPlaces::Line;

namespace {

/// Between what stands on the left of a line and on its right. Notes leave the text its room.
struct Room
{
    double left = -std::numeric_limits<double>::infinity();
    double right = std::numeric_limits<double>::infinity();

    Room sharedWith(const Room& other) const
    {
        return {std::max(left, other.left), std::min(right, other.right)};
    }
    bool contains(const QRectF& box) const { return left <= box.left() && box.right() <= right; }
};

bool isPartOfFormula(const Line& line, const Line& other)
{
    return line.row < 0 && line.row == other.row;
}

bool areLevel(const QRectF& box, const QRectF& other)
{
    const double shared = std::min(box.bottom(), other.bottom()) - std::max(box.top(), other.top());
    return shared > std::min(box.height(), other.height()) / 4;
}

Room roomOf(const Line& line, const std::vector<Line>& lines)
{
    const double middle = line.box.center().x();
    Room room;
    for (const Line& other : lines) {
        if ((line.isText && !other.isText) || !areLevel(line.box, other.box) || isPartOfFormula(line, other))
            continue;
        if (other.box.right() < middle)
            room.left = std::max(room.left, other.box.right());
        else if (middle < other.box.left())
            room.right = std::min(room.right, other.box.left());
    }
    return room;
}

bool isFollowedBy(const Line& line, const Line& next)
{
    return !line.isUpright && !next.isUpright && line.isAside == next.isAside
           && (line.box.center().y() < next.box.top() || isPartOfFormula(line, next));
}

/// Where most of them end: a few may be too long for their column, and reach into the gap beside it.
double edgeOf(std::span<Line*> lines)
{
    std::vector<double> ends;
    for (const Line* line : lines)
        ends.push_back(line->box.right());
    const auto edge = ends.end() - 1 - std::ssize(ends) / 10;
    std::ranges::nth_element(ends, edge);
    return *edge;
}

/// Whether columns begin or end in the gap between two lines that follow each other: only one of them has
/// text beside it.
bool isAtEndOfColumns(const Line& above, const Line& below, const std::vector<Line>& lines)
{
    constexpr double mostUneven = 2.5; // lines by which columns that end together may differ
    const double height = below.box.height();
    if (below.box.top() - above.box.bottom() < height / 2)
        return false;
    const auto hasBeside = [&](const Line& line, double top, double bottom) {
        return std::ranges::any_of(lines, [&](const Line& other) {
            const double middle = other.box.center().y();
            return other.isText && middle > top && middle < bottom
                   && (other.box.right() < line.box.left() || other.box.left() > line.box.right());
        });
    };
    return hasBeside(above, above.box.top() - mostUneven * height, below.box.top())
           != hasBeside(below, below.box.top(), below.box.bottom() + mostUneven * height);
}

/// The last lines, as many as share a column. A heading over two columns may stand where only the upper part
/// of one has room for it, so they are taken from below.
std::span<Line*> lastColumn(std::span<Line*> lines, const std::vector<Line>& all)
{
    size_t first = lines.size() - 1;
    QRectF column = lines[first]->box;
    Room room = roomOf(*lines[first], all);
    while (first > 0 && isFollowedBy(*lines[first - 1], *lines[first])
           && !isAtEndOfColumns(*lines[first - 1], *lines[first], all)) {
        column |= lines[first - 1]->box;
        room = room.sharedWith(roomOf(*lines[first - 1], all));
        if (!room.contains(column))
            break;
        --first;
    }
    return lines.subspan(first);
}

/// Finds what is free beside each column of the text, up to where all text ends.
void findRooms(std::vector<Column>& columns, const std::vector<Line>& lines)
{
    QRectF text;
    for (const Line& line : lines)
        text |= line.isText ? line.box : QRectF();
    for (size_t index = 0; index < columns.size(); ++index) {
        auto& [box, room] = columns[index];
        const Line& first = *std::ranges::find(lines, index, &Line::column);
        bool isFreeOnLeft = first.isText, isFreeOnRight = first.isText;
        for (const Line& line : lines) {
            const double middle = line.box.center().y();
            if (line.isText && line.column != index && middle > box.top() && middle < box.bottom()) {
                isFreeOnLeft &= line.box.left() > box.left();
                isFreeOnRight &= line.box.right() < box.right();
            }
        }
        room = box.adjusted(0, -first.box.height(), 0, first.box.height());
        if (isFreeOnLeft)
            room.setLeft(text.left());
        if (isFreeOnRight)
            room.setRight(text.right());
    }
}

} // namespace

std::vector<Column> findColumns(std::vector<Line>& lines)
{
    std::vector<Column> columns;
    for (const bool isText : {true, false}) {
        std::vector<Line*> rest;
        for (Line& line : lines) {
            if (line.isText == isText)
                rest.push_back(&line);
        }
        while (!rest.empty()) {
            const std::span<Line*> column = lastColumn(rest, lines);
            QRectF box;
            for (Line* line : column) {
                box |= line->box;
                line->column = columns.size();
            }
            box.setRight(edgeOf(column));
            columns.push_back({box});
            rest.resize(rest.size() - column.size());
        }
    }
    findRooms(columns, lines);
    return columns;
}
