#include "formats/pdf/kinds/LineNumbers.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/ProgramLines.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// A number that begins or ends a piece, or is all of it.
struct LineNumber : TextExtent
{
    int value = 0;
    QRectF box;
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

    std::vector<NumberColumn> columns() const
    {
        std::vector<NumberColumn> columns;
        const auto add = [&](const LineNumber& number) {
            const auto column =
                std::ranges::find_if(columns, [&](const NumberColumn& each) { return goesOn(each, number); });
            if (column == columns.end()) {
                columns.push_back({{number}});
            } else {
                column->step = number.value - column->numbers.back().value;
                column->numbers.push_back(number);
            }
        };
        for (const PageLine& piece : m_pieces) {
            const auto first = numberIn(piece, true), last = numberIn(piece, false);
            if (first)
                add(*first);
            if (last && (!first || last->start != first->start))
                add(*last);
        }
        return columns;
    }

    static bool goesOn(const NumberColumn& column, const LineNumber& number)
    {
        const LineNumber& last = column.numbers.back();
        const int step = number.value - last.value;
        const double shift = std::min(std::abs(number.box.left() - last.box.left()),
                                      std::abs(number.box.right() - last.box.right()));
        return (column.step > 0 ? step == column.step : step == 1 || step == 2 || step == 5 || step == 10)
               && number.piece->turns == last.piece->turns && shift < number.box.height() / 4;
    }

    /// Whether some of the numbers stand beside lines that go on with a sentence, and are about as many more
    /// than the one before as there are lines between. Those of rows, items and verses stand where these
    /// begin.
    bool countsLines(const NumberColumn& column) const
    {
        constexpr std::ptrdiff_t least = 2;
        if (std::ssize(column.numbers) <= least)
            return false;
        const auto countsLine = [&](const LineNumber& number) {
            if (&number == &column.numbers.front())
                return true;
            const int lines = linesBetween(*std::prev(&number), number); // a heading may count as none
            return 2 * std::abs(lines - column.step) < column.step;
        };
        const auto found = std::ranges::count_if(column.numbers, [&](const LineNumber& number) {
            return isWithinSentence(number) && countsLine(number);
        });
        return found >= least && 4 * found >= std::ssize(column.numbers);
    }

    /// The piece with the words that a number stands beside.
    const PageLine* lineBeside(const LineNumber& number) const
    {
        if (number.piece->wordCount > 1)
            return number.piece;
        const PageLine* nearest = nullptr;
        double least = std::numeric_limits<double>::infinity();
        for (const PageLine& piece : m_pieces) {
            const double gap =
                std::max(piece.box.left() - number.box.right(), number.box.left() - piece.box.right());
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
            if (isAbove(piece, line) && (!nearest || piece.foot > nearest->foot))
                nearest = &piece;
        }
        return nearest;
    }

    static bool isAbove(const PageLine& piece, const PageLine& line)
    {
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
        static const QRegularExpression number(R"(^\d+[A-Z]?\s+|\s+\d+[A-Z]?$)");
        return textOf(m_page, line).trimmed().toString().remove(number);
    }

    const PageLetters& m_page;
    const std::vector<PageLine>& m_pieces;
    const std::vector<double>& m_typewriterWidths;
};

/// Every fifth line of a poem may have its number beside it, or "5R" beside a translation. The next poem
/// begins anew.
void markFifthLines(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr int step = 5;
    const auto digitsOf = [&](const PageLine* line) {
        const QStringView words = textOf(page, *line).trimmed();
        return words.chopped(words.size() > 1 && words.back().isUpper() ? 1 : 0);
    };
    std::vector<PageLine*> numbers;
    for (PageLine& line : lines) {
        if (line.isPlain() && isDigits(digitsOf(&line)))
            numbers.push_back(&line);
    }
    const auto valueOf = [&](const PageLine* line) { return digitsOf(line).toInt(); };
    const auto goesOn = [&](const PageLine* last, const PageLine* next) {
        const double pitch = (next->foot - last->foot) / step / next->size;
        return pitch > 0.9 && (valueOf(next) == step || (valueOf(next) == valueOf(last) + step && pitch < 3));
    };
    for (const PageLine* tenth : numbers) {
        if (valueOf(tenth) <= step || valueOf(tenth) % step != 0)
            continue;
        std::vector<PageLine*> column;
        std::ranges::copy_if(numbers, std::back_inserter(column), [&](const PageLine* line) {
            return std::min(std::abs(line->box.left() - tenth->box.left()),
                            std::abs(line->box.right() - tenth->box.right()))
                   < 0.5;
        });
        if (column.size() > 1 && std::ranges::adjacent_find(column, std::not_fn(goesOn)) == column.end()) {
            for (PageLine* number : column)
                number->kind = Kind::Running;
        }
    }
}

int numberOn(const PageLetters& page, const PageLine& line)
{
    const QStringView words = textOf(page, line).trimmed();
    return line.isPlain() && isDigits(words) ? words.toInt() : 0;
}

/// The numbers in the column that begins with the one at `first`, beside a program in type of that size.
std::vector<size_t> numbersFrom(size_t first, bool isOnLeft, double type, const PageLetters& page,
                                const std::vector<PageLine>& lines, const std::vector<double>& widths)
{
    const auto edgeOf = [&](const PageLine& line) { return isOnLeft ? line.box.right() : line.box.left(); };
    std::vector<size_t> numbers{first};
    for (size_t next = first + 1; next < lines.size(); ++next) {
        const PageLine &line = lines[next], &last = lines[numbers.back()];
        const int step = numberOn(page, line) - numberOn(page, last);
        if (step > 0 && std::abs(edgeOf(line) - edgeOf(last)) < line.size / 4
            && step < (line.foot - last.foot) / type + 0.5)
            numbers.push_back(next);
        else if (!mayBeOfProgram(page, line, widths))
            break;
    }
    return numbers;
}

/// A line without a number, between two that follow each other, is the rest of the first.
void markRests(const PageLetters& page, std::vector<PageLine>& lines, size_t number, size_t next,
               const std::vector<double>& widths)
{
    double foot = lines[number].foot;
    for (size_t at = number + 1; at < next; ++at) {
        PageLine& line = lines[at];
        const bool isBelow = line.foot > lines[number].foot + line.size / 2;
        if (line.foot > foot + 1.5 * line.size || (isBelow && typewrittenShare(page, line, widths) <= 0.5))
            break;
        line.isRest = isBelow && line.foot < lines[next].foot - line.size / 2;
        foot = line.foot;
    }
}

} // namespace

std::set<int> lineNumbersIn(const PageLetters& page, const std::vector<PageLine>& pieces,
                            const std::vector<double>& typewriterWidths)
{
    constexpr size_t mostPieces = 2000; // the work may grow with their square
    return pieces.size() > mostPieces ? std::set<int>()
                                      : LineNumberFinder(page, pieces, typewriterWidths).find();
}

void markLineNumbers(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                     const TextEdges& edges)
{
    constexpr double widestIndent = 40, widestLine = 100;
    const std::vector<double> widths = typewriterWidths(page, habits);
    const auto isTypewritten = [&](size_t at) { return typewrittenShare(page, lines[at], widths) > 0.5; };
    const auto isBehindLine = [&](size_t at) {
        return at > 0 && hangsBefore(lines[at - 1], lines[at], widestLine);
    };
    // A program may print a table whose rows begin with numbers.
    const auto beginsRow = [&](const PageLine& number) {
        return std::ranges::any_of(lines, [&](const PageLine& line) {
            return line.isPlain() && numberOn(page, line) == 0 && standsInProgram(page, number, line, widths);
        });
    };
    const auto isBeforeProgram = [&](size_t at) {
        return at + 1 < lines.size() && hangsBefore(lines[at], lines[at + 1], widestIndent)
               && isTypewritten(at + 1) && !isBehindLine(at) && !beginsRow(lines[at]);
    };
    // The pages of an index stand on the right as well, but in larger type.
    const auto isBehindProgram = [&](size_t at) {
        return isBehindLine(at) && isTypewritten(at - 1) && lines[at].box.left() > edges.right
               && lines[at].size < 0.9 * lines[at - 1].size;
    };
    // Below a line without a number, as the head of such a table.
    const auto isFirstRow = [&](size_t number) {
        const PageLine& row = lines[number + 1];
        return numberOn(page, lines[number]) == 1 && isTypewritten(number) && number > 0
               && isTypewritten(number - 1) && isRightBelow(row, lines[number - 1]);
    };
    for (size_t first = 0; first < lines.size(); ++first) {
        const bool isNumber = numberOn(page, lines[first]) > 0;
        const bool isOnLeft = isNumber && isBeforeProgram(first);
        if (!isOnLeft && !(isNumber && isBehindProgram(first)))
            continue;
        const double type = lines[isOnLeft ? first + 1 : first - 1].size;
        std::vector<size_t> numbers = numbersFrom(first, isOnLeft, type, page, lines, widths);
        if (isOnLeft && isFirstRow(first)) {
            first = numbers.back();
            continue;
        }
        // A program may go on in another column: from its only line here, or with empty ones.
        for (size_t above = first; above > 0 && numberOn(page, lines[above - 1]) > 0; --above) {
            std::vector<size_t> all = numbersFrom(above - 1, isOnLeft, type, page, lines, widths);
            if (all.size() <= numbers.size())
                break;
            numbers = std::move(all);
        }
        // A lone one may be that of a footnote, which is raised.
        const bool areLineNumbers = numbers.size() > 1
                                    || (isOnLeft && lines[first].size < 0.9 * type
                                        && !isRaisedBeside(lines[first], lines[first + 1]));
        for (size_t index = 1; index < numbers.size(); ++index) {
            const size_t last = numbers[index - 1], next = numbers[index];
            if (numberOn(page, lines[next]) == numberOn(page, lines[last]) + 1)
                markRests(page, lines, last, next, widths);
        }
        for (const size_t number : numbers)
            lines[number].kind = areLineNumbers ? Kind::Running : lines[number].kind;
        first = numbers.back();
    }
    markFifthLines(page, lines);
}

} // namespace formats
