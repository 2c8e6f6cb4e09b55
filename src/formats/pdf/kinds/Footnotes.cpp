#include "formats/pdf/kinds/Footnotes.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/TextArea.h"
#include "formats/pdf/paragraphs/Paragraphs.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// Whether `line` is right below a title, and no text but the page's head is above, as the affiliations of a
/// paper's authors are. Its abstract may follow in the same type.
bool isRightBelowTitle(const PageLine& line, std::span<const PageLine> above, double bodySize)
{
    const PageLine& last = above.back();
    const double pitch = line.foot - last.foot;
    const auto isText = [&](const PageLine& each) { return isSameSize(each.size, bodySize); };
    return isLarger(last.size, bodySize) && pitch > 0 && pitch < 1.5 * last.size
           && std::ranges::count_if(above, isText) <= 1;
}

/// Some office programs set notes in the type of the text. They are told by their numbers, one of which the
/// text above has too, right behind a word. The sentences of laws have theirs before it.
void markLargeFootnotes(const PageLetters& page, std::vector<PageLine>& lines, double bodySize)
{
    const auto first = std::ranges::find_if(
        lines, [&](const PageLine& line) { return line.isPlain() && !noteNumber(page, line).isEmpty(); });
    // The affiliations of a paper's authors are numbered too, but text in larger type follows.
    const auto isText = [&](const PageLine& line) {
        return line.isPlain()
               && (line.box.top() < first->box.top() - 1
                   || (line.wordCount > 1 && isLarger(line.size, first->size)));
    };
    const auto isNamed = [&](const PageLine& note) {
        const QStringView number = noteNumber(page, note);
        return !number.isEmpty() && std::any_of(lines.begin(), first, [&](const PageLine& line) {
            return std::any_of(line.parts.begin() + 1, line.parts.end(), [&](const PageLine::Part& mark) {
                return !mark.isAfterBlank
                       && QStringView(page.text).sliced(mark.start, mark.length()) == number;
            });
        });
    };
    if (std::any_of(first, lines.end(), isText) || std::none_of(first, lines.end(), isNamed)
        || isRightBelowTitle(*first, {lines.begin(), first}, bodySize))
        return;
    for (PageLine& line : std::ranges::subrange(first, lines.end()))
        line.kind = line.isPlain() ? Kind::Footnote : line.kind;
}

/// Whether a short rule parts a line from the text above, as it does a page's first note. The rest of one
/// that goes on overleaf has no mark of its own, and may be set in.
bool isBelowNoteRule(const PageLetters& page, const std::vector<PageLine>& lines, const PageLine& line,
                     double column)
{
    constexpr double widestGap = 2.5, widestIndent = 3, leastShare = 0.15, largestShare = 0.6;
    return std::ranges::any_of(page.rules, [&](const QRectF& rule) {
        const double gap = (line.foot - rule.bottom()) / line.size;
        const double indent = (line.box.left() - rule.left()) / line.size;
        if (gap < 0.5 || gap > widestGap || indent < -1 || indent > widestIndent
            || rule.width() < leastShare * column || rule.width() > largestShare * column)
            return false;
        const auto beginsWithRule = [&](const PageLine& text) { // unlike what stands in a box
            return std::abs(text.box.left() - rule.left()) < 1;
        };
        const auto isUnderlined = [&](const PageLine& above) {
            return above.foot < line.foot - 1 && rule.top() < above.foot + 0.4 * above.size
                   && shareColumn(above.box, line.box);
        };
        return std::ranges::any_of(lines, beginsWithRule) && std::ranges::none_of(lines, isUnderlined);
    });
}

/// The first word may stand right behind the raised number, which is no part of it.
void partNumbersFromWords(std::vector<PageLine>& lines)
{
    for (PageLine& line : lines) {
        if (line.kind == Kind::Footnote && line.parts.size() > 1
            && isRaisedBeside(line.parts[0], line.parts[1]))
            line.parts[1].isAfterBlank = true;
    }
}

} // namespace

void markFootnotes(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
{
    const auto isSmall = [&](const PageLine& line) {
        return line.isPlain() && isLarger(habits.bodySize, line.size);
    };
    const auto isBelow = [](const PageLine& line, const PageLine& other) {
        return line.box.top() > other.box.center().y() && shareColumn(line.box, other.box);
    };
    const auto isAtFoot = [&](const PageLine& line) {
        return isSmall(line) && std::ranges::none_of(lines, [&](const PageLine& other) {
                   return other.kind == Kind::Text && !isSmall(other) && isBelow(other, line);
               });
    };
    // A line of a note may be nothing but an address, or words of a program.
    const auto isInNote = [&](const PageLine& line) {
        return isAtFoot(line) || (line.kind == Kind::Program && isRightBelow(line, *(&line - 1)));
    };
    const auto endOfText = std::ranges::find_if_not(lines, &PageLine::isText);
    const double column = textAreaOf(page, lines, habits).columnWidth;
    // Those on a paper and its authors may have no mark, but a sentence goes on in the next column or page.
    const auto isInSentence = [&](auto first, auto end) {
        const PageLine& before = *std::prev(first);
        const bool isInFormula = first->wordCount < 3;
        if (isInFormula || !textOf(page, *first).trimmed().front().isUpper()
            || endsSentence(textOf(page, before).trimmed()))
            return false;
        if (end != endOfText)
            return end->box.bottom() < first->box.top() && goesOnLower(textOf(page, *end).trimmed());
        return column > 0 && before.box.width() > 0.8 * column
               && first->box.top() > before.box.bottom() + 1.5 * before.size;
    };
    // The contents may have dots only before the pages of sections, whose type is larger than the chapters'.
    const auto isInContents = [&](auto line) {
        const QStringView words = textOf(page, *line).trimmed();
        return !words.isEmpty() && words.back().isDigit()
               && isEntryOfContents(textOf(page, *std::prev(line)).trimmed());
    };
    for (auto first = lines.begin(); first != lines.end(); ++first) {
        if (first == lines.begin() || !isAtFoot(*first))
            continue;
        const bool isBelowRule = isBelowNoteRule(page, lines, *first, column);
        if ((isSmall(*std::prev(first)) && !isBelowRule) || isInContents(first)
            || isRightBelowTitle(*first, {lines.begin(), first}, habits.bodySize))
            continue;
        // The next column may begin with a heading as small.
        const auto end = std::find_if_not(first, lines.end(), isInNote);
        const bool isMarked =
            isBelowRule || beginsNote(textOf(page, *first)) || !noteNumber(page, *first).isEmpty();
        if (!isMarked && !isInSentence(first, end))
            continue;
        const bool hasTextAbove = std::any_of(lines.begin(), first, [&](const PageLine& line) {
            return line.kind == Kind::Text && !isSmall(line) && isBelow(*first, line);
        });
        if (hasTextAbove)
            std::for_each(first, end, [](PageLine& line) { line.kind = Kind::Footnote; });
        first = std::prev(end);
    }
    if (std::ranges::none_of(lines, [](const PageLine& line) { return line.kind == Kind::Footnote; }))
        markLargeFootnotes(page, lines, habits.bodySize);
    partNumbersFromWords(lines);
}

} // namespace formats
