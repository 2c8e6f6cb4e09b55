#include "formats/pdf/LineKinds.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Paragraphs.h"
#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

/// Where the lines of the page's text begin and end, at the outermost but for what reaches into the margin.
struct TextArea
{
    double left = -std::numeric_limits<double>::infinity();
    double right = std::numeric_limits<double>::infinity();
    double columnWidth = 0; ///< 0 if the page has too little text to tell
};

/// Notes are narrower than the text's columns, in parts of whose width this is.
constexpr double widestNote = 0.5;

/// How far each row of the page's tables reaches.
std::vector<QRectF> tableRows(const std::vector<PageLine>& lines)
{
    std::map<int, QRectF> rows;
    for (const PageLine& line : lines) {
        if (line.isInTable())
            rows[line.cell.row] |= line.box;
    }
    const auto boxes = rows | std::views::values;
    return {boxes.begin(), boxes.end()};
}

/// Whether `line` begins right below `heading`, whose type is larger, also than that of the text. A chapter's
/// number has fewer letters.
bool isHeadingOver(const PageLine& line, const PageLine& heading, double bodySize)
{
    constexpr int leastLetters = 4;
    return heading.isPlain() && line.isPlain() && heading.letterCount >= leastLetters
           && std::abs(line.box.left() - heading.box.left()) < 1 && line.box.top() > heading.box.center().y()
           && isLarger(heading.size, bodySize) && isLarger(heading.size, line.size);
}

/// As much of a row as most of those above and below it take up, too. An address, a heading or a table may
/// reach out of their column.
QRectF withoutOverhang(const QRectF& row, const std::vector<QRectF>& rows)
{
    constexpr double mostOutside = 0.2;
    std::vector<double> lefts, rights;
    for (const QRectF& other : rows) {
        if (row.left() < other.right() && other.left() < row.right()) {
            lefts.push_back(other.left());
            rights.push_back(other.right());
        }
    }
    return {QPointF(std::max(row.left(), quantile(lefts, mostOutside)), row.top()),
            QPointF(std::min(row.right(), quantile(rights, 1 - mostOutside)), row.bottom())};
}

bool hasLetter(const PageLetters& page, const PageLine& line)
{
    return std::ranges::any_of(textOf(page, line), [](QChar each) { return each.isLetter(); });
}

/// Whether there are notes on the left or right of the text, which are narrow and in smaller type, and little
/// else. On the left, it may be a program's short lines, or the numbers of its lines.
bool hasNotesBeside(const PageLetters& page, const std::vector<PageLine>& lines, const TextArea& area,
                    double bodySize)
{
    const auto beginsAsText = [&](const PageLine& line) {
        return std::ranges::any_of(lines, [&](const PageLine& other) {
            return std::abs(other.box.left() - line.box.left()) < 0.5 && other.box.right() > area.left
                   && isSameSize(other.size, line.size);
        });
    };
    std::array<int, 2> notes{}, others{}; // on the left and on the right
    for (const PageLine& line : lines) {
        const bool isOnLeft = line.box.right() < area.left;
        const bool isOnRight = line.box.left() > area.right;
        if (!line.isPlain() || !(isOnLeft || isOnRight))
            continue;
        const bool mayBeOfProgram = isOnLeft && (!hasLetter(page, line) || beginsAsText(line));
        const bool isNote = isLarger(bodySize, line.size) && !mayBeOfProgram
                            && line.box.width() < widestNote * area.columnWidth;
        ++(isNote ? notes : others)[isOnRight];
    }
    return notes[0] > 2 * others[0] || notes[1] > 2 * others[1];
}

TextArea textAreaOf(const PageLetters& page, const std::vector<PageLine>& lines, const PdfHabits& habits)
{
    constexpr int leastWords = 4;
    constexpr size_t leastLines = 3;
    const auto isProse = [&](const PageLine& line) {
        return line.isPlain() && line.wordCount >= leastWords && isSameSize(line.size, habits.bodySize);
    };
    std::vector<double> widths;
    for (const PageLine& line : lines) {
        if (isProse(line))
            widths.push_back(line.box.width());
    }
    if (widths.size() < leastLines)
        return {};
    TextArea area{std::numeric_limits<double>::infinity(), -std::numeric_limits<double>::infinity(),
                  quantile(widths, 0.75)};
    const auto takeIn = [&](const QRectF& box) {
        area.left = std::min(area.left, box.left());
        area.right = std::max(area.right, box.right());
    };
    std::vector<QRectF> rows = tableRows(lines);
    std::erase_if(rows, [&](const QRectF& row) { return row.width() <= area.columnWidth * widestNote; });
    for (const PageLine& line : lines) {
        if (isProse(line) && line.box.width() > area.columnWidth * 0.6)
            rows.push_back(line.box);
    }
    for (const QRectF& row : rows)
        takeIn(withoutOverhang(row, rows));
    if (!hasNotesBeside(page, lines, area, habits.bodySize))
        std::ranges::for_each(rows, takeIn);
    // A column of references may be in smaller type, and so may what a program printed. Where programs fill
    // most of a file, their type passes for that of the text, which is larger.
    const std::vector<double> typewriter = typewriterWidths(page, habits);
    std::vector<QRectF> onLeft, onRight;
    std::vector<double> endsInLargerType;
    for (const PageLine& line : lines) {
        const bool isOnLeft = line.box.right() < area.left;
        const bool isOnRight = line.box.left() > area.right;
        if (line.isPlain() && line.box.width() > area.columnWidth * widestNote && (isOnLeft || isOnRight)
            && (line.wordCount >= leastWords || typewrittenShare(page, line, typewriter) > 0.5))
            (isOnLeft ? onLeft : onRight).push_back(line.box);
        if (line.isPlain() && line.box.width() > area.columnWidth && line.wordCount >= leastWords
            && isLarger(line.size, habits.bodySize))
            endsInLargerType.push_back(line.box.right());
    }
    for (const std::vector<QRectF>& column : {onLeft, onRight}) {
        if (column.size() >= leastLines)
            std::ranges::for_each(column, takeIn);
    }
    if (endsInLargerType.size() >= leastLines)
        area.right = std::max(area.right, std::ranges::max(endsInLargerType));
    // One of mere lists has headings that no note has.
    for (size_t index = 1; index < lines.size(); ++index) {
        const PageLine& heading = lines[index - 1];
        if (!isHeadingOver(lines[index], heading, habits.bodySize)
            || typewrittenShare(page, heading, typewriter) >= 0.5)
            continue;
        area.left = std::min(area.left, heading.box.left());
        if (heading.box.left() > area.right)
            area.right = heading.box.right();
    }
    return area;
}

bool isPageNumber(QStringView words)
{
    static const QRegularExpression number("^(\\p{Nd}+|[ivxlc]+)$");
    return number.match(words.trimmed()).hasMatch();
}

/// Where the numbers and signs of items and headings begin, which hang to the left of their words. Bare
/// numbers may count the lines of a program, but not if sections are numbered by them.
std::vector<double> hangingEdges(const PageLetters& page, const std::vector<PageLine>& lines, double bodySize)
{
    static const QRegularExpression section(R"(^([A-Z]|\p{Nd}+)(\.\p{Nd}+)+$)");
    constexpr int longest = 8;
    std::vector<double> edges;
    std::multimap<QString, double> numbers;
    QSet<QString> chapters;
    for (size_t index = 0; index + 1 < lines.size(); ++index) {
        const PageLine &line = lines[index], &next = lines[index + 1];
        if (line.wordCount != 1 || line.letterCount > longest)
            continue;
        const QString mark = textOf(page, line).toString().remove(u' '); // none is seen
        const bool isSection = section.match(mark).hasMatch();
        if (isSection)
            chapters.insert(mark.section(u'.', 0, 0));
        if (!hangsBefore(line, next, 4) || !hasLetter(page, next))
            continue;
        if (isSection || beginsItem(mark + u' ') || (isDigits(mark) && isLarger(next.size, bodySize)))
            edges.push_back(line.box.left());
        else
            numbers.emplace(mark, line.box.left());
    }
    for (const auto& [number, edge] : numbers) {
        if (chapters.contains(number))
            edges.push_back(edge);
    }
    return edges;
}

/// Whether a typewritten piece stands right above or below letters or blanks of a program's `line`.
bool standsInProgram(const PageLetters& page, const PageLine& piece, const PageLine& line,
                     const std::vector<double>& widths)
{
    const int font = page.letters[piece.parts.front().start].font;
    const double blank = font < 0 ? 0 : widths[font] * piece.size;
    const double indent = blank > 0 ? (piece.box.left() - line.box.left()) / blank : 0.5;
    return std::abs(indent - std::round(indent)) < 0.1 && line.box.left() < piece.box.right()
           && line.box.right() > piece.box.left() && typewrittenShare(page, line, widths) > 0.5;
}

/// Whether a piece begins a row of what a program printed, as a name or number does. A longer line that
/// begins at the same edge reaches over the gap behind it, and the rest of the row keeps to its letter grid.
bool beginsPrintedRow(const PageLetters& page, const std::vector<PageLine>& lines, const PageLine& piece,
                      const std::vector<double>& widths)
{
    return std::ranges::any_of(lines, [&](const PageLine& rest) {
        return rest.isPlain() && areLevel(piece.box, rest.box) && piece.box.right() < rest.box.left()
               && isSameSize(piece.size, rest.size) && std::ranges::any_of(lines, [&](const PageLine& line) {
                      return std::abs(line.box.left() - piece.box.left()) < 0.5
                             && standsInProgram(page, piece, line, widths)
                             && standsInProgram(page, rest, line, widths);
                  });
    });
}

/// Whether a typewritten piece belongs to a program that reaches from the text into the margin. Unlike the
/// names there, it has no text beside it.
bool isOfWideProgram(const PageLetters& page, const std::vector<PageLine>& lines, const PageLine& piece,
                     const TextArea& area, const std::vector<double>& widths)
{
    const auto isTypewritten = [&](const PageLine& line) {
        return typewrittenShare(page, line, widths) >= 0.5;
    };
    const auto isTextBeside = [&](const PageLine& other) {
        return other.isPlain() && areLevel(other.box, piece.box) && !isTypewritten(other);
    };
    const auto isLonger = [&](const PageLine& line) {
        constexpr double mostOfName = 5; // that reaches into the text, in sizes of its type
        return line.box.right() > area.left + mostOfName * line.size
               && standsInProgram(page, piece, line, widths);
    };
    const auto isBefore = [&](const PageLine& line) {
        return line.box.right() < piece.box.left() && areLevel(line.box, piece.box) && isTypewritten(line);
    };
    const bool isOnRight = piece.box.left() > area.left;
    return std::ranges::none_of(lines, isTextBeside)
           && (isOnRight ? std::ranges::any_of(lines, isBefore) : std::ranges::any_of(lines, isLonger));
}

void setKind(std::vector<PageLine>& lines, size_t first, size_t end, Kind kind)
{
    for (; first < end; ++first)
        lines[first].kind = kind;
}

/// Whether `line` stands right below `previous` and begins at the same edge.
bool goesOnBelow(const PageLine& previous, const PageLine& line)
{
    return line.turns == previous.turns && isRightBelow(line, previous)
           && std::abs(line.box.left() - previous.box.left()) < line.size / 3;
}

/// Whether nothing stands beside a line, and the next one right below it.
bool standsInRowAbove(const std::vector<PageLine>& lines, size_t index)
{
    const PageLine& line = lines[index];
    return index + 1 < lines.size() && lines[index + 1].turns == line.turns
           && isRightBelow(lines[index + 1], line) && std::ranges::none_of(lines, [&](const PageLine& other) {
                  return &other != &line && areLevel(other.box, line.box);
              });
}

/// Paragraphs may be numbered as the entries of contents are, but their lines fill the column, without dots
/// that lead on.
bool fillsColumn(const PageLetters& page, const PageLine& line, const TextArea& area)
{
    static const QRegularExpression dots(R"(\.\s?\.$)");
    const QStringView text = textOf(page, line).trimmed();
    return line.wordCount > 4 && line.box.right() > area.right - line.size && !text.contains(dots)
           && !isEntryOfContents(text);
}

/// Whether a short piece was drawn with others that stand beside it, as those of a table's row are.
/// The words of a narrow note may be set as far apart, but beside a full line of the text.
bool isInRow(const PageLetters& page, const std::vector<PageLine>& lines, size_t index, const TextArea& area)
{
    constexpr size_t leastPieces = 3;
    const auto goesOn = [&](const PageLine& line, const PageLine& next) {
        return line.isPlain() && next.isPlain() && areLevel(line.box, next.box)
               && line.box.right() < next.box.left()
               && std::max(line.box.width(), next.box.width()) < area.columnWidth / 2;
    };
    size_t first = index, last = index;
    while (first > 0 && goesOn(lines[first - 1], lines[first]))
        --first;
    while (last + 1 < lines.size() && goesOn(lines[last], lines[last + 1]))
        ++last;
    const bool isBesideText = first > 0 && areLevel(lines[first - 1].box, lines[first].box)
                              && fillsColumn(page, lines[first - 1], area);
    return last - first + 1 >= leastPieces && !isBesideText;
}

/// As a formula has, and as the marks for an exam's question are: "(2.1)", "[6 marks]".
bool isNumberInBrackets(QStringView text)
{
    static const QRegularExpression number(R"(^[(\[]\d+(\.\d+)*(\s\p{L}+)?[)\]]$)");
    return number.match(text.trimmed()).hasMatch();
}

/// Whether a line has so many letters side by side as few parts of a formula do.
bool isSentence(QStringView line)
{
    constexpr int leastPairs = 20;
    static const QRegularExpression pair("\\p{L}{2}");
    return line.count(pair) >= leastPairs;
}

/// Whether what stands at the end of a line would cut a sentence in two.
bool isBesideSentence(const PageLetters& page, const std::vector<PageLine>& lines, const PageLine& note,
                      const TextArea& area)
{
    const auto goesOn = [&](const PageLine& line) {
        return fillsColumn(page, line, area) || std::ranges::any_of(lines, [&](const PageLine& next) {
                   const QStringView text = textOf(page, next).trimmed();
                   return shareColumn(next.box, line.box) && isRightBelow(next, line) && goesOnLower(text)
                          && !beginsItem(text);
               });
    };
    return std::ranges::any_of(lines, [&](const PageLine& line) {
        const QStringView text = textOf(page, line).trimmed();
        return areLevel(line.box, note.box) && isSentence(text) && !endsSentence(text) && goesOn(line);
    });
}

/// As many as there are of contents, at least, or of a table's rows.
constexpr int leastEntries = 3;

/// Whether most of what stands to the left of the text begins a row of a table. The number of a program's
/// line doesn't, nor does a name that ends before one.
bool beginRows(const std::vector<size_t>& notes, const PageLetters& page, const std::vector<PageLine>& lines,
               const TextArea& area)
{
    constexpr int fewest = 6;                    // a note may stand beside a short list
    const auto startsOnLeft = [&](size_t note) { // behind no other
        const auto isBefore = [&](size_t other) {
            return lines[other].box.right() < lines[note].box.left()
                   && areLevel(lines[other].box, lines[note].box);
        };
        return lines[note].box.left() <= area.left && std::ranges::none_of(notes, isBefore);
    };
    double edge = area.left;
    for (const size_t note : notes)
        edge = std::min(edge, lines[note].box.left());
    const auto beginsRow = [&](size_t note) {
        const PageLine& first = lines[note];
        const auto isRest = [&](const PageLine& line) {
            return line.isPlain() && line.box.left() > first.box.right() && areLevel(line.box, first.box)
                   && !fillsColumn(page, line, area);
        };
        return first.box.left() < edge + 1 && hasLetter(page, first) && std::ranges::any_of(lines, isRest);
    };
    const auto begun = std::ranges::count_if(notes, beginsRow);
    return begun >= fewest && 2 * begun > std::ranges::count_if(notes, startsOnLeft);
}

/// Whether what stands beside the text is a part of it, such as the cells of a spreadsheet: if it is more
/// than the text, in the same type, or if most of what stands on the right ends a row.
bool areCells(const std::vector<size_t>& notes, const PageLetters& page, const std::vector<PageLine>& lines,
              const TextArea& area, double bodySize)
{
    const auto isInTextsType = [&](size_t note) { return isSameSize(lines[note].size, bodySize); };
    const auto isOnRight = [&](size_t note) { return lines[note].box.left() > area.left; };
    const auto isBehindLast = [&](size_t index) {
        constexpr double widestGap = 100;
        return index > 0 && hangsBefore(lines[index - 1], lines[index], widestGap);
    };
    // Some notes are drawn before the rest of the line that they stand beside.
    const auto isAmidLine = [&](size_t note) {
        return std::ranges::any_of(lines, [&](const PageLine& rest) {
            return rest.isPlain() && areLevel(rest.box, lines[note].box)
                   && rest.box.left() > lines[note - 1].box.right()
                   && rest.box.right() < lines[note].box.left();
        });
    };
    const auto endsRow = [&](size_t note) {
        while (isBehindLast(note) && std::ranges::binary_search(notes, note - 1))
            --note;
        return isBehindLast(note) && isSameSize(lines[note].size, lines[note - 1].size) && !isAmidLine(note)
               && !fillsColumn(page, lines[note - 1], area) && !isNumberInBrackets(textOf(page, lines[note]));
    };
    const auto rows = std::ranges::count_if(notes, endsRow);
    return 2 * std::ranges::count_if(notes, isInTextsType) > std::ranges::count_if(lines, &PageLine::isPlain)
           || (rows >= leastEntries && 2 * rows > std::ranges::count_if(notes, isOnRight));
}

/// Whether no other text stands beside a line.
bool isOnlyOne(const std::vector<PageLine>& lines, const PageLine& line)
{
    return std::ranges::none_of(lines, [&](const PageLine& other) {
        return &other != &line && other.isPlain() && areLevel(other.box, line.box);
    });
}

/// Whether what stands to the left of the text is a heading, or a glossary's term. Unlike a note, it has a
/// line of its own. If it stands further away, its type or number tells, but a label may have several lines.
bool isShortHeading(const PageLetters& page, const std::vector<PageLine>& lines, const PageLine& line,
                    double edge, double bodySize)
{
    static const QRegularExpression section(R"(^\p{Nd}+(\.\p{Nd}+)+\s)");
    const auto isNext = [&](const PageLine& other) {
        return shareColumn(other.box, line.box) && (isRightBelow(other, line) || isRightBelow(line, other));
    };
    const bool isNear = line.box.right() > edge - line.size;
    const bool isHeading = isLarger(line.size, bodySize) || section.match(textOf(page, line)).hasMatch();
    return line.box.left() < edge && isOnlyOne(lines, line)
           && (isNear || (isHeading && std::ranges::none_of(lines, isNext)));
}

/// Whether some words stand as far behind their line as others do behind lines that begin where that does,
/// but end elsewhere. Notes begin below each other.
bool isRemark(const std::vector<PageLine>& lines, size_t index)
{
    constexpr int fewest = 3;
    const auto isBehindLine = [&](size_t line) { return areLevel(lines[line].box, lines[line - 1].box); };
    const auto gapBefore = [&](size_t line) { return lines[line].box.left() - lines[line - 1].box.right(); };
    const auto isAnother = [&](size_t other) {
        return isBehindLine(other) && isSameSize(lines[other].size, lines[index].size)
               && std::abs(lines[other - 1].box.left() - lines[index - 1].box.left()) < 0.5
               && std::abs(gapBefore(other) - gapBefore(index)) < 0.5
               && std::abs(lines[other].box.left() - lines[index].box.left()) > lines[index].size;
    };
    return index > 0 && isBehindLine(index) && gapBefore(index) > 0
           && std::ranges::count_if(std::views::iota(size_t(1), lines.size()), isAnother) >= fewest;
}

/// How wide a blank is in a program. It may be wider or narrower than a letter, as most indents tell. Those
/// of the rests of lines need not be made of blanks.
double blankWidth(const PageLetters& page, std::span<const PageLine> lines, double left,
                  const std::vector<double>& widths)
{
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
    const auto misfit = [&](double blank) {
        double sum = 0;
        for (const double indent : indents)
            sum += std::abs(indent / blank - std::round(indent / blank));
        return sum;
    };
    double blank = letterWidth, least = misfit(blank);
    for (const double indent : indents) {
        const double count = std::round(indent / letterWidth);
        if (const double other = count > 1 ? misfit(indent / count) : least; other < least) {
            blank = indent / count;
            least = other;
        }
    }
    return blank;
}

void setBlanks(const PageLetters& page, std::span<PageLine> lines, const std::vector<double>& widths)
{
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
            if (font >= 0 && widths[font] > 0)
                part.blankCount = std::max(int(std::lround((part.box.left() - last.box.right()) / blank)), 1);
        }
    }
}

/// Whether no other line stands right above or below it, as they do in a column of text.
bool isAlone(const std::vector<PageLine>& lines, size_t line)
{
    const QRectF& box = lines[line].box;
    const auto isNextTo = [&](const QRectF& next) {
        const double gap = std::max(box.top() - next.bottom(), next.top() - box.bottom());
        return shareColumn(box, next) && !areLevel(box, next)
               && gap < 0.8 * std::min(box.height(), next.height());
    };
    return !(line > 0 && isNextTo(lines[line - 1].box))
           && !(line + 1 < lines.size() && isNextTo(lines[line + 1].box));
}

/// Whether the first and the last of some lines are of two columns of a slide, with nothing between them.
bool areColumns(const PageLetters& page, std::span<const PageLine> lines)
{
    const PageLine &first = lines.front(), &last = lines.back();
    const double middle = (first.box.right() + last.box.left()) / 2;
    return page.slideWidth > 0 && isInColumnBeside(last, first)
           && std::ranges::none_of(lines, [=](const PageLine& line) {
                  return line.box.left() < middle && line.box.right() > middle;
              });
}

/// Whether the lines from `first` to `last` are parts of one formula, or at least of one row.
bool isFormula(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t last)
{
    constexpr double mostLines = 4; // above or below its middle
    const QRectF &box = lines[first].box, &end = lines[last].box;
    const std::span parts = std::span(lines).subspan(first, last - first + 1);
    const auto mayBePart = [&](const PageLine& part) {
        const double off = std::abs(part.box.center().y() - box.center().y());
        return part.isPlain() && part.turns == lines[first].turns && !beginsCaption(textOf(page, part))
               && off < (isSentence(textOf(page, part)) ? 0.3 * box.height()
                                                        : mostLines * std::min(box.height(), end.height()));
    };
    return areLevel(box, end) && !areColumns(page, parts) && (isAlone(lines, first) || isAlone(lines, last))
           && std::ranges::all_of(parts, mayBePart);
}

/// Whether the line at `next` stands as far below a formula's first part as others stand above that.
bool endsFormula(const PageLetters& page, const std::vector<PageLine>& lines, size_t first, size_t next)
{
    const auto middle = [&](size_t line) { return lines[line].box.center().y(); };
    double top = middle(first);
    for (size_t part = first; part < next; ++part)
        top = std::min(top, middle(part));
    const double fall = middle(next) - middle(first);
    return lines[next].isPlain() && lines[next].turns == lines[first].turns && fall > 0
           && fall < middle(first) - top + lines[next].size / 2 && !isSentence(textOf(page, lines[next]));
}

} // namespace

/// Notes stand beside the text, in a strip that is narrower than its columns. The page numbers of printed
/// contents stand there too, and so do the numbers of items, headings and formulas.
void markMargin(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                const TextEdges& edges)
{
    const TextArea area = textAreaOf(page, lines, habits);
    if (area.columnWidth == 0)
        return;
    const std::vector<double> hanging = hangingEdges(page, lines, habits.bodySize);
    // Where most lines of a program are indented, its brackets hang beside them.
    static const QRegularExpression brackets(R"(^[^\p{L}\p{N}]*[(){}%+][^\p{L}\p{N}]*$)");
    const std::vector<double> widths = typewriterWidths(page, habits);
    const auto isOfProgram = [&](const PageLine& line) {
        return typewrittenShare(page, line, widths) > 0.5
               && (textOf(page, line).contains(brackets) || isOfWideProgram(page, lines, line, area, widths));
    };
    // Of a slide, whose items may have their numbers in smaller type.
    const auto isOfSidebar = [&](const PageLine& line) {
        const auto isItem = [&](const PageLine& other) { return hangsBefore(line, other, 2); };
        return isLarger(habits.bodySize, line.size)
               && !(isDigits(textOf(page, line).trimmed()) && std::ranges::any_of(lines, isItem));
    };
    const auto isFormulasNumber = [&](const PageLine& line) {
        return isNumberInBrackets(textOf(page, line)) && !isBesideSentence(page, lines, line, area);
    };
    const auto isBeside = [&](const PageLine& line) {
        // A short word may end a line that reaches further than others.
        const double slack = std::min(line.size, line.box.width()) / 3;
        return line.isPlain() && line.box.width() < widestNote * area.columnWidth
               && (page.slideWidth == 0 || isOfSidebar(line))
               && (line.box.left() > area.right - slack || line.box.right() < area.left + slack)
               && std::ranges::none_of(
                   hanging, [&](double edge) { return std::abs(edge - line.box.left()) < line.size / 3; })
               && !isFormulasNumber(line) && !isOfProgram(line);
    };
    const auto isEntrysNumber = [&](size_t index) {
        return index > 0 && isPageNumber(textOf(page, lines[index])) && !isBeside(lines[index - 1])
               && areLevel(lines[index - 1].box, lines[index].box)
               && lines[index - 1].box.left() < lines[index].box.left();
    };
    const auto isChaptersNumber = [&](size_t index) {
        return index + 2 < lines.size() && isPageNumber(textOf(page, lines[index]))
               && hangsBefore(lines[index], lines[index + 1], 4) && isEntrysNumber(index + 2);
    };
    const auto isProse = [&](const PageLine& line) { return fillsColumn(page, line, area); };
    std::vector<size_t> notes;
    // As the charge of an ion that ends the longest line, or an entry among the notes below a poem.
    const auto touchesText = [&](size_t index) {
        constexpr double widestBetweenEntries = 3;
        if (index == 0 || (!notes.empty() && notes.back() == index - 1))
            return false;
        const PageLine &line = lines[index], &last = lines[index - 1];
        const bool areEntries = isLarger(habits.bodySize, line.size) && isSameSize(line.size, last.size);
        const double gap = (line.box.left() - last.box.right()) / line.size;
        return gap > -1 && gap < (areEntries ? widestBetweenEntries : leastBlank)
               && line.box.top() < last.box.bottom() && line.box.bottom() > last.box.top();
    };
    // Where most lines are indented, the last one of a paragraph may be shorter than the indent. Nothing
    // stands beside it.
    const auto endsParagraph = [&](size_t index) {
        constexpr double widestIndent = 3;
        if (index == 0 || !isProse(lines[index - 1]) || !isRightBelow(lines[index], lines[index - 1])
            || (index + 1 < lines.size() && areLevel(lines[index].box, lines[index + 1].box)))
            return false;
        const double indent = lines[index - 1].box.left() - lines[index].box.left();
        return indent > 0 && indent < widestIndent * lines[index].size
               && goesOnLower(textOf(page, lines[index]).trimmed());
    };
    int entries = 0;
    for (size_t first = 0, end = 0; first < lines.size(); first = end) {
        end = first + 1;
        while (end < lines.size() && goesOnBelow(lines[end - 1], lines[end]))
            ++end;
        if (touchesText(first) || endsParagraph(first) || isRemark(lines, first)
            || (end == first + 1 && isShortHeading(page, lines, lines[first], area.left, habits.bodySize))
            || !std::all_of(lines.begin() + std::ptrdiff_t(first), lines.begin() + std::ptrdiff_t(end),
                            isBeside))
            continue;
        for (size_t index = first; index < end; ++index) {
            notes.push_back(index);
            entries += isEntrysNumber(index) && !isProse(lines[index - 1]) ? 1 : 0;
        }
    }
    if (areCells(notes, page, lines, area, habits.bodySize) || beginRows(notes, page, lines, area))
        return;
    std::erase_if(notes, [&](size_t index) {
        return lines[index].box.left() > area.left && isInRow(page, lines, index, area);
    });
    const auto end = std::ranges::partition(notes, [&](size_t index) {
                         return lines[index].box.left() < area.left;
                     }).begin();
    const std::span<const size_t> onLeft(notes.begin(), end);
    // A list may have its terms there, each right before what is said of it, and never amid a sentence. Some
    // stand in a row above that. There, and where other lines begin at their edge, on this page or on others,
    // they may be further away.
    const auto beginsAtEdge = [&](const PageLine& line) {
        return line.isPlain() && std::abs(line.box.left() - lines[onLeft.front()].box.left()) < 0.5;
    };
    const auto isAbove = [&](size_t index) { return standsInRowAbove(lines, index); };
    const bool areWithinText = std::isfinite(edges.left) && std::ranges::all_of(onLeft, [&](size_t index) {
                                   return lines[index].box.left() > edges.left - 1;
                               });
    const bool isEdgeOfText =
        !onLeft.empty()
        && (areWithinText
            || (std::ranges::all_of(onLeft, [&](size_t index) { return beginsAtEdge(lines[index]); })
                && (std::ranges::any_of(onLeft, isAbove)
                    || std::ranges::count_if(lines, beginsAtEdge) > std::ssize(onLeft))));
    const auto isTerm = [&](size_t index) {
        static const QRegularExpression number(R"(^\P{L}*\p{Nd}\P{L}*$)");
        const double widestGap = textOf(page, lines[index]).trimmed().endsWith(u':') ? 10
                                 : isEdgeOfText                                      ? 5
                                                                                     : 1.5;
        return index + 1 < lines.size()
               && (hangsBefore(lines[index], lines[index + 1], widestGap) || (isEdgeOfText && isAbove(index)))
               && !(index > 0 && isProse(lines[index - 1])
                    && goesOnLower(textOf(page, lines[index + 1]).trimmed()))
               && !textOf(page, lines[index]).contains(number);
    };
    if ((onLeft.size() > 1 || isEdgeOfText) && std::ranges::all_of(onLeft, isTerm))
        notes.erase(notes.begin(), end);
    for (const size_t index : notes) {
        if (entries < leastEntries || !(isEntrysNumber(index) || isChaptersNumber(index)))
            lines[index].kind = Kind::Margin;
    }
    for (const size_t index : notes) {
        if (beginsPrintedRow(page, lines, lines[index], widths))
            lines[index].kind = Kind::Text;
    }
}

void markLabelsWithinWords(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr double widestGap = 4;
    const auto countFrom = [&](double left) {
        return std::ranges::count_if(
            lines, [=](const PageLine& line) { return std::abs(line.box.left() - left) < 0.5; });
    };
    for (size_t index = 1; index + 1 < lines.size(); ++index) {
        const PageLine &previous = lines[index - 1], &rest = lines[index + 1];
        PageLine& label = lines[index];
        const bool isWithinWord = previous.isPlain() && label.isPlain() && rest.isPlain()
                                  && endsWithinWord(textOf(page, previous))
                                  && goesOnLower(textOf(page, rest).trimmed()) && isRightBelow(rest, previous)
                                  && hangsBefore(label, rest, widestGap);
        // Elsewhere, it may be the first word of a justified line.
        if (isWithinWord && !beginsItem(textOf(page, label).trimmed().toString() + u' ')
            && countFrom(rest.box.left()) > countFrom(label.box.left()))
            label.kind = Kind::Margin;
    }
}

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

bool beginsComment(QStringView words)
{
    return std::ranges::any_of(std::array{u"#", u"//", u"/*", u"%", u"\"\"\"", u"”””"},
                               [&](const char16_t* sign) { return words.startsWith(QStringView(sign)); });
}

/// TeX may print it before the rest of a program's line.
constexpr QStringView hook = u"↪";

/// Returns whether the line at `index`, below one of a program, had a hook and is such a rest. Elsewhere, the
/// sign may mean anything.
bool takeOutHook(const PageLetters& page, std::vector<PageLine>& lines, size_t index)
{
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
    const double end = before.right() + firstWordWidth(page, rest) + 2 * rest.size;
    const auto hadRoom = [&](const PageLine& line) {
        return shareColumn(line.box, before) && line.box.right() > end;
    };
    rest.isRest = std::ranges::none_of(lines, hadRoom);
    if (rest.isRest)
        lines[index] = rest;
    return rest.isRest;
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
    const auto isOfProgram = [&](const PageLine& line) {
        const QStringView words = textOf(page, line);
        return typewrittenShare(page, line, widths) > 0 || beginsComment(words) || words.startsWith(hook);
    };
    std::vector<size_t> numbers{first};
    for (size_t next = first + 1; next < lines.size(); ++next) {
        const PageLine &line = lines[next], &last = lines[numbers.back()];
        const int step = numberOn(page, line) - numberOn(page, last);
        if (step > 0 && std::abs(edgeOf(line) - edgeOf(last)) < line.size / 4
            && step < (line.foot - last.foot) / type + 0.5)
            numbers.push_back(next);
        else if (!isOfProgram(line))
            break;
    }
    return numbers;
}

/// The numbers of a program's lines stand in a column beside it. Not every line needs to have one. But a line
/// without, between two that follow each other, is the rest of the first.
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
        return numberOn(page, lines[number]) == 1 && isTypewritten(number)
               && isSameSize(lines[number].size, row.size) && number > 0 && isTypewritten(number - 1)
               && isRightBelow(row, lines[number - 1]);
    };
    const auto markRests = [&](size_t number, size_t next) {
        double foot = lines[number].foot;
        for (size_t at = number + 1; at < next; ++at) {
            PageLine& line = lines[at];
            const bool isBelow = line.foot > lines[number].foot + line.size / 2;
            if (line.foot > foot + 1.5 * line.size || (isBelow && !isTypewritten(at)))
                break;
            line.isRest = isBelow && line.foot < lines[next].foot - line.size / 2;
            foot = line.foot;
        }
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
                markRests(last, next);
        }
        for (const size_t number : numbers)
            lines[number].kind = areLineNumbers ? Kind::Running : lines[number].kind;
        first = numbers.back();
    }
    markFifthLines(page, lines);
}

/// What of a line is not in a typewriter's font, from the first letter on.
QStringView otherTypeIn(const PageLetters& page, const PageLine& line, const std::vector<double>& widths)
{
    for (const PageLine::Part& part : line.parts) {
        for (int at = part.start; at < part.end; ++at) {
            const Letter& letter = page.letters[at];
            if (!letter.box.isNull() && (letter.font < 0 || widths[letter.font] == 0))
                return QStringView(page.text).sliced(at, std::max(line.parts.back().end - at, 0));
        }
    }
    return {};
}

/// Lines in a typewriter's font, and those between them that only begin in it. A sentence may begin a line
/// with a word of a program, too.
void markPrograms(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
{
    const std::vector<double> widths = typewriterWidths(page, habits);
    const auto widthIn = [&](const PageLine& line) {
        const int font = page.letters[line.parts.front().start].font;
        return font < 0 ? 0 : widths[font];
    };
    constexpr double much = 0.4, almostAll = 0.9;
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
        const bool isHooked = isBelowProgram && takeOutHook(page, lines, index);
        const PageLine& line = lines[index];
        const bool isInWord = isBroken(line) || (index > 0 && isBroken(lines[index - 1]));
        const bool isTypewritten = line.isPlain() && widthIn(line) > 0 && !isInWord;
        const QStringView other = otherTypeIn(page, line, widths);
        isInComment &= index > 0 && isRightBelow(line, lines[index - 1]);
        isComment.push_back(line.isPlain() && (isInComment || isHooked || beginsComment(other)));
        shares.push_back(!isTypewritten ? 0 : isComment.back() ? 1 : typewrittenShare(page, line, widths));
        isInComment = (isInComment || other.startsWith(u"/*")) && !other.contains(u"*/");
    }
    for (size_t index = 0; index < lines.size(); ++index) {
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
            && (goesOnBelow(lines[index - 1], lines[index]) || isInAddress(lines[index - 1], lines[index]));
        // Or it begins with some, maybe beside their name in the margin.
        const size_t next = index + 1;
        const bool beginsText = next < lines.size() && shares[next] < much
                                && goesOnLower(textOf(page, lines[next]).trimmed())
                                && isInSentence(lines[index], lines[next]);
        if ((isProgram(index) && !endsText) || (shares[index] > 0 && isBetween)
            || (shares[index] > much && isBeside && !isInText && !beginsText && !endsAboveProgram)
            || (isComment[index] && (isBeside || (index > 0 && lines[index - 1].kind == Kind::Program))))
            lines[index].kind = Kind::Program;
    }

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
            const auto above = std::adjacent_find(column, last, isInNextColumn);
            const auto end = above == last ? last : std::next(above);
            setBlanks(page, {column, end}, widths);
            column = end;
        }
        markEmptyLines({first, last}, 1.6);
        first = last;
    }
}

namespace {

/// A figure or table may stand where a paragraph goes on: in another column, or on the next page. It ends or
/// begins with its caption, and has no lines of prose besides.
class FigureFinder
{
public:
    FigureFinder(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
        : m_page(page), m_lines(lines), m_bodySize(habits.bodySize), m_isScanned(wasScanned(page)),
          m_column(textAreaOf(page, lines, habits).columnWidth)
    {}

    void mark()
    {
        for (size_t index = 0; m_column > 0 && index < m_lines.size(); ++index) {
            const bool isInSentence = isText(index - 1) && isProse(index - 1) && !isFarBelow(index, 1.5);
            if (!isText(index) || isInSentence || !beginsCaption(textOf(m_page, m_lines[index])))
                continue;
            const size_t first = firstAround(index), end = endAround(index);
            if (isWithinParagraph(first, end))
                setKind(m_lines, first, end, Kind::Figure);
            index = end - 1;
        }
    }

private:
    size_t firstAround(size_t caption) const
    {
        size_t first = caption;
        while (isText(first - 1) && !isProse(first - 1))
            --first;
        const bool isAfterParagraph = first < caption && isText(first - 1) && endsParagraph(first);
        return isAfterParagraph ? first + 1 : first;
    }

    size_t endAround(size_t caption) const
    {
        size_t end = caption + 1;
        while (isText(end) && !isFarBelow(end, 1.5)) // the rest of the caption
            ++end;
        while (isText(end) && !isProse(end) && !isLastOfParagraph(end))
            ++end;
        return end;
    }

    bool isWithinParagraph(size_t first, size_t end) const
    {
        const QStringView before = isText(first - 1) ? wordsOf(first - 1) : QStringView();
        const bool goesOn = !before.isEmpty() && !QStringView(u".!?:”").contains(before.back());
        const bool comesFromBefore =
            isText(end) && (goesOnLower(wordsOf(end)) || (isCutByColumn(first) && !isIndented(end)));
        return (goesOn || before.isEmpty()) && (comesFromBefore || !isText(end))
               && (goesOn || comesFromBefore);
    }

    QStringView wordsOf(size_t at) const { return textOf(m_page, m_lines[at]).trimmed(); }
    bool isText(size_t at) const { return at < m_lines.size() && m_lines[at].kind == Kind::Text; }
    bool isProse(size_t at) const
    {
        const PageLine& line = m_lines[at];
        return !line.isInTable() && line.wordCount > 4 && line.box.width() > 0.6 * m_column
               && isSameSize(line.size, m_bodySize, m_isScanned);
    }
    bool isFarBelow(size_t at, double most) const
    {
        const PageLine &line = m_lines[at], &previous = m_lines[at - 1];
        return !shareColumn(line.box, previous.box) || std::abs(line.foot - previous.foot) > most * line.size;
    }
    bool isIndented(size_t at) const
    {
        return isText(at + 1) && m_lines[at].box.left() > m_lines[at + 1].box.left() + 1;
    }

    /// Whether a paragraph above a figure ends there with a short line.
    bool endsParagraph(size_t at) const
    {
        return !isFarBelow(at, 2) && isSameSize(m_lines[at].size, m_bodySize, m_isScanned)
               && m_lines[at].box.left() < m_lines[at - 1].box.left() + m_lines[at].size;
    }

    /// Whether one below a figure has no more than a short line there, and the next one follows.
    bool isLastOfParagraph(size_t at) const
    {
        return isFarBelow(at, 1.5) && !m_lines[at].isInTable()
               && isSameSize(m_lines[at].size, m_bodySize, m_isScanned) && isText(at + 1) && isProse(at + 1)
               && !isFarBelow(at + 1, 1.5) && !isIndented(at);
    }

    /// Whether the column before `next` ends with a full line, amid a sentence.
    bool isCutByColumn(size_t next) const
    {
        return next > 1 && isText(next - 1) && isText(next - 2)
               && !shareColumn(m_lines[next].box, m_lines[next - 1].box) && !isFarBelow(next - 1, 1.5)
               && m_lines[next - 1].box.right() > m_lines[next - 2].box.right() - 1
               && !endsSentence(wordsOf(next - 1));
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    double m_bodySize;
    bool m_isScanned; ///< so sizes are only estimated
    double m_column;  ///< how wide it is; 0 if the page has too little text to tell
};

} // namespace

void markFigures(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
{
    FigureFinder(page, lines, habits).mark();
}

namespace {

/// Whether `line` is right below a title, and no text but the page's head is above, as the affiliations of a
/// paper's authors are. Its abstract may follow in the same type.
bool isRightBelowTitle(const PageLine& line, std::span<const PageLine> above, double bodySize)
{
    const PageLine& last = above.back();
    const double pitch = line.foot - last.foot;
    const auto isText = [&](const PageLine& each) {
        return each.kind == Kind::Text && isSameSize(each.size, bodySize);
    };
    return isLarger(last.size, bodySize) && shareColumn(line.box, last.box) && pitch > 0
           && pitch < 1.5 * last.size && std::ranges::count_if(above, isText) <= 1;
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
            return isLarger(text.size, line.size) && std::abs(text.box.left() - rule.left()) < 1;
        };
        const auto isUnderlined = [&](const PageLine& above) {
            return above.foot < line.foot - 1 && rule.top() < above.foot + 0.4 * above.size
                   && shareColumn(above.box, line.box);
        };
        return std::ranges::any_of(lines, beginsWithRule) && std::ranges::none_of(lines, isUnderlined);
    });
}

} // namespace

/// Footnotes are set in smaller type, and nothing but more of them stands below in their column.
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
        return isEntryOfContents(words)
               || (words.back().isDigit() && isEntryOfContents(textOf(page, *std::prev(line)).trimmed()));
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
    // The first word may stand right behind the raised number, which is no part of it.
    for (PageLine& line : lines) {
        if (line.kind == Kind::Footnote && line.parts.size() > 1
            && isRaisedBeside(line.parts[0], line.parts[1]))
            line.parts[1].isAfterBlank = true;
    }
}

void removeReadings(const PageLetters& page, std::vector<PageLine>& lines)
{
    const auto isKana = [](QChar letter) {
        const QChar::Script script = letter.script();
        const bool isCommon = script == QChar::Script_Common;
        return script == QChar::Script_Hiragana || script == QChar::Script_Katakana
               || (isCommon && (fillsSquare(letter.unicode()) || letter.isSpace()));
    };
    const auto hasWordBelow = [&](const PageLine& reading) {
        return std::ranges::any_of(lines, [&](const PageLine& line) {
            const double way = line.box.top() - reading.box.bottom();
            return line.turns == reading.turns && line.size > 1.6 * reading.size
                   && std::abs(way) < reading.size && line.box.left() < reading.box.center().x()
                   && line.box.right() > reading.box.center().x();
        });
    };
    std::vector<PageLine> others;
    std::ranges::copy_if(lines, std::back_inserter(others), [&](const PageLine& line) {
        return !std::ranges::all_of(textOf(page, line).trimmed(), isKana) || !hasWordBelow(line);
    });
    lines = std::move(others);
}

namespace {

/// A slide's head may have a line for each section, and not the same on all slides. They stand above the
/// title, which is in larger type than the head's first row.
void markRestOfHead(const PageLetters& page, std::vector<PageLine>& lines, double headSize)
{
    const double lowestTitle = 0.2 * page.slideWidth;
    std::vector<PageLine> marked = lines;
    PageRow row = outermostRow(page, marked, true);
    while (!row.lines.empty() && !isLarger(row.size, headSize) && row.height < lowestTitle) {
        for (const size_t line : row.lines)
            marked[line].kind = Kind::Running;
        row = outermostRow(page, marked, true);
    }
    if (!row.lines.empty() && row.height < lowestTitle)
        lines = std::move(marked);
}

/// Whether a row is the first or last line of a program, which may come again at the same height.
bool isInProgram(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines,
                 const std::vector<double>& widths)
{
    const auto isTypewritten = [&](const PageLine& line) {
        return line.kind == Kind::Text && typewrittenShare(page, line, widths) > 0.5;
    };
    const auto isBeside = [](const PageLine& line, const PageLine& next) {
        const double pitch = std::abs(next.foot - line.foot);
        return isSameSize(line.size, next.size) && pitch > line.size / 2 && pitch < 1.3 * line.size;
    };
    return std::ranges::any_of(row.lines, [&](size_t index) {
        return isTypewritten(lines[index]) && std::ranges::any_of(lines, [&](const PageLine& next) {
                   return isBeside(lines[index], next) && isTypewritten(next);
               });
    });
}

/// Whether a row of the page's foot is a footnote, or ends one, which several pages may have.
bool isOfFootnote(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines,
                  double bodySize)
{
    static const QRegularExpression mark(R"(^\s*[*†‡§¶∗])");
    return std::ranges::any_of(row.lines, [&](size_t index) {
        const PageLine& line = lines[index];
        const auto isAbove = [&](const PageLine& other) {
            return other.kind == Kind::Text && other.turns == line.turns && shareColumn(other.box, line.box)
                   && isRightBelow(line, other);
        };
        return !noteNumber(page, line).isEmpty() || mark.match(textOf(page, line)).hasMatch()
               || (isLarger(bodySize, line.size) && std::ranges::any_of(lines, isAbove));
    });
}

/// Whether a line beside the page's foot, which is in smaller type, is the last one of the text.
bool endsTextBesideFoot(const PageRow& row, const std::vector<PageLine>& lines, size_t index)
{
    const PageLine& line = lines[index];
    const auto isOfFoot = [&](size_t other) { return isLarger(line.size, lines[other].size); };
    const auto isAbove = [&](const PageLine& above) {
        constexpr double widestStep = 2.5; // from item to item
        const double step = line.foot - above.foot;
        return above.kind == Kind::Text && isSameSize(above.size, line.size)
               && shareColumn(above.box, line.box) && step > line.size / 2 && step < widestStep * line.size;
    };
    return std::ranges::any_of(row.lines, isOfFoot) && std::ranges::any_of(lines, isAbove);
}

/// Whether a row at the page's top is a line of text that goes on in the next one. All pages may begin alike.
bool goesOnInText(const PageLetters& page, const PageRow& row, const std::vector<PageLine>& lines)
{
    const PageRow next = outermostRow(page, lines, true);
    if (row.lines.size() != 1 || next.lines.empty())
        return false;
    const PageLine &line = lines[row.lines.front()], &below = lines[next.lines.front()];
    return isRightBelow(below, line) && line.box.right() > below.box.right() - line.size
           && !endsSentence(textOf(page, line).trimmed()) && goesOnLower(textOf(page, below).trimmed());
}

/// Whether all that stands in a row has something of the `next` one close to it, in the same column.
bool isInTableWith(const PageRow& next, const PageRow& row, const std::vector<PageLine>& lines)
{
    constexpr size_t fewestCells = 3; // a head of two parts may stand over two columns of text
    return std::min(row.lines.size(), next.lines.size()) >= fewestCells && row.gap < row.size
           && std::ranges::all_of(row.lines, [&](size_t cell) {
                  return std::ranges::any_of(next.lines, [&](size_t other) {
                      return shareColumn(lines[cell].box, lines[other].box);
                  });
              });
}

} // namespace

/// A part of a formula is level with another, and those read between the two stand around them.
void markFormulas(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr size_t mostParts = 30;
    int count = 0;
    for (size_t first = 0; first < lines.size(); ++first) {
        size_t last = std::min(first + mostParts, lines.size() - 1);
        while (last > first && !isFormula(page, lines, first, last))
            --last;
        if (last == first)
            continue;
        while (last + 1 < lines.size() && endsFormula(page, lines, first, last + 1))
            ++last;
        ++count;
        for (; first < last; ++first)
            lines[first].formula = count;
        lines[last].formula = count;
    }
}

/// Numbers at either end of a row, less the page's index, tell its head or foot; and so do words that many
/// pages have there, or the place where they name their sections.
void markRunning(const PageLetters& page, std::vector<PageLine>& lines, int index, const PdfHabits& habits)
{
    constexpr int mostRows = 3;
    const std::vector<double> widths = typewriterWidths(page, habits);
    bool isNumbered = false;
    double headSize = 0;
    // If it stands alone, a line of text may begin or end with the same number.
    const bool isNumberAlone = std::ranges::any_of(std::array{true, false}, [&](bool isFirst) {
        const PageRow row = outermostRow(page, lines, isFirst);
        return row.words.isEmpty() && habits.isNumbered(row, index);
    });
    for (const bool isFirst : {true, false}) {
        std::vector<PageRow> unnumbered;
        for (int i = 0; i < mostRows; ++i) {
            const PageRow row = outermostRow(page, lines, isFirst);
            const bool hasNumber =
                !isNumbered && (!isNumberAlone || row.words.isEmpty()) && habits.isNumbered(row, index);
            if ((!hasNumber && !habits.isRepeated(row)) || isInProgram(page, row, lines, widths))
                break;
            isNumbered |= hasNumber;
            for (const size_t line : row.lines) {
                if (isFirst || !endsTextBesideFoot(row, lines, line))
                    lines[line].kind = Kind::Running;
            }
            if (!hasNumber)
                unnumbered.push_back(row);
            headSize = isFirst && i == 0 ? row.size : headSize;
        }
        // Tables may have names in common, of their columns and of a row, though not all that the row has.
        bool isInTable = false;
        for (const PageRow& row : unnumbered | std::views::reverse) {
            isInTable = (isInTable || !habits.isWhollyRepeated(row))
                        && isInTableWith(outermostRow(page, lines, isFirst), row, lines);
            const bool isText =
                isFirst ? goesOnInText(page, row, lines) : isOfFootnote(page, row, lines, habits.bodySize);
            if (!isInTable && !isText)
                break;
            for (const size_t line : row.lines)
                lines[line].kind = Kind::Text;
        }
    }
    if (headSize > 0 && page.slideWidth > 0)
        markRestOfHead(page, lines, headSize);
}

} // namespace formats
