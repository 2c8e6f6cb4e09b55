/*
 * Builds the lines of a page out of its printed letters. `piecesOf` cuts the letters into pieces
 * and moves the signs and numbers of items before what they belong to; `joined` then puts pieces
 * that were drawn late where they stand and appends each piece to a line that it continues, or
 * begins a new line with it. Pieces and lines have the same type: their parts are ranges of places
 * in the page's text, so they mean something only beside the page they came from. The page itself
 * is only read. The rest are measures of lines, their distance, edges and type, which these steps
 * partly share.
 */
#include "formats/pdf/PageLines.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/LineNumbers.h"
#include "formats/pdf/letters/LinePieces.h"
#include "formats/pdf/letters/SteppedWords.h"
#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;
using Part = PageLine::Part;

/// Where lines run leftward, the numbers of an entry of the contents may come before its words.
void sortEntries(std::vector<PageLine>& pieces, const PageLetters& page)
{
    for (auto words = pieces.begin(); words != pieces.end(); ++words) {
        if (words->turns != mirrored || std::ranges::none_of(textOf(page, *words), runsLeftward))
            continue;
        const auto isNumber = [&](const PageLine& piece) {
            return piece.turns == mirrored && std::abs(piece.foot - words->foot) < words->size / 3
                   && std::ranges::none_of(textOf(page, piece), [](QChar each) { return each.isLetter(); });
        };
        // The search goes back from the words and stops at the first piece that isn't a number on
        // their line, so `first` begins the unbroken run of numbers just before them. Without such
        // a run, the words are sorted alone and nothing changes.
        const auto first = std::find_if_not(std::reverse_iterator(words), pieces.rend(), isNumber).base();
        std::ranges::subrange entry(first, std::next(words));
        stableSort(entry, {}, [](const PageLine& piece) { return piece.box.left(); });
    }
}

/// Programs that print web pages draw the numbers and signs of lists after all the text, and some that make
/// slides before it.
void placeMarks(std::vector<PageLine>& pieces, const PageLetters& page)
{
    const auto isMark = [&](const PageLine& piece) {
        return piece.wordCount == 1 && beginsItem(textOf(page, piece).trimmed().toString() + u' ');
    };
    const auto isBehind = [](const PageLine& mark) {
        return [&](const PageLine& piece) { return hangsBefore(mark, piece, 2); };
    };
    // Looks among the pieces before each mark for the first line that it hangs before, and moves
    // the mark there: A, B, C, mark of B becomes A, mark, B, C. What stood between moves on by
    // one, so the place of `mark` then holds a piece that was already seen, and the loop misses
    // none.
    for (auto mark = pieces.begin(); mark != pieces.end(); ++mark) {
        const auto line = isMark(*mark) ? std::find_if(pieces.begin(), mark, isBehind(*mark)) : mark;
        std::rotate(line, mark, line == mark ? mark : std::next(mark));
    }
    // The other direction, for slides only: marks that come before their text move forward. It
    // runs from the end, so that a move shifts only pieces already seen: with two marks before A
    // and B, the second goes before B first, then the first finds A.
    for (auto mark = pieces.rbegin(); page.slideWidth > 0 && mark != pieces.rend(); ++mark) {
        const auto next = mark.base();
        const auto line = isMark(*mark) ? std::find_if(next, pieces.end(), isBehind(*mark)) : pieces.end();
        if (line != pieces.end())
            std::rotate(std::prev(next), next, line);
    }
}

/// Whether a piece stands above all of `text`, in larger type than that begins with.
bool isHeadingOf(const PageLine& piece, std::span<const PageLine> text)
{
    // Heights grow downward, so a greater `top` is lower on the page.
    const auto isBelow = [&](const PageLine& other) { return other.box.top() > piece.box.center().y(); };
    return !text.empty() && piece.turns % 2 == 0 && piece.turns == text.front().turns
           && shareColumn(piece.box, text.front().box) && isLarger(piece.size, text.front().size)
           && std::ranges::all_of(text, isBelow);
}

/// A formula may be drawn after all the text, and so may a heading. The order is the file's, but where a line
/// goes far back up its column and there is room for it between two lines that follow each other.
std::vector<PageLine> inPlace(std::vector<PageLine> pieces)
{
    // A piece must begin more than this many sizes above the one before to count as drawn late:
    // with type of size 10, more than 25 higher.
    constexpr double farBack = 2.5;     // in lines
    constexpr size_t mostPieces = 2000; // the work may grow with their square
    if (pieces.size() > mostPieces)
        return pieces;
    // Only text that is turned the same way can be a neighbour, either on the same level or in the
    // same column.
    const auto isNear = [](const PageLine& piece, const PageLine& other) {
        return other.kind == Kind::Text && other.turns == piece.turns
               && (areLevel(other.box, piece.box) || shareColumn(other.box, piece.box));
    };
    // The order of reading: from left to right on one level, otherwise by the height of the
    // middle.
    const auto isAbove = [&](const PageLine& piece, const PageLine& other) {
        return areLevel(piece.box, other.box) ? piece.box.left() < other.box.left()
                                              : piece.box.center().y() < other.box.center().y();
    };
    std::vector<PageLine> ordered;
    // Browsers may draw the number of an item after it.
    const auto itemOf = [&](const PageLine& number) {
        return std::ranges::find_if(
            ordered, [&](const PageLine& other) { return other.isPlain() && hangsBefore(number, other, 2); });
    };
    size_t last = 0; // where the piece before went
    for (PageLine& piece : pieces) {
        // A short line may end beside what is below it.
        const auto fits = [&](size_t at) {
            // A place fits only between two pieces, never at either end, and the piece must come
            // after the one and before the other. Just behind the piece that was placed last, the
            // one that follows needn't be near.
            return at > 0 && at < ordered.size() && isNear(piece, ordered[at - 1])
                   && (at == last + 1 || isNear(piece, ordered[at])) && isAbove(ordered[at - 1], piece)
                   && isAbove(piece, ordered[at]);
        };
        // The end is where a piece goes if nothing speaks against it, which keeps the file's
        // order.
        size_t place = ordered.size();
        if (piece.isPlain() && !ordered.empty()) {
            const PageLine& previous = ordered[last];
            const auto text = std::ranges::find(ordered, Kind::Text, &PageLine::kind);
            const bool isHeading = isHeadingOf(piece, {text, ordered.end()});
            const bool isFarBack = (isHeading || isNear(piece, previous))
                                   && previous.box.top() - piece.box.top() > farBack * previous.size;
            // If the piece before went to the end, this one follows it unless it is far back. If
            // there are pieces behind that one, this one goes between only if it fits there, so
            // that the lines of a late paragraph stay together.
            if (last + 1 < ordered.size() ? fits(last + 1) : !isFarBack) {
                place = last + 1;
            } else {
                // Goes from the end toward the beginning, so the last gap that fits is taken. Zero
                // means that there is none.
                while (place > 0 && !fits(place))
                    --place;
                // A heading goes before the first text, and a number before its item. If no item
                // is found, `itemOf` gives the end, and the piece stays in the file's order. The
                // index must be taken before the insertion, which makes iterators into `ordered`
                // invalid.
                if (place == 0)
                    place = size_t((isHeading ? text : itemOf(piece)) - ordered.begin());
            }
        }
        // `piece` is moved from here, so its kind is read from its new place. Only text moves
        // `last`, so something else in between doesn't change where the next piece is looked for.
        ordered.insert(ordered.begin() + std::ptrdiff_t(place), std::move(piece));
        if (ordered[place].kind == Kind::Text)
            last = place;
    }
    return ordered;
}

/// Whether two captions stand side by side, each below its figure.
bool areCaptions(const PageLetters& page, const PageLine& line, const PageLine& next)
{
    // `joined` asks this to keep the two apart, though they are level and would otherwise become
    // one line.
    return beginsCaption(textOf(page, line)) && beginsCaption(textOf(page, next));
}

/// Whether a piece of a slide begins another column beside the last line of the one before, or stands beside
/// a sentence's last line. The rows of a table have several gaps, or some below each other.
bool beginsColumn(const std::vector<PageLine>& pieces, size_t index, const PageLetters& page,
                  const std::vector<double>& typewriterWidths)
{
    const auto isBeside = [&](size_t at) { return isInColumnBeside(pieces[at], pieces[at - 1]); };
    // The test for index 0 must come before `isBeside`, which reads the piece before. Where more
    // than half of the letters are of a typewriter font, a wide gap doesn't count as one between
    // columns.
    if (page.slideWidth == 0 || index == 0 || !isBeside(index)
        || typewrittenShare(page, pieces[index], typewriterWidths) > 0.5)
        return false;
    const PageLine &piece = pieces[index], &previous = pieces[index - 1];
    const auto areAligned = [](const PageLine& one, const PageLine& other) {
        return std::abs(one.box.left() - other.box.left()) < 1;
    };
    // Another piece that follows a wide gap and begins at the same left edge, to less than 1,
    // tells of a table: if "1" and "2" both begin at 300 in two rows, neither begins a column.
    for (size_t at = 1; at < pieces.size(); ++at) {
        if (at != index && isBeside(at) && areAligned(pieces[at], piece))
            return false;
    }
    const bool isAfterSentence = index > 1 && isRightBelow(previous, pieces[index - 2])
                                 && goesOnLower(textOf(page, previous).trimmed());
    // Skips what follows closely on the same level, by less than its own size, to find the first
    // piece that could be the column's next line. That must be lower and begin right of where the
    // previous column's line ends.
    const auto isInFormula = [&](size_t at) {
        return areLevel(pieces[at].box, piece.box)
               && pieces[at].box.left() - pieces[at - 1].box.right() < pieces[at].size;
    };
    size_t next = index + 1;
    while (next < pieces.size() && isInFormula(next))
        ++next;
    const bool goesOnBelow = next < pieces.size() && pieces[next].box.left() > previous.box.right()
                             && pieces[next].box.top() > piece.box.center().y();
    return isAfterSentence || goesOnBelow || beginsWithBullet(textOf(page, piece).trimmed());
}

/// Whether `next` goes on in the line, also as a part of a formula, above or below what is before it.
bool continues(const PageLine& line, const PageLine& next)
{
    constexpr std::ptrdiff_t longestFormula = 50;
    // The "E" of "TeX" hangs so low that it reaches the next line.
    constexpr int fewestWords = 4;
    // With type of size 10, a piece of four words or more whose foot is over 8 lower, and which
    // begins left of the line's middle, is a line of its own even if the boxes are level.
    const bool isNextLine = next.wordCount >= fewestWords && next.foot - line.foot > 0.8 * next.size
                            && next.box.left() < line.box.center().x();
    const auto end = line.parts.end();
    // Compares with the last parts one by one rather than with the box of the whole line, which
    // grows with each raised or lowered part and would reach into the lines around. The limit also
    // bounds the work for long lines.
    return line.turns == next.turns && line.cell == next.cell && next.box.right() >= line.box.left()
           && !isNextLine
           && std::any_of(end - std::min(std::ssize(line.parts), longestFormula), end,
                          [&](const Part& each) { return areLevel(each.box, next.box); });
}

// Adds the parts of `next` to the end of `line`. Both must have parts already. Kind, turn and cell
// stay those of `line`.
void append(PageLine& line, const PageLine& next)
{
    // The gap and the index must be taken before the insertion, after which `back()` is a part of
    // `next`.
    const double gap = next.box.left() - line.parts.back().box.right();
    const size_t index = line.parts.size();
    line.parts.insert(line.parts.end(), next.parts.begin(), next.parts.end());
    // A step back to the left counts as well, if it is as wide as a blank. The sizes are those
    // from before the joining.
    line.parts[index].isAfterBlank = std::abs(gap) >= leastBlank * std::max(line.size, next.size);
    line.box |= next.box;
    // The line takes its size and foot from the piece with more letters than all before it
    // together: a large initial of one letter gives way to ten small letters after it. So this
    // must come before the counts are added up.
    if (next.letterCount > line.letterCount) {
        line.size = next.size;
        line.foot = next.foot;
    }
    line.letterCount += next.letterCount;
    line.wordCount += next.wordCount;
}

/// Whether a part begins left of the end of the one that it follows.
bool isMixed(const PageLine& line)
{
    // Letters may overlap a little, so only a step back that is wider than a blank counts.
    const auto isMoved = [](const Part& one, const Part& next) {
        return one.box.right() - next.box.left() > leastBlank * next.size;
    };
    return std::ranges::adjacent_find(line.parts, isMoved) != line.parts.end();
}

/// The line's letters from left to right; none if they overlap, run leftward, or are Chinese.
std::vector<ReadLetter> sortedLetters(const PageLine& line, const PageLetters& page,
                                      const std::vector<Letter>& upright)
{
    std::vector<ReadLetter> letters;
    for (const Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            // One such character is enough to give up the whole line, which the caller then leaves
            // as it is.
            if (runsLeftward(page.text[at]) || fillsSquare(page.text[at].unicode()))
                return {};
            if (!upright[at].box.isNull())
                letters.push_back({upright[at], at});
        }
    }
    return fromTheLeft(letters, page);
}

/// Some letters are drawn after the rest of their line, such as the lowered ones of "XETEX". Puts them where
/// they stand, unless letters stand above each other, as in a formula.
void sortMixedLines(std::vector<PageLine>& lines, const PageLetters& page)
{
    if (std::ranges::none_of(lines, isMixed))
        return;
    // Needed for the whole page, so it is made once, and only if some line is mixed.
    const std::vector<Letter> upright = uprighted(page);
    for (PageLine& line : lines) {
        if (!isMixed(line))
            continue;
        PageLine sorted;
        // The sorted letters may fall into several pieces again, which are put together as
        // `joined` does it. Only the parts are taken over: the line's box, size, foot and counts
        // were already found from the same pieces.
        for (const PageLine& piece : piecesFrom(sortedLetters(line, page, upright), page)) {
            if (sorted.parts.empty())
                sorted = piece;
            else
                append(sorted, piece);
        }
        if (!sorted.parts.empty())
            line.parts = std::move(sorted.parts);
    }
}

} // namespace

std::vector<PageLine> piecesOf(const PageLetters& page, const PdfHabits& habits, const TextEdges& edges)
{
    const std::vector<double> widths = typewriterWidths(page, habits);
    const std::vector<ReadLetter> letters = inReadingOrder(page);
    std::vector<PageLine> pieces = piecesFrom(letters, page, widths, edges);
    // Numbers beside the lines can only be told once there are pieces, so the letters are cut a
    // second time with these numbers known. This must come before the sorting below, as it
    // replaces all the pieces.
    if (const std::set<int> numbers = lineNumbersIn(page, pieces, widths); !numbers.empty())
        pieces = piecesFrom(letters, page, widths, edges, numbers);
    sortEntries(pieces, page);
    placeMarks(pieces, page);
    return pieces;
}

void joinAtWalls(std::vector<PageLine>& pieces, const PageLetters& page)
{
    std::vector<PageLine> others;
    for (PageLine& piece : pieces) {
        // Compares with the line as it has grown so far, so several pieces in a row can be joined.
        // The wall must lie between the two, so the gap is never negative here.
        const auto isBeside = [&](const PageLine& last) {
            const double gap = piece.box.left() - last.box.right();
            return last.kind == piece.kind && !last.isInTable() && !piece.isInTable()
                   && areLevel(last.box, piece.box) && gap < widestBlank * std::max(last.size, piece.size)
                   && hasWallBetween(page, last.box, piece.box);
        };
        if (!others.empty() && isBeside(others.back()))
            append(others.back(), piece);
        else
            others.push_back(std::move(piece));
    }
    pieces = std::move(others);
}

std::vector<PageLine> joined(std::vector<PageLine> pieces, const PageLetters& page, const PdfHabits& habits)
{
    const std::vector<double> widths = typewriterWidths(page, habits);
    std::vector<PageLine> lines;
    // The order must be right before the joining, as each piece is compared only with lines that
    // are already there.
    pieces = inPlace(std::move(pieces));
    for (size_t index = 0; index < pieces.size(); ++index) {
        // Pieces are copied into the lines rather than moved, since `beginsColumn` still looks at
        // all of them for later ones.
        const PageLine& piece = pieces[index];
        // Notes may be drawn before the mark that ends a line and names them.
        const auto last = std::ranges::find(lines.rbegin(), lines.rend(), piece.kind, &PageLine::kind);
        // If lines of another kind came in between, the piece must also begin less than a blank
        // from the line's end, as a mark does that closely follows its word.
        if (last != lines.rend() && continues(*last, piece) && !areCaptions(page, *last, piece)
            && !beginsColumn(pieces, index, page, widths)
            && (last == lines.rbegin()
                || std::abs(piece.box.left() - last->parts.back().box.right()) < leastBlank * last->size))
            append(*last, piece);
        else
            lines.push_back(piece);
    }
    // Only now are the lines complete, and appending may have put parts behind others that stand
    // to their right.
    sortMixedLines(lines, page);
    return lines;
}

// `text` must be that of the whole page, since parts count places in it. The first part needn't
// begin with a letter, as a quotation mark may come before the initial, but it must end with a
// letter or a digit.
bool hasInitial(QStringView text, const PageLine& line)
{
    const Part& first = line.parts.front();
    return line.turns == 0 && line.parts.size() > 1 && first.size > leastInitial * line.size
           && !text[first.start].isLower() && text[first.end - 1].isLetterOrNumber();
}

// Like an initial, but the large first part begins with a symbol or with a character that can't be
// seen.
bool hasIcon(QStringView text, const PageLine& line)
{
    const Part& first = line.parts.front();
    const QChar sign = text[first.start];
    return line.turns == 0 && line.parts.size() > 1 && first.size > leastInitial * line.size
           && (sign.category() == QChar::Symbol_Other || !isVisible(sign));
}

QStringView textOf(const PageLetters& page, const PageLine& line)
{
    // An initial may be drawn elsewhere, and a line that runs leftward may be stored from its end.
    const bool isApart = hasInitial(page.text, line) && std::abs(line.parts[1].start - line.parts[0].end) > 2;
    // Takes the outer two parts by where they are stored, not by where they stand: if the first is
    // at 40 to 45 and the last at 30 to 38, the text is 30 to 45. What the page's text has between
    // them is included. An initial that is stored apart is left out, or all the text from there to
    // its line would come along.
    const auto [first, last] =
        std::ranges::minmax(line.parts[isApart ? 1 : 0], line.parts.back(), {}, &Part::start);
    return QStringView(page.text).sliced(first.start, last.end - first.start);
}

bool hasLetter(const PageLetters& page, const PageLine& line)
{
    return std::ranges::any_of(textOf(page, line), [](QChar each) { return each.isLetter(); });
}

double firstWordWidth(const PageLetters& page, const PageLine& line)
{
    const int start = line.parts.front().start;
    // Nobody breaks a line behind "Mrs." or "St." in a name.
    const auto isTied = [&](int blank) {
        // The length includes the full stop, so "St." and "Mrs." count if a capital follows. The
        // bound at 0 is for places before `start`, as a later part may be stored earlier.
        const QStringView title = QStringView(page.text).sliced(start, std::max(blank - start, 0));
        return title.size() >= 3 && title.size() <= 5 && title.front().isUpper() && title.endsWith(u'.')
               && blank + 1 < page.text.size() && page.text[blank + 1].isUpper();
    };
    // Nor between those that a function takes.
    const auto isWithinBrackets = [&](int end) {
        // In "f(x, y)" the blank after the comma doesn't end the word, as one bracket is still
        // open there.
        const QStringView word = QStringView(page.text).sliced(start, std::max(end - start, 0)).trimmed();
        return word.endsWith(u',') && word.count(u'(') > word.count(u')');
    };
    double right = line.box.left();
    for (const Part& part : line.parts) {
        // A gap between parts ends the word even if the text has no blank there.
        if (part.isAfterBlank && &part != &line.parts.front() && !isWithinBrackets(part.start))
            break;
        for (int at = part.start; at < part.end; ++at) {
            if (page.text[at].isSpace() && !isTied(at) && !isWithinBrackets(at))
                return right - line.box.left();
            // The line's box is upright, so the letter's has to be turned likewise before the two
            // can be compared.
            if (const Letter& letter = page.letters[at]; !letter.box.isNull())
                right = std::max(right, turnedUpright(letter.box, line.turns).right());
            // Such a character ends the word by itself, but only after its own width was added.
            if (fillsSquare(page.text[at].unicode()))
                return right - line.box.left();
        }
    }
    return right - line.box.left();
}

std::vector<double> typewriterWidths(const PageLetters& page, const PdfHabits& habits)
{
    std::vector<double> widths;
    // One width for each of the page's fonts, in their order, since `typewrittenShare` looks them
    // up by a letter's font number. Those that aren't known as typewriter fonts get 0.
    for (const QString& font : page.fonts)
        widths.push_back(font == steppedFont ? steppedWidth : habits.programFonts.value(font));
    return widths;
}

double typewrittenShare(const PageLetters& page, const PageLine& line, const std::vector<double>& widths)
{
    double count = 0, found = 0;
    for (const Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            const Letter& letter = page.letters[at];
            count += letter.box.isNull() ? 0 : 1;
            found += !letter.box.isNull() && letter.font >= 0 && widths[letter.font] > 0 ? 1 : 0;
        }
    }
    // Only letters that have a box count. A line without any gives 0 rather than a division by
    // zero.
    return found / std::max(count, 1.);
}

bool isSameSize(double one, double other, bool isScanned)
{
    // Relative to the larger one: 10 and 10.5 are the same, 10 and 9 only in a scan, where sizes
    // are less exact.
    return std::abs(one - other) < (isScanned ? 0.2 : 0.06) * std::max(one, other);
}

bool isLarger(double one, double other)
{
    return one > other && !isSameSize(one, other);
}

bool shareColumn(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.right(), other.right()) - std::max(one.left(), other.left());
    // Over half of the narrower one must be shared: 60 to 90 lies in the column of 0 to 100. If
    // the two are apart, `shared` is negative and this is false.
    return shared > std::min(one.width(), other.width()) / 2;
}

bool hasWallBetween(const PageLetters& page, const QRectF& left, const QRectF& right)
{
    return std::ranges::any_of(page.walls, [&](const QRectF& wall) {
        // The wall has to pass the middle of the right box in height; one that ends above or below
        // it doesn't separate them.
        const double x = wall.center().x(), y = right.center().y();
        return x > left.right() && x < right.left() && wall.top() < y && wall.bottom() > y;
    });
}

bool isBelow(const PageLine& line, const PageLine& other)
{
    const double shared =
        std::min(line.box.right(), other.box.right()) - std::max(line.box.left(), other.box.left());
    // Any overlap in width is enough, unlike in `shareColumn`, and so is any distance in height.
    return line.turns == other.turns && shared > 0 && line.box.center().y() > other.box.center().y();
}

bool beginTogether(const PageLine& line, const PageLine& other)
{
    return std::abs(line.box.left() - other.box.left()) < line.size / 3;
}

bool isRightBelow(const PageLine& line, const PageLine& previous, bool isScanned)
{
    constexpr double widestPitch = 1.7;
    const double pitch = line.foot - previous.foot;
    return pitch > 0 && pitch < widestPitch * std::max(line.size, previous.size)
           && isSameSize(line.size, previous.size, isScanned);
}

bool goesOnBelow(const PageLine& line, const PageLine& previous)
{
    return line.turns == previous.turns && isRightBelow(line, previous) && beginTogether(line, previous);
}

bool fillsNarrowText(std::span<const PageLine> lines, const QRectF& box)
{
    constexpr double slack = 1, widest = 20; // in points, and in sizes of the type
    constexpr int fewest = 3;
    const auto isGap = [](const Part& part, const Part& next) {
        return next.box.left() - part.box.right() > widestBlank * next.size;
    };
    const auto fillsIt = [&](const PageLine& line) {
        // Both ends must lie within a point of the box's, and with type of size 10 the box must be
        // narrower than 200. A line with a wide gap doesn't count, since it may be a row of a
        // table.
        return std::abs(line.box.left() - box.left()) < slack
               && std::abs(line.box.right() - box.right()) < slack && box.width() < widest * line.size
               && std::ranges::adjacent_find(line.parts, isGap) == line.parts.end();
    };
    return std::ranges::count_if(lines, fillsIt) >= fewest;
}

bool isInNextColumn(const PageLine& line, const PageLine& previous)
{
    // One of the two differences is positive if the lines are apart sideways, so the next column
    // may be on either side. The line must lie wholly above the previous one, as at the top of a
    // new column.
    const double gap =
        std::max(line.box.left() - previous.box.right(), previous.box.left() - line.box.right());
    return line.box.bottom() < previous.box.top() && gap > line.size;
}

bool isInColumnBeside(const PageLine& line, const PageLine& other)
{
    constexpr double leastGap = 3;
    // Not the same both ways: `line` must be the right one of the two.
    return areLevel(line.box, other.box) && line.box.left() - other.box.right() > leastGap * line.size;
}

// The right edge that several lines reach, so that a single line that sticks out doesn't decide.
// `lines` must not be empty.
double edgeOf(std::span<const PageLine> lines)
{
    constexpr size_t several = 3;
    std::vector<double> ends;
    for (const PageLine& line : lines)
        ends.push_back(line.box.right());
    std::ranges::sort(ends, std::greater());
    // From the outermost inward: of 310, 300.05, 300.02 and 300, the last three agree to less than
    // 0.1, so the edge is 300.05. If no three agree, or there are fewer, the outermost end is
    // taken.
    for (size_t first = 0; first + several <= ends.size(); ++first) {
        if (ends[first] - ends[first + several - 1] < 0.1)
            return ends[first];
    }
    return ends.front();
}

bool hasRoomForNext(const PageLetters& page, const std::vector<PageLine>& lines, size_t line, double right)
{
    const PageLine& own = lines[line];
    // `line` must not be the last one. The 0.6 stands for the blank before the word: a line of
    // size 10 that ends at 440 has room for a word 40 wide if `right` is beyond 486. Anything
    // level with the line in that room takes it up.
    return own.box.right() + firstWordWidth(page, lines[line + 1]) + 0.6 * own.size < right
           && std::ranges::none_of(lines, [&](const PageLine& other) {
                  return other.box.left() > own.box.right() && other.box.left() < right
                         && areLevel(other.box, own.box);
              });
}

void markEmptyLines(std::span<PageLine> block, double leastStep)
{
    const auto stepTo = [&](size_t line) { return block[line].box.bottom() - block[line - 1].box.bottom(); };
    // The smallest step counts as the usual one, but steps of half a size or less are left out, as
    // between pieces on about the same level. If none is left, the pitch stays infinite and no
    // line is marked.
    double pitch = std::numeric_limits<double>::infinity();
    for (size_t line = 1; line < block.size(); ++line) {
        if (stepTo(line) > block[line].size / 2)
            pitch = std::min(pitch, stepTo(line));
    }
    // With steps of 12, 12 and 24 and a `leastStep` of 1.5, only the last is over 18. The first
    // line has none before it, so its mark isn't touched.
    for (size_t line = 1; line < block.size(); ++line)
        block[line].isAfterEmptyLine = stepTo(line) > leastStep * pitch;
}

bool hangsBefore(const PageLine& mark, const PageLine& line, double widestGap)
{
    const double gap = line.box.left() - mark.box.right();
    // The mark must end left of the line without touching it. With a `widestGap` of 2 and type of
    // size 10, a number that ends at 50 belongs to text that begins at 62, but not at 70.
    return mark.turns == line.turns && gap > 0 && gap < widestGap * line.size && areLevel(mark.box, line.box);
}

} // namespace formats
