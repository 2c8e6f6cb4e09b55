#include "formats/pdf/kinds/MarginNotes.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/ProgramLines.h"
#include "formats/pdf/kinds/TextArea.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;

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
    const bool isFull =
        line.box.right() > area.right - line.size || line.box.width() > area.columnWidth - line.size;
    return line.wordCount > 4 && isFull && !text.contains(dots) && !isEntryOfContents(text);
}

/// Whether a short piece was drawn with others that stand beside it, as those of a table's row are.
/// The words of a narrow note may be set as far apart, but beside a full line of the text.
bool isInRow(const PageLetters& page, const std::vector<PageLine>& lines, size_t index, const TextArea& area)
{
    constexpr size_t leastPieces = 3;
    const auto goesOn = [&](const PageLine& line, const PageLine& next) {
        return line.isPlain() && areLevel(line.box, next.box) && line.box.right() < next.box.left()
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
        const PageLine* rest = nullptr;
        for (const PageLine& line : lines) {
            if (line.isPlain() && line.box.left() > first.box.right() && areLevel(line.box, first.box)
                && (!rest || line.box.left() < rest->box.left()))
                rest = &line;
        }
        return first.box.left() < edge + 1 && hasLetter(page, first) && rest
               && !fillsColumn(page, *rest, area);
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
/// line of its own. If it stands further away, its type tells, but a label may have several lines.
bool isShortHeading(const std::vector<PageLine>& lines, const PageLine& line, double edge, double bodySize)
{
    const auto isNext = [&](const PageLine& other) {
        return isRightBelow(other, line) || isRightBelow(line, other);
    };
    const bool isNear = line.box.right() > edge - line.size;
    return line.box.left() < edge && isOnlyOne(lines, line)
           && (isNear || (isLarger(line.size, bodySize) && std::ranges::none_of(lines, isNext)));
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

/// Notes stand beside the text, in a strip that is narrower than its columns. The page numbers of printed
/// contents stand there too, and so do the numbers of items, headings and formulas.
class NoteFinder
{
public:
    NoteFinder(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
               const TextEdges& edges)
        : m_page(page), m_lines(lines), m_bodySize(habits.bodySize), m_edges(edges),
          m_area(textAreaOf(page, lines, habits)), m_hanging(hangingEdges(page, lines, habits.bodySize)),
          m_widths(typewriterWidths(page, habits))
    {}

    void mark()
    {
        if (m_area.columnWidth == 0)
            return;
        std::vector<size_t> notes = piecesBeside();
        if (areCells(notes, m_page, m_lines, m_area, m_bodySize) || beginRows(notes, m_page, m_lines, m_area))
            return;
        const auto isEntry = [&](size_t index) {
            return isEntrysNumber(index) && !isProse(m_lines[index - 1]);
        };
        const bool areContents = std::ranges::count_if(notes, isEntry) >= leastEntries;
        std::erase_if(notes, [&](size_t index) {
            return m_lines[index].box.left() > m_area.left && isInRow(m_page, m_lines, index, m_area);
        });
        removeTerms(notes);
        for (const size_t index : notes) {
            if (!areContents || !isEntrysNumber(index))
                m_lines[index].kind = Kind::Margin;
        }
    }

private:
    QStringView wordsOf(size_t index) const { return textOf(m_page, m_lines[index]).trimmed(); }

    /// What stands beside the text, and neither ends one of its lines nor is a heading.
    std::vector<size_t> piecesBeside() const
    {
        std::vector<size_t> pieces;
        for (size_t first = 0, end = 0; first < m_lines.size(); first = end) {
            end = first + 1;
            while (end < m_lines.size() && m_lines[end].isPlain()
                   && goesOnBelow(m_lines[end], m_lines[end - 1]))
                ++end;
            const bool isBehindPiece = !pieces.empty() && pieces.back() == first - 1;
            if ((!isBehindPiece && touchesText(first)) || isRemark(m_lines, first)
                || (end == first + 1 && isShortHeading(m_lines, m_lines[first], m_area.left, m_bodySize))
                || !std::ranges::all_of(std::span(m_lines).subspan(first, end - first),
                                        [&](const PageLine& line) { return isBeside(line); }))
                continue;
            for (size_t index = first; index < end; ++index)
                pieces.push_back(index);
        }
        return pieces;
    }

    bool isBeside(const PageLine& line) const
    {
        // A short word may end a line that reaches further than others.
        const double slack = std::min(line.size, line.box.width()) / 3;
        return line.isPlain() && line.box.width() < widestNote * m_area.columnWidth
               && (m_page.slideWidth == 0 || isOfSidebar(line))
               && (line.box.left() > m_area.right - slack || line.box.right() < m_area.left + slack)
               && std::ranges::none_of(
                   m_hanging, [&](double edge) { return std::abs(edge - line.box.left()) < line.size / 3; })
               && !isFormulasNumber(line) && !isOfProgram(line);
    }

    /// Of a slide, whose items may have their numbers in smaller type.
    bool isOfSidebar(const PageLine& line) const
    {
        const auto isItem = [&](const PageLine& other) { return hangsBefore(line, other, 2); };
        return isLarger(m_bodySize, line.size) && std::ranges::none_of(m_lines, isItem);
    }

    bool isFormulasNumber(const PageLine& line) const { return isNumberInBrackets(textOf(m_page, line)); }

    bool isOfProgram(const PageLine& line) const
    {
        // Where most lines of a program are indented, its brackets hang beside them.
        static const QRegularExpression brackets(R"(^[^\p{L}\p{N}]*[(){}%+][^\p{L}\p{N}]*$)");
        return typewrittenShare(m_page, line, m_widths) > 0.5
               && (textOf(m_page, line).contains(brackets)
                   || isOfWideProgram(m_page, m_lines, line, m_area, m_widths));
    }

    bool isProse(const PageLine& line) const { return fillsColumn(m_page, line, m_area); }

    bool isEntrysNumber(size_t index) const
    {
        return index > 0 && isPageNumber(textOf(m_page, m_lines[index])) && !isBeside(m_lines[index - 1])
               && areLevel(m_lines[index - 1].box, m_lines[index].box)
               && m_lines[index - 1].box.left() < m_lines[index].box.left();
    }

    /// As the charge of an ion that ends the longest line, or an entry among the notes below a poem.
    bool touchesText(size_t index) const
    {
        constexpr double widestBetweenEntries = 3;
        if (index == 0)
            return false;
        const PageLine &line = m_lines[index], &last = m_lines[index - 1];
        const bool areEntries = isLarger(m_bodySize, line.size) && isSameSize(line.size, last.size);
        const double gap = (line.box.left() - last.box.right()) / line.size;
        return gap > -1 && gap < (areEntries ? widestBetweenEntries : leastBlank)
               && line.box.top() < last.box.bottom() && line.box.bottom() > last.box.top();
    }

    /// A list may have its terms on the left, each right before what is said of it, and never amid a
    /// sentence. Some stand in a row above that.
    void removeTerms(std::vector<size_t>& notes) const
    {
        const auto end = std::ranges::partition(notes, [&](size_t index) {
                             return m_lines[index].box.left() < m_area.left;
                         }).begin();
        const std::span<const size_t> onLeft(notes.begin(), end);
        const bool isEdge = !onLeft.empty() && areAtEdgeOfText(onLeft);
        if ((onLeft.size() > 1 || isEdge)
            && std::ranges::all_of(onLeft, [&](size_t index) { return isTerm(index, isEdge); }))
            notes.erase(notes.begin(), end);
    }

    /// Whether other lines begin where these do, on this page or on others, or right below them.
    bool areAtEdgeOfText(std::span<const size_t> pieces) const
    {
        const auto isWithinText = [&](size_t index) { return m_lines[index].box.left() > m_edges.left - 1; };
        if (std::isfinite(m_edges.left) && std::ranges::all_of(pieces, isWithinText))
            return true;
        const auto beginsAtEdge = [&](const PageLine& line) {
            return line.isPlain() && std::abs(line.box.left() - m_lines[pieces.front()].box.left()) < 0.5;
        };
        return std::ranges::all_of(pieces, [&](size_t index) { return beginsAtEdge(m_lines[index]); })
               && (std::ranges::any_of(pieces, [&](size_t index) { return standsInRowAbove(m_lines, index); })
                   || std::ranges::count_if(m_lines, beginsAtEdge) > std::ssize(pieces));
    }

    /// At the edge of the text, a term may be further away from what is said of it.
    bool isTerm(size_t index, bool isAtEdge) const
    {
        static const QRegularExpression number(R"(^\P{L}*\p{Nd}\P{L}*$)");
        const double widestGap = wordsOf(index).endsWith(u':') ? 10 : isAtEdge ? 5 : 1.5;
        return index + 1 < m_lines.size()
               && (hangsBefore(m_lines[index], m_lines[index + 1], widestGap)
                   || (isAtEdge && standsInRowAbove(m_lines, index)))
               && !(index > 0 && isProse(m_lines[index - 1]) && goesOnLower(wordsOf(index + 1)))
               && !textOf(m_page, m_lines[index]).contains(number);
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    double m_bodySize;
    const TextEdges& m_edges;
    TextArea m_area;
    std::vector<double> m_hanging; ///< where the numbers and signs of items and headings begin
    std::vector<double> m_widths;  ///< of a typewriter's letters, in each font
};

} // namespace

void markMargin(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                const TextEdges& edges)
{
    NoteFinder(page, lines, habits, edges).mark();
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

} // namespace formats
