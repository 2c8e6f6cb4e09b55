/*
 * Finds letters that are set in a column and marks them as turned by a quarter. They are first
 * grouped into squares, each of one letter or of a row of digits. Squares that follow each other
 * in the list are then compared, and a fitting pair marks both for turning before any letter is
 * changed.
 */
#include "formats/pdf/LetterColumns.h"

#include <algorithm>

namespace formats {

void turnColumns(std::vector<PrintedLetter>& letters)
{
    // Numbers may lie in a column.
    struct Square
    {
        size_t first;
        size_t end;
        QRectF box;
    };
    std::vector<Square> squares;
    for (size_t first = 0, end = 0; first < letters.size(); first = end) {
        const auto isInNumber = [&](const PrintedLetter& letter) {
            return QChar::isDigit(letter.character) && letter.turns == 0
                   && letter.box.top() == letters[first].box.top();
        };
        QRectF box = letters[end++].box;
        while (isInNumber(letters[first]) && end < letters.size() && isInNumber(letters[end]))
            box |= letters[end++].box;
        squares.push_back({first, end, box});
    }
    const auto standBelowEachOther = [&](const Square& above, const Square& below) {
        constexpr double farthest = 2.2; // a blank may part them
        const PrintedLetter &letter = letters[above.first], &next = letters[below.first];
        const double size = std::max(letter.size, next.size);
        const QPointF way = below.box.center() - above.box.center();
        // With size 10, the centres have to be less than 2 apart sideways and between 5 and 22
        // downward. Both squares have to be narrower than 16, which keeps long numbers out, and a
        // column without any square letter stays as it is.
        return letter.turns < 2 && next.turns < 2
               && (fillsSquare(letter.character) || fillsSquare(next.character))
               && std::abs(way.x()) < 0.2 * size && way.y() > 0.5 * size && way.y() < farthest * size
               && std::max(above.box.width(), below.box.width()) < 1.6 * size;
    };
    std::vector<bool> areTurned(squares.size());
    for (size_t index = 1; index < squares.size(); ++index) {
        if (standBelowEachOther(squares[index - 1], squares[index]))
            areTurned[index - 1] = areTurned[index] = true;
    }
    for (size_t index = 0; index < squares.size(); ++index) {
        const auto& [first, end, box] = squares[index];
        const double height = box.height() / double(end - first);
        for (size_t at = first; areTurned[index] && at < end; ++at) {
            letters[at].turns = 1;
            // The digits share the height of their square from top to bottom: "12" in a box 10
            // high becomes two boxes of 5, in the order in which the column is read.
            if (end - first > 1)
                letters[at].box = {box.left(), box.top() + double(at - first) * height, box.width(), height};
        }
    }
}

} // namespace formats
