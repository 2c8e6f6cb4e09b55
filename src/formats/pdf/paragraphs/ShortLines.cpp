#include "formats/pdf/paragraphs/ShortLines.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/paragraphs/IndexEntries.h"
#include "formats/pdf/paragraphs/WordLists.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

void partEach(const PageLetters& page, std::vector<PageLine>& lines, size_t first, size_t end)
{
    for (size_t line = first + 1; line < end; ++line)
        lines[line].beginsBlock |= !endsWithinWord(textOf(page, lines[line - 1]));
}

/// In prose, no line has room for the next one's first word. If every third has it, the lines are verse, a
/// program, the answers of an exam or an address, and each is read by itself.
void partIfRoomy(const PageLetters& page, std::vector<PageLine>& lines, size_t first, size_t end)
{
    constexpr size_t fewest = 3;
    constexpr int fewestLetters = 3;
    const auto block = std::span(lines).subspan(first, end - first);
    const auto isOther = [](const PageLine& line) {
        return line.kind != Kind::Text || line.isInTable() || line.letterCount < fewestLetters;
    };
    const auto standTogether = [](const PageLine& line, const PageLine& next) {
        return next.foot - line.foot < 0.9 * line.size; // as the parts of a formula
    };
    if (block.size() < fewest || std::ranges::any_of(block, isOther)
        || std::ranges::adjacent_find(block, standTogether) != block.end())
        return;
    // A caption may be as narrow as its figure, whatever stands above that.
    const size_t top = beginsCaption(textOf(page, lines[first])) ? first : first - std::min<size_t>(first, 1);
    size_t roomy = 0;
    for (size_t line = first; line + 1 < end; ++line) {
        const PageLine &next = lines[line + 1], &previous = lines[std::max(top + 1, line) - 1];
        const double right = std::max(next.box.right(), previous.box.right());
        roomy += hasRoomForNext(page, lines, line, right) ? 1 : 0;
    }
    if (3 * roomy >= block.size() - 1)
        partEach(page, lines, first, end);
}

/// Short lines may begin with any word.
void partShortBlocks(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr int mostLetters = 42;
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        bool isShort = lines[first].letterCount <= mostLetters;
        for (end = first + 1; end < lines.size() && !lines[end].beginsBlock; ++end)
            isShort = isShort && lines[end].letterCount <= mostLetters;
        if (isShort)
            partIfRoomy(page, lines, first, end);
    }
}

/// Nor do sentences go on in lines that stand further apart than theirs, all equally, if some had room.
void partLinesSetApart(const PageLetters& page, std::vector<PageLine>& lines, const LineSteps& steps)
{
    const auto stepTo = [&](size_t line) { return lines[line].foot - lines[line - 1].foot; };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        const auto goesOn = [&](size_t line) {
            return steps.standsApart(line) && std::abs(stepTo(line) - stepTo(first + 1)) < 0.5
                   && std::abs(lines[line].box.left() - lines[first].box.left()) < 1;
        };
        for (end = first + 1; end < lines.size() && goesOn(end);)
            ++end;
        partIfRoomy(page, lines, first, end);
    }
}

bool isBetweenBlocks(const std::vector<PageLine>& lines, size_t line)
{
    return line == 0 || line == lines.size() || lines[line].beginsBlock;
}

/// Whether short lines, of which the longest ends at `edge`, are the entries of a list, such as ingredients:
/// they had room, though they end no sentence. Prose goes on in lower case where it had none.
bool areEntries(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t end,
                double edge)
{
    constexpr int fewest = 4, mostLetters = 30;
    int entries = 0, roomy = 0, goOn = 0;
    for (size_t line = first; line + 1 < end; ++line) {
        const QStringView words = textOf(page, lines[line]).trimmed();
        if (std::max(lines[line].letterCount, lines[line + 1].letterCount) > mostLetters)
            return false;
        if (endsSentence(words))
            continue;
        ++entries;
        if (hasRoomForNext(page, lines, line, edge))
            ++roomy;
        else if (firstSign(textOf(page, lines[line + 1])).isLower())
            ++goOn;
    }
    return entries >= fewest && 3 * (roomy - goOn) >= entries;
}

/// Whether the text below some short lines begins where they do and is far wider. Those beside a picture have
/// more room.
bool areAboveText(const std::vector<PageLine>& lines, size_t first, size_t end, double edge)
{
    const double left = lines[first].box.left();
    return end < lines.size() && lines[end].isPlain() && std::abs(lines[end].box.left() - left) < 1
           && lines[end].box.width() > 3 * (edge - left);
}

/// The longest of short lines below each other, as in a poem or an index, tells how much room others have.
void partShortLinesAtOneEdge(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr int mostLetters = 42, fewestPairs = 4, fewestOfPart = 12;
    constexpr double leastPitch = 0.9, widestPitch = 2.8;
    const auto goOn = [](const PageLine& line, const PageLine& next) {
        const double pitch = (next.foot - line.foot) / line.size;
        const bool areNotes = line.kind == Kind::Margin && next.kind == Kind::Margin;
        return ((line.isPlain() && next.isPlain()) || areNotes)
               && std::max(line.letterCount, next.letterCount) <= mostLetters
               && isSameSize(line.size, next.size) && pitch > leastPitch && pitch < widestPitch
               && beginTogether(line, next);
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        double edge = lines[first].box.right();
        for (end = first + 1; end < lines.size() && goOn(lines[end - 1], lines[end]); ++end)
            edge = std::max(edge, lines[end].box.right());
        int pairs = 0, roomy = 0;
        for (size_t line = first; line + 1 < end; ++line) {
            if (lines[line + 1].beginsBlock)
                continue;
            // Lines that end together are full, beside a picture.
            const bool endTogether = std::abs(lines[line].box.right() - lines[line + 1].box.right()) < 0.1;
            ++pairs;
            roomy += !endTogether && hasRoomForNext(page, lines, line, edge) ? 1 : 0;
        }
        // A few may be those of a column whose text goes on in a wider one.
        const bool isWhole = isBetweenBlocks(lines, first) && isBetweenBlocks(lines, end);
        if (areAboveText(lines, first, end, edge) || areEntries(page, lines, first, end, edge)
            || (pairs >= (isWhole ? fewestPairs : fewestOfPart) && 3 * roomy >= pairs))
            partEach(page, lines, first, end);
    }
}

struct Verses
{
    size_t first = 0, end = 0;
    double edge = 0; ///< where the longest ends
};

/// Whether the verse before a line ends its stanza there, or in the next column, or far in below itself.
bool endsVerses(const std::vector<PageLine>& lines, size_t line)
{
    constexpr double leastIndent = 1.5;
    if (isBetweenBlocks(lines, line) || isInNextColumn(lines[line], lines[line - 1]))
        return true;
    return isBetweenBlocks(lines, line + 1)
           && lines[line].box.left() - lines[line - 1].box.left() > leastIndent * lines[line].size;
}

/// Finds lines that each begin with a capital or a number, as few lines of prose do, and whose longest
/// doesn't end where others of the page do. Pitch and indent are in sizes of the type.
std::vector<Verses> versesIn(const PageLetters& page, const std::vector<PageLine>& lines, double widestPitch,
                             double mostIndent, size_t fewest = 4)
{
    constexpr double leastPitch = 0.9;
    const auto beginsAnew = [&](const PageLine& line) {
        const QChar sign = firstSign(textOf(page, line));
        return line.isPlain() && (sign.isUpper() || sign.isDigit());
    };
    const auto areVerses = [&](const PageLine& line, const PageLine& next) {
        const double pitch = next.foot - line.foot, indent = std::abs(next.box.left() - line.box.left());
        return beginsAnew(line) && beginsAnew(next) && isSameSize(line.size, next.size)
               && pitch > leastPitch * line.size && pitch < widestPitch * line.size
               && indent < mostIndent * line.size;
    };
    std::vector<Verses> all;
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        double edge = lines[first].box.right();
        for (end = first + 1; end < lines.size() && areVerses(lines[end - 1], lines[end]); ++end)
            edge = std::max(edge, lines[end].box.right());
        const auto endsAtEdge = [edge](const PageLine& line) {
            return std::abs(line.box.right() - edge) < 0.1;
        };
        if (end - first >= fewest && isBetweenBlocks(lines, first) && endsVerses(lines, end)
            && std::ranges::count_if(lines, endsAtEdge) <= 2)
            all.push_back({first, end, edge});
    }
    return all;
}

/// Also parts lists, and the numbered lines of a program.
void partVerses(const PageLetters& page, std::vector<PageLine>& lines)
{
    const auto isSpeech = [&](const PageLine& line) { return textOf(page, line).trimmed().startsWith(u'—'); };
    const auto goesOnInSpeech = [&](const PageLine& line, const PageLine& next) {
        return isSpeech(line) && !isSpeech(next) && !next.beginsBlock;
    };
    for (const Verses& stanza : versesIn(page, lines, 1.7, 0.1)) {
        const auto all = std::span(lines).subspan(stanza.first, stanza.end - stanza.first);
        if (std::ranges::adjacent_find(all, goesOnInSpeech) == all.end())
            partIfRoomy(page, lines, stanza.first, stanza.end);
    }
    // In a whole poem, with its indents, it is enough if one line that passes for prose has room for the next
    // one's first word, as far as the page's poems go.
    double edge = std::numeric_limits<double>::lowest();
    for (const Verses& poem : versesIn(page, lines, 2.8, 5)) {
        const double right = std::max(edge, poem.edge);
        const auto isRoomyProse = [&](size_t line) {
            return !lines[line + 1].beginsBlock && hasRoomForNext(page, lines, line, right);
        };
        if (std::ranges::any_of(std::views::iota(poem.first, poem.end - 1), isRoomyProse)) {
            partEach(page, lines, poem.first, poem.end);
            edge = right;
        }
    }
}

/// If half the lines of a poem's stanzas are parted, all are, and so are others of its page that begin at the
/// same edge, even if only two of a stanza are left there.
void partPoems(const PageLetters& page, std::vector<PageLine>& lines)
{
    // No item, speech, single word or line of several sentences.
    static const QRegularExpression verse(R"(^[“’]?\p{L}(?!.*[.!?]\s\p{Lu}).*\s.*[^”]$)");
    const auto isOther = [&](const PageLine& line) {
        return !verse.match(textOf(page, line).trimmed()).hasMatch();
    };
    std::vector<Verses> all = versesIn(page, lines, 2.8, 5, 2);
    std::erase_if(all, [&](const Verses& verses) {
        return std::ranges::any_of(std::span(lines).subspan(verses.first, verses.end - verses.first),
                                   isOther);
    });
    std::vector<PageLine> known;
    for (const Verses& poem : all) {
        int count = 0, parted = 0;
        for (size_t line = poem.first + 1; line < poem.end; ++line) {
            const bool isInStanza = isRightBelow(lines[line], lines[line - 1]);
            count += isInStanza ? 1 : 0;
            parted += isInStanza && lines[line].beginsBlock ? 1 : 0;
        }
        if (count > 2 && 2 * parted >= count)
            known.insert(known.end(), lines.begin() + std::ptrdiff_t(poem.first),
                         lines.begin() + std::ptrdiff_t(poem.end));
    }
    for (const Verses& verses : all) {
        const PageLine& first = lines[verses.first];
        const auto beginsLevel = [&](const PageLine& line) {
            return std::abs(line.box.left() - first.box.left()) < 0.1;
        };
        if (std::ranges::any_of(known, beginsLevel))
            partEach(page, lines, verses.first, verses.end);
    }
}

struct Justified
{
    QRectF box;
    std::ptrdiff_t lineCount = 0; ///< that fill it
};

/// Where the full lines of a page's justified texts stand.
std::vector<Justified> justifiedTexts(const std::vector<PageLine>& lines)
{
    constexpr int fewest = 3;
    std::vector<Justified> found;
    for (const PageLine& line : lines) {
        const auto fills = [&](const QRectF& box) {
            return std::abs(box.left() - line.box.left()) < 1 && std::abs(box.right() - line.box.right()) < 1;
        };
        const auto isFull = [&](const PageLine& other) { return other.isPlain() && fills(other.box); };
        if (!line.isPlain() || std::ranges::any_of(found, fills, &Justified::box))
            continue;
        if (const auto count = std::ranges::count_if(lines, isFull); count >= fewest)
            found.push_back({line.box, count});
    }
    return found;
}

/// The edges of the text around a line, as most of its full ones show, or else those of `other` pages.
TextEdges textAround(const QRectF& line, const std::vector<Justified>& texts, const TextEdges& other)
{
    const auto isAround = [&](const Justified& text) {
        return text.box.left() < line.left() && text.box.right() > line.right();
    };
    auto around = texts | std::views::filter(isAround);
    constexpr double mostInset = 50; // the columns of tables may stand farther in
    if (around.empty())
        return line.left() < other.left + mostInset ? other : TextEdges();
    const QRectF box = std::ranges::max_element(around, {}, &Justified::lineCount)->box;
    return {box.left(), box.right()};
}

/// Parts lines that are set in from justified text, as verses are, and of which each had room for the next
/// one's first word even if they were set in as far on the right.
void partInsetLines(const PageLetters& page, std::vector<PageLine>& lines, const TextEdges& edges)
{
    constexpr size_t fewest = 3;
    const std::vector<Justified> texts = justifiedTexts(lines);
    const auto goesOn = [&](const PageLine& line, const PageLine& previous) {
        return line.isPlain() && isRightBelow(line, previous) && beginTogether(line, previous);
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        for (end = first + 1; end < lines.size() && goesOn(lines[end], lines[end - 1]);)
            ++end;
        if (end - first < fewest || !lines[first].isPlain())
            continue;
        const auto endsTogether = [&](const PageLine& line) {
            return std::abs(line.box.right() - lines[first].box.right()) < 1;
        };
        const TextEdges text = textAround(lines[first].box, texts, edges);
        const double inset = lines[first].box.left() - text.left;
        const auto hasRoom = [&](size_t line) {
            return hasRoomForNext(page, lines, line, text.right - inset);
        };
        const auto all = std::span(lines).subspan(first, end - first - 1);
        if (std::isfinite(inset) && inset > lines[first].size && !std::ranges::all_of(all, endsTogether)
            && std::ranges::all_of(std::views::iota(first, end - 1), hasRoom))
            partEach(page, lines, first, end);
    }
}

} // namespace

void partShortLines(const PageLetters& page, std::vector<PageLine>& lines, const LineSteps& steps,
                    const TextEdges& edges)
{
    partShortLinesAtOneEdge(page, lines);
    partShortBlocks(page, lines);
    partLinesSetApart(page, lines, steps);
    partVerses(page, lines);
    partPoems(page, lines);
    partIndexes(page, lines);
    partWordLists(page, lines);
    partInsetLines(page, lines, edges);
}

void markStanzas(const PageLetters& page, std::vector<PageLine>& lines)
{
    static const QRegularExpression ofAddress(R"([\d@])"), goesOn(R"(\p{L}\s?[,;–—]$)");
    constexpr size_t fewest = 4;
    constexpr double widestPitch = 2.8, mostIndent = 5, leastStep = 1.4;
    const auto isVerse = [&](size_t line) {
        const QStringView words = textOf(page, lines[line]).trimmed();
        return lines[line].isPlain() && isBetweenBlocks(lines, line) && isBetweenBlocks(lines, line + 1)
               && !beginsItem(words) && !words.contains(ofAddress);
    };
    const auto isInPoem = [&](size_t index) {
        const PageLine &line = lines[index], &previous = lines[index - 1];
        const double pitch = line.foot - previous.foot, indent = line.box.left() - previous.box.left();
        return isVerse(index - 1) && isVerse(index) && isSameSize(line.size, previous.size) && pitch > 0
               && pitch < widestPitch * line.size && std::abs(indent) < mostIndent * line.size;
    };
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        for (end = first + 1; end < lines.size() && isInPoem(end);)
            ++end;
        if (end - first < fewest)
            continue;
        const auto poem = std::span(lines).subspan(first, end - first);
        const auto count = std::ranges::count_if(
            poem, [&](const PageLine& line) { return textOf(page, line).trimmed().contains(goesOn); });
        if (4 * size_t(count) >= poem.size())
            markEmptyLines(poem, leastStep);
    }
}

} // namespace formats
