/*
 * Corrects the boxes, sizes and turns of square letters in place, and of the digits and Latin
 * letters among them, without adding, removing or reordering any. Letters whose size is far beyond
 * their width first get square boxes, then the runs decide whether letters that came already
 * turned have to move. At last, upright squares that stand closely below each other are turned,
 * and short numbers in such a column with them. Each step relies on the sizes, boxes and turns
 * that the one before leaves behind.
 */
#include "formats/pdf/SquareLetters.h"

#include <algorithm>

namespace formats {

bool fillsSquare(char32_t character)
{
    // Both ends belong to a block. Hangul syllables, from 0xAC00, and half-width forms, from
    // 0xFF61, lie outside, so they count as letters that don't fill a square.
    constexpr std::pair<char32_t, char32_t> blocks[] = {{0x2E80, 0xA4CF}, {0xF900, 0xFAFF},
                                                        {0xFE10, 0xFE1F}, {0xFE30, 0xFE6F},
                                                        {0xFF00, 0xFF60}, {0x20000, 0x3FFFF}};
    return std::ranges::any_of(
        blocks, [&](const auto& block) { return block.first <= character && character <= block.second; });
}

namespace {

using Letters = std::vector<PrintedLetters::Letter>;

/// Some programs draw the letters one by one, in fonts of which poppler knows neither height nor size. Of
/// some that stand below each other, it gives the last one the width of all.
void putIntoSquares(Letters& letters, const std::vector<QByteArray>& fonts)
{
    std::vector<double> sides;
    for (size_t first = 0, last = 0; last < letters.size(); first = ++last) {
        // Letters without width are gathered with the next one while that has the same corner. A
        // letter that shares its corner with none is a group of its own.
        while (last + 1 < letters.size() && letters[last].box.width() <= 0
               && letters[last + 1].box.topLeft() == letters[first].box.topLeft())
            ++last;
        const double side = letters[last].box.width();
        if (!fillsSquare(letters[last].character) || letters[last].size < 1.5 * side
            || letters[last].quarterTurns != 0)
            continue;
        sides.push_back(side);
        QRectF square(letters[first].box.left(), letters[first].box.top(), side, side);
        for (size_t index = first; index <= last; ++index) {
            // Moves before it assigns, so even the first letter ends up one side below the given
            // corner: with top 100 and side 12, three letters get the tops 112, 124 and 136.
            square.translate(0, side);
            letters[index].box = square;
            letters[index].size = side;
        }
    }
    if (sides.empty())
        return;
    // The median, so that a few odd sides don't count; of an even number, the upper of the two in
    // the middle.
    const auto middle = sides.begin() + std::ssize(sides) / 2;
    std::ranges::nth_element(sides, middle);
    for (PrintedLetters::Letter& letter : letters) { // numbers and Latin letters among them
        if (!fillsSquare(letter.character) && fonts[letter.font].isEmpty() && letter.size > 1.5 * *middle) {
            // Shrinks the box evenly about its middle: a height of 30 with a median of 12 loses 9
            // above and 9 below.
            const double excess = letter.box.height() - *middle;
            letter.box.adjust(0, excess / 2, 0, -excess / 2);
            letter.size = *middle;
        }
    }
}

/// In fonts for lines that run downward, letters hang from the middle of their upper edge, which poppler
/// takes for another corner.
void hangLetters(Letters& letters, const std::vector<QRectF>& runs)
{
    const auto isHung = [](const PrintedLetters::Letter& letter) {
        return letter.quarterTurns == 1 && fillsSquare(letter.character);
    };
    const auto hung = [](const PrintedLetters::Letter& letter) {
        return letter.box.translated(-letter.size / 2, letter.size);
    };
    // All hung letters move, or none. On a tie, as when there are no runs, they stay where they
    // are.
    int asTold = 0, asHung = 0;
    for (const PrintedLetters::Letter& letter : letters) {
        const auto isIn = [&](const QRectF& box) {
            return std::ranges::any_of(runs, [&](const QRectF& run) { return run.contains(box.center()); });
        };
        if (isHung(letter)) {
            asTold += isIn(letter.box) ? 1 : 0;
            asHung += isIn(hung(letter)) ? 1 : 0;
        }
    }
    for (PrintedLetters::Letter& letter : letters) {
        if (asHung > asTold && isHung(letter))
            letter.box = hung(letter);
    }
}

/// Turns upright letters that stand right below each other, and short numbers between them.
void turnColumns(Letters& letters)
{
    // Holds only letters that are upright so far, so numbers below join only columns that are
    // turned here. The pointers need `letters` to keep its length.
    std::vector<PrintedLetters::Letter*> squares;
    for (PrintedLetters::Letter& letter : letters) {
        if (fillsSquare(letter.character) && letter.quarterTurns == 0)
            squares.push_back(&letter);
    }
    const auto columnOf = [](const PrintedLetters::Letter* letter) {
        return std::lround(letter->box.center().x());
    };
    std::ranges::sort(squares, {}, [&](const PrintedLetters::Letter* letter) {
        return std::pair(columnOf(letter), letter->box.top());
    });
    const auto standBelowEachOther = [&](size_t index, double farthest) {
        const PrintedLetters::Letter &above = *squares[index - 1], &below = *squares[index];
        const double way = below.box.top() - above.box.top();
        return columnOf(&above) == columnOf(&below) && way > 0.7 * above.size && way < farthest * above.size;
    };
    for (size_t index = 1; index < squares.size(); ++index) {
        if (standBelowEachOther(index, 1.2))
            squares[index - 1]->quarterTurns = squares[index]->quarterTurns = 1;
    }
    // A blank or a short number may part a letter from its column, and so may a word where most lines run
    // downward.
    const auto isTurned = [](const PrintedLetters::Letter* letter) { return letter->quarterTurns == 1; };
    // With letters of size 10, tops may now be almost 22 apart, or 60 if over half of the squares
    // are turned. One of the two must be turned already, so a turn spreads down a whole chain but
    // just one letter upward.
    const double farthest = 2 * std::ranges::count_if(squares, isTurned) > std::ssize(squares) ? 6 : 2.2;
    for (size_t index = 1; index < squares.size(); ++index) {
        if (squares[index - 1]->quarterTurns != squares[index]->quarterTurns
            && standBelowEachOther(index, farthest))
            squares[index - 1]->quarterTurns = squares[index]->quarterTurns = 1;
    }

    for (size_t first = 0, end = 0; end < letters.size(); first = end) {
        const auto isInNumber = [&](const PrintedLetters::Letter& letter) {
            return QChar::isDigit(letter.character) && letter.quarterTurns == 0
                   && letter.box.top() == letters[first].box.top();
        };
        QRectF number = letters[end++].box;
        while (end < letters.size() && isInNumber(letters[end - 1]) && isInNumber(letters[end]))
            number |= letters[end++].box;
        const bool isInColumn =
            isInNumber(letters[first]) && std::ranges::any_of(squares, [&](const auto* square) {
                return square->quarterTurns == 1 && number.width() < 1.3 * square->size
                       && std::abs(square->box.center().x() - number.center().x()) < 0.3 * square->size
                       && std::abs(square->box.center().y() - number.center().y()) < 1.5 * square->size;
            });
        // Stacks the digits in their order within the number's box: two in a box 10 high get 5
        // each, the second below the first.
        const double height = number.height() / double(end - first);
        for (size_t index = first; isInColumn && index < end; ++index) {
            const double top = number.top() + double(index - first) * height;
            letters[index].box = {number.left(), top, number.width(), height};
            letters[index].quarterTurns = 1;
        }
    }
}

} // namespace

void placeSquareLetters(PrintedLetters& printed, const std::vector<QRectF>& runs)
{
    Letters& letters = printed.letters;
    if (std::ranges::none_of(letters, fillsSquare, &PrintedLetters::Letter::character))
        return;
    // The order matters: columns are measured by the sizes and tops that the squares set, and
    // letters turned only by the last step must not be taken for hung ones.
    putIntoSquares(letters, printed.fonts);
    hangLetters(letters, runs);
    turnColumns(letters);
}

} // namespace formats
