/*
 * Decides which lines of a page belong to a program, and measures their indents and gaps in whole
 * blanks. A first pass over the lines gathers how much of each is typewritten and whether it is a
 * comment, and takes out the hooks of wrapped lines. A second pass weighs each line against its
 * neighbours and against the sentences around it, and sets its kind. Only then are the marked runs
 * split by column and their blanks measured, because that step goes by the kinds and by which
 * lines are rests. The two small tests for single lines share the same widths, where zero stands
 * for a font that is not a typewriter's.
 */
#include "formats/pdf/kinds/ProgramLines.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <ranges>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// How wide a blank is in a program. It may be wider or narrower than a letter, as most indents tell. Those
/// of the rests of lines need not be made of blanks.
double blankWidth(const PageLetters& page, std::span<const PageLine> lines, double left,
                  const std::vector<double>& widths)
{
    // The work below grows with the square of this number, since each indent may be tried against
    // all the others.
    constexpr size_t enough = 100;
    // Not by the type's size, which is only guessed where lines are set tightly. Office programs may set all
    // but a word's last letter a little apart.
    double letterWidth = 1;
    std::vector<double> indents;
    for (const PageLine& line : lines.first(std::min(lines.size(), enough))) {
        if (!line.isRest)
            indents.push_back(line.box.left() - left);
        for (const PageLine::Part& part : line.parts) {
            for (int at = part.start; at < part.end; ++at) {
                const Letter& letter = page.letters[at];
                if (letter.font >= 0 && widths[letter.font] > 0 && !page.spelling.contains(at))
                    letterWidth = std::max(letterWidth, turnedUpright(letter.box, line.turns).width());
            }
        }
    }
    // Adds up how far each indent is from a whole number of blanks, so 0 is a perfect fit.
    const auto misfit = [&](double blank) {
        double sum = 0;
        for (const double indent : indents)
            sum += std::abs(indent / blank - std::round(indent / blank));
        return sum;
    };
    // The widest letter is the first guess, and stays unless an indent suggests a width that fits
    // strictly better. With letters 6 wide and indents of 10 and 20, the misfit is 0.33 + 0.33; 10
    // is about 2 letters, which suggests 5, and that fits both exactly.
    double blank = letterWidth, least = misfit(blank);
    for (const double indent : indents) {
        const double count = std::round(indent / letterWidth);
        // An indent of about one letter would suggest itself as the blank, and one of none would
        // divide by zero, so neither is tried.
        if (const double other = count > 1 ? misfit(indent / count) : least; other < least) {
            blank = indent / count;
            least = other;
        }
    }
    return blank;
}

void setBlanks(const PageLetters& page, std::span<PageLine> lines, const std::vector<double>& widths)
{
    // Rests don't count for the left edge. If there are no other lines, it stays infinite, but
    // then no indent is reckoned from it either.
    double left = std::numeric_limits<double>::infinity();
    for (const PageLine& line : lines)
        left = line.isRest ? left : std::min(left, line.box.left());
    const double blank = blankWidth(page, lines, left, widths);
    for (PageLine& line : lines) {
        line.blankWidth = blank;
        line.indent = line.isRest ? 0 : int(std::lround((line.box.left() - left) / blank));
        for (size_t index = 1; index < line.parts.size(); ++index) {
            const PageLine::Part& last = line.parts[index - 1];
            PageLine::Part& part = line.parts[index];
            const int font = page.letters[last.end - 1].font;
            // Only a gap behind a typewritten letter is counted in blanks. With blanks of 5, a gap
            // of 14 makes 3, and one of 2 still makes 1, so that parts don't run together.
            if (font >= 0 && widths[font] > 0)
                part.blankCount = std::max(int(std::lround((part.box.left() - last.box.right()) / blank)), 1);
        }
    }
}

bool beginsComment(QStringView words)
{
    // The sign has to be the very first thing in the words, as nothing is trimmed here.
    return std::ranges::any_of(std::array{u"#", u"//", u"/*", u"%", u"\"\"\"", u"”””"},
                               [&](const char16_t* sign) { return words.startsWith(QStringView(sign)); });
}

/// TeX may print it before the rest of a program's line.
constexpr QStringView hook = u"↪";

/// Returns whether the line at `index`, below one of a program, had a hook and is such a rest. Elsewhere, the
/// sign may mean anything.
bool takeOutHook(const PageLetters& page, std::vector<PageLine>& lines, size_t index)
{
    // Works on a copy, so that a line whose sign turns out to mean something else keeps it. The
    // caller must ensure that there is a line above.
    PageLine rest = lines[index];
    PageLine::Part& first = rest.parts.front();
    if (!rest.isPlain() || rest.letterCount == hook.size()
        || !QStringView(page.text).sliced(first.start, first.length()).startsWith(hook))
        return false;
    first.start += int(hook.size());
    while (first.length() > 0 && page.text[first.start].isSpace())
        ++first.start;
    if (first.length() == 0)
        rest.parts.erase(rest.parts.begin());
    const QRectF& before = lines[index - 1].box;
    // A line is broken only where its next word had no room. If the line above ends at 300, the
    // first word here is 40 wide and the type's size is 10, then any line of that column that
    // reaches beyond 360 shows that there was room, and the sign is left alone.
    const double end = before.right() + firstWordWidth(page, rest) + 2 * rest.size;
    const auto hadRoom = [&](const PageLine& line) {
        return shareColumn(line.box, before) && line.box.right() > end;
    };
    rest.isRest = std::ranges::none_of(lines, hadRoom);
    if (rest.isRest)
        lines[index] = rest;
    return rest.isRest;
}

/// What of a line is not in a typewriter's font, from the first letter on.
QStringView otherTypeIn(const PageLetters& page, const PageLine& line, const std::vector<double>& widths)
{
    for (const PageLine::Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            const Letter& letter = page.letters[at];
            // What follows is returned up to the end of the line, even if typewritten letters come
            // again. Letters with an empty box don't count.
            if (!letter.box.isNull() && (letter.font < 0 || widths[letter.font] == 0))
                return QStringView(page.text).sliced(at, std::max(line.parts.back().end - at, 0));
        }
    }
    return {};
}

/// Each program's own indents tell how wide its blanks are, in each column that it goes on in.
void setBlanksOfPrograms(const PageLetters& page, std::vector<PageLine>& lines,
                         const std::vector<double>& widths)
{
    // Positions grow downwards, so a line that ends above the top of the one before it has gone on
    // in another column.
    const auto isInNextColumn = [](const PageLine& previous, const PageLine& line) {
        return line.box.bottom() < previous.box.top();
    };
    for (auto first = lines.begin(); first != lines.end();) {
        const auto isOther = [](const PageLine& line) { return line.kind != Kind::Program; };
        first = std::find_if_not(first, lines.end(), isOther);
        const auto last = std::find_if(first, lines.end(), isOther);
        if (first == last)
            break;
        for (auto column = first; column != last;) {
            // This finds the last line of a column, not the first of the next, hence the step
            // onwards.
            const auto above = std::adjacent_find(column, last, isInNextColumn);
            const auto end = above == last ? last : std::next(above);
            setBlanks(page, {column, end}, widths);
            column = end;
        }
        markEmptyLines({first, last}, 1.6);
        first = last;
    }
}

} // namespace

// The piece must begin a whole number of blanks from where the line does, and overlap it from side
// to side. With blanks of 6, a distance of 18 fits, but 21 is 3.5 blanks and doesn't. Without a
// known blank, 0.5 makes the test fail.
bool standsInProgram(const PageLetters& page, const PageLine& piece, const PageLine& line,
                     const std::vector<double>& widths)
{
    const int font = page.letters[piece.parts.front().start].font;
    const double blank = font < 0 ? 0 : widths[font] * piece.size;
    const double indent = blank > 0 ? (piece.box.left() - line.box.left()) / blank : 0.5;
    return std::abs(indent - std::round(indent)) < 0.1 && line.box.left() < piece.box.right()
           && line.box.right() > piece.box.left() && typewrittenShare(page, line, widths) > 0.5;
}

// Looks at the line alone, whereas markPrograms asks its neighbours too.
bool mayBeOfProgram(const PageLetters& page, const PageLine& line, const std::vector<double>& widths)
{
    const QStringView words = textOf(page, line);
    return typewrittenShare(page, line, widths) > 0 || beginsComment(words) || words.startsWith(hook);
}

// Lines that already have another kind keep it, since they get no share and are no comments.
void markPrograms(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
{
    const std::vector<double> widths = typewriterWidths(page, habits);
    const auto widthIn = [&](const PageLine& line) {
        const int font = page.letters[line.parts.front().start].font;
        return font < 0 ? 0 : widths[font];
    };
    constexpr double much = 0.4, almostAll = 0.9;
    // A line goes on with a sentence if it is less than 1.6 sizes below, so up to 16 for type of
    // size 10, and the line before hasn't ended one. The dot of an address may look like such an
    // end.
    const auto isInSentence = [&](const PageLine& previous, const PageLine& line) {
        const double pitch = line.foot - previous.foot;
        const QStringView before = textOf(page, previous).trimmed();
        return previous.isPlain() && previous.turns == line.turns && shareColumn(previous.box, line.box)
               && pitch > 0 && pitch < 1.6 * previous.size
               && (!endsSentence(before) || goesOnInAddress(before, textOf(page, line).trimmed()));
    };
    const auto isInAddress = [&](const PageLine& previous, const PageLine& line) {
        const QStringView before = textOf(page, previous).trimmed();
        return endsInAddress(before) || goesOnInAddress(before, textOf(page, line).trimmed());
    };
    const auto isBroken = [&](const PageLine& line) { return textOf(page, line).endsWith(brokenWord); };
    std::vector<double> shares;
    std::vector<bool> isComment; // in any type, or ends with one
    bool isInComment = false;
    for (size_t index = 0; index < lines.size(); ++index) {
        const bool isBelowProgram = index > 0 && (shares.back() > 0 || isComment.back());
        // Must come before the line's words and share are read, which would otherwise include the
        // hook.
        const bool isHooked = isBelowProgram && takeOutHook(page, lines, index);
        const PageLine& line = lines[index];
        // Where a word goes on in the next line, both lines count as prose, whatever their type.
        const bool isInWord = isBroken(line) || (index > 0 && isBroken(lines[index - 1]));
        const bool isTypewritten = line.isPlain() && widthIn(line) > 0 && !isInWord;
        const QStringView other = otherTypeIn(page, line, widths);
        // A comment that was not closed ends at a gap or at another column all the same.
        isInComment &= index > 0 && isRightBelow(line, lines[index - 1]);
        isComment.push_back(line.isPlain() && (isInComment || isHooked || beginsComment(other)));
        // A line has to begin in a typewriter's font to have any share. Code with a comment in
        // another type behind it then counts in full.
        shares.push_back(!isTypewritten ? 0 : isComment.back() ? 1 : typewrittenShare(page, line, widths));
        isInComment = (isInComment || other.startsWith(u"/*")) && !other.contains(u"*/");
    }
    for (size_t index = 0; index < lines.size(); ++index) {
        // For the first line, index - 1 wraps round to the largest number, which the comparison
        // with the size refuses.
        const auto isProgram = [&](size_t at) { return at < lines.size() && shares[at] > almostAll; };
        const bool isBeside = isProgram(index - 1) || isProgram(index + 1);
        const bool isBetween = isProgram(index - 1) && isProgram(index + 1);
        const bool isInText = index > 0 && isInSentence(lines[index - 1], lines[index]);
        // The program below a sentence may be in smaller type.
        const auto isOfSameProgram = [&](size_t at) {
            return isProgram(at) && isSameSize(lines[at].size, lines[index].size);
        };
        const bool endsAboveProgram = endsSentence(textOf(page, lines[index]).trimmed())
                                      && !isOfSameProgram(index - 1) && !isOfSameProgram(index + 1);
        // A sentence may end with a word of a program in a line of its own, and a reference in an address.
        const bool endsText =
            isInText && (!isBeside || endsAboveProgram)
            && (goesOnBelow(lines[index], lines[index - 1]) || isInAddress(lines[index - 1], lines[index]));
        // Or it begins with some, maybe beside their name in the margin.
        const size_t next = index + 1;
        const bool beginsText = next < lines.size() && shares[next] < much
                                && goesOnLower(textOf(page, lines[next]).trimmed())
                                && isInSentence(lines[index], lines[next]);
        // The less of a line is typewritten, the more its neighbours must tell: above 0.9 it
        // stands by itself, above 0.4 it needs a program on one side, and below that on both. A
        // comment may also follow a line that this loop has just marked, which carries a long one
        // down line by line, so the order from top to bottom matters.
        if ((isProgram(index) && !endsText) || (shares[index] > 0 && isBetween)
            || (shares[index] > much && isBeside && !isInText && !beginsText && !endsAboveProgram)
            || (isComment[index] && (isBeside || (index > 0 && lines[index - 1].kind == Kind::Program))))
            lines[index].kind = Kind::Program;
    }
    setBlanksOfPrograms(page, lines, widths);
}

} // namespace formats
