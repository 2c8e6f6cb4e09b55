/*
 * Finds the numbers printed beside a page's text to count its lines, and gives back the places of
 * their letters. Words at the outer ends of the pieces that look like numbers are gathered into
 * columns with an even step. A column is kept if it has at least three numbers and enough of them
 * stand beside a line that continues a sentence, with about as many lines between them as the step
 * says. Columns are built first because that test compares each number with the one before it.
 */
#include "formats/pdf/LineNumbers.h"

#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace formats {
namespace {

/// A number that begins or ends a piece, or is all of it.
struct LineNumber : TextExtent
{
    // Without the capital letter that may follow: 5 for "5R".
    int value = 0;
    // Joined from the letters' boxes after turning them upright, so that it can be compared with
    // the boxes of pieces with the same turns.
    QRectF box;
    // Points into the vector given to the finder, which must not change while the columns are in
    // use.
    const PageLine* piece = nullptr;
};

/// Numbers in a column, each as much larger than the one above.
struct NumberColumn
{
    std::vector<LineNumber> numbers;
    int step = 0; ///< 0 if there is only one yet
};

/// The piece's first or last word; empty if that is a part of a formula.
TextExtent outerWord(const PageLetters& page, const PageLine& piece, bool isFirst)
{
    const PageLine::Part& part = isFirst ? piece.parts.front() : piece.parts.back();
    const QStringView words = QStringView(page.text).sliced(part.start, part.length());
    const auto blank = isFirst ? words.indexOf(u' ') : words.lastIndexOf(u' ');
    // A part without a blank is a whole word only if a blank parts it from its neighbour, or if it
    // has none. Otherwise its digits may belong to what is set right next to it.
    const bool isApart = piece.parts.size() == 1 || (isFirst ? piece.parts[1] : part).isAfterBlank;
    if (blank < 0)
        return isApart ? TextExtent{part.start, part.end} : TextExtent();
    return isFirst ? TextExtent{part.start, part.start + int(blank)}
                   : TextExtent{part.start + int(blank) + 1, part.end};
}

class LineNumberFinder
{
public:
    LineNumberFinder(const PageLetters& page, const std::vector<PageLine>& pieces,
                     const std::vector<double>& typewriterWidths)
        : m_page(page), m_pieces(pieces), m_typewriterWidths(typewriterWidths)
    {}

    std::set<int> find() const
    {
        std::set<int> letters;
        for (const NumberColumn& column : columns()) {
            if (!countsLines(column))
                continue;
            for (const LineNumber& number : column.numbers) {
                for (int at = number.start; at < number.end; ++at)
                    letters.insert(at);
            }
        }
        return letters;
    }

private:
    std::optional<LineNumber> numberIn(const PageLine& piece, bool isFirst) const
    {
        // At most five digits, so the value fits an int. An empty word does not match.
        static const QRegularExpression form(R"(^(\d{1,5})[A-Z]?$)"); // "5R" counts those of a translation
        const TextExtent word = outerWord(m_page, piece, isFirst);
        const auto match = form.match(QStringView(m_page.text).sliced(word.start, word.length()));
        if (!match.hasMatch())
            return std::nullopt;
        LineNumber number{word, match.capturedView(1).toInt(), {}, &piece};
        for (int at = word.start; at < word.end; ++at)
            number.box |= turnedUpright(m_page.letters[at].box, piece.turns);
        return number;
    }

    // Each number joins the first column that it continues, or else begins a new one. As it is
    // compared with a column's last number alone, the order of the pieces matters.
    std::vector<NumberColumn> columns() const
    {
        std::vector<NumberColumn> columns;
        const auto add = [&](const LineNumber& number) {
            const auto column =
                std::ranges::find_if(columns, [&](const NumberColumn& each) { return goesOn(each, number); });
            if (column == columns.end()) {
                columns.push_back({{number}});
            } else {
                // The second number sets the step; later ones had to match it, so it stays the
                // same.
                column->step = number.value - column->numbers.back().value;
                column->numbers.push_back(number);
            }
        };
        for (const PageLine& piece : m_pieces) {
            const auto first = numberIn(piece, true), last = numberIn(piece, false);
            if (first)
                add(*first);
            // A piece of one word gives the same word from both ends, which must not count twice.
            if (last && (!first || last->start != first->start))
                add(*last);
        }
        return columns;
    }

    static bool goesOn(const NumberColumn& column, const LineNumber& number)
    {
        const LineNumber& last = column.numbers.back();
        const int step = number.value - last.value;
        // Numbers may be aligned at either edge: 5 and 10 set flush right differ at the left but
        // not at the right.
        const double shift = std::min(std::abs(number.box.left() - last.box.left()),
                                      std::abs(number.box.right() - last.box.right()));
        // After 5 and 10 the step is 5, so 15 goes on but 20 begins another column.
        return (column.step > 0 ? step == column.step : step == 1 || step == 2 || step == 5 || step == 10)
               && number.piece->turns == last.piece->turns && shift < number.box.height() / 4
               && number.box.top() > last.box.center().y();
    }

    /// Whether some of the numbers stand beside lines that go on with a sentence, and are about as many more
    /// than the one before as there are lines between. Those of rows, items and verses stand where these
    /// begin.
    bool countsLines(const NumberColumn& column) const
    {
        constexpr std::ptrdiff_t least = 2;
        // Two numbers make a step, and it takes a third to confirm it.
        if (std::ssize(column.numbers) <= least)
            return false;
        const auto countsLine = [&](const LineNumber& number) {
            if (&number == &column.numbers.front())
                return true;
            // Needs the very element of the vector, so the lambdas take their numbers by
            // reference.
            const int lines = linesBetween(*std::prev(&number), number); // a heading may count as none
            // With a step of 5, three to seven lines will do; with 1 or 2, the count must be
            // exact.
            return 2 * std::abs(lines - column.step) < column.step;
        };
        const auto found = std::ranges::count_if(column.numbers, [&](const LineNumber& number) {
            return isWithinSentence(number) && countsLine(number);
        });
        // A quarter is enough, as many numbers stand beside the start of a sentence: of 12
        // numbers, 3 must pass, but of 4 still 2.
        return found >= least && 4 * found >= std::ssize(column.numbers);
    }

    /// The piece with the words that a number stands beside.
    const PageLine* lineBeside(const LineNumber& number) const
    {
        // The number was read from the end of the line itself, so there is no need to search.
        if (number.piece->wordCount > 1)
            return number.piece;
        const PageLine* nearest = nullptr;
        double least = std::numeric_limits<double>::infinity();
        for (const PageLine& piece : m_pieces) {
            const double gap =
                std::max(piece.box.left() - number.box.right(), number.box.left() - piece.box.right());
            // Pieces of a single word are passed over, among them the number's own.
            if (piece.turns == number.piece->turns && piece.wordCount > 1 && gap < least
                && areLevel(piece.box, number.box)) {
                nearest = &piece;
                least = gap;
            }
        }
        return nearest;
    }

    const PageLine* lineAbove(const PageLine& line) const
    {
        const PageLine* nearest = nullptr;
        for (const PageLine& piece : m_pieces) {
            // The lowest foot is the nearest, as y grows downwards.
            if (isAbove(piece, line) && (!nearest || piece.foot > nearest->foot))
                nearest = &piece;
        }
        return nearest;
    }

    static bool isAbove(const PageLine& piece, const PageLine& line)
    {
        // Half the size keeps out the line itself and others at about its height, so every step
        // leads upwards.
        return piece.turns == line.turns && piece.wordCount > 1 && piece.foot < line.foot - line.size / 2
               && shareColumn(piece.box, line.box);
    }

    int linesBetween(const LineNumber& last, const LineNumber& number) const
    {
        int count = 0;
        const PageLine* line = lineBeside(number);
        while (line && line->box.center().y() > last.box.bottom()
               && count < 2 * (number.value - last.value)) {
            line = lineAbove(*line);
            ++count;
        }
        return count;
    }

    /// Whether a number stands beside a line that goes on with the full one above. An item is mostly shorter,
    /// or ends with a semicolon.
    bool isWithinSentence(const LineNumber& number) const
    {
        constexpr int leastWords = 4;
        const PageLine* line = lineBeside(number);
        const PageLine* previous = line ? lineAbove(*line) : nullptr;
        // A line much narrower than the widest in its column may end a paragraph or be an item,
        // and mostly typewritten lines may be a program.
        if (!previous || previous->wordCount < leastWords || previous->box.width() < 0.8 * widest(*line)
            || typewrittenShare(m_page, *line, m_typewriterWidths) > 0.5)
            return false;
        const QString before = wordsOf(*previous);
        return goesOnLower(wordsOf(*line)) && !endsSentence(before) && !before.endsWith(u';');
    }

    double widest(const PageLine& line) const
    {
        double width = 0;
        for (const PageLine& piece : m_pieces)
            width = std::max(width, shareColumn(piece.box, line.box) ? piece.box.width() : 0);
        return width;
    }

    /// Those of a line, without the number beside them.
    QString wordsOf(const PageLine& line) const
    {
        // A number left in place would hide how the line begins or ends: "15 and then" becomes
        // "and then", and "the end. 15" becomes "the end."
        static const QRegularExpression number(R"(^\d+[A-Z]?\s+|\s+\d+[A-Z]?$)");
        return textOf(m_page, line).trimmed().toString().remove(number);
    }

    // These are references, so what they name must outlive the finder.
    const PageLetters& m_page;
    const std::vector<PageLine>& m_pieces;
    const std::vector<double>& m_typewriterWidths;
};

} // namespace

std::set<int> lineNumbersIn(const PageLetters& page, const std::vector<PageLine>& pieces,
                            const std::vector<double>& typewriterWidths)
{
    // A page with more pieces gets an empty set, as if it had no line numbers.
    constexpr size_t mostPieces = 2000; // the work may grow with their square
    return pieces.size() > mostPieces ? std::set<int>()
                                      : LineNumberFinder(page, pieces, typewriterWidths).find();
}

} // namespace formats
