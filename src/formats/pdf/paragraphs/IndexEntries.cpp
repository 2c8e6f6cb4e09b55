#include "formats/pdf/paragraphs/IndexEntries.h"

#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>

namespace formats {
namespace {

/// Whether a line ends with pages: "3, 17–19", "x", "12 ff." or "40n".
bool endsWithPages(QStringView line)
{
    static const QRegularExpression pages(R"((^|[\s,–-]|\D\.)(\d{1,4}\s?(ff?\.?|n)?|[ivxl]+)$)",
                                          QRegularExpression::UseUnicodePropertiesOption);
    return pages.match(line).hasMatch();
}

/// Whether most lines end with an entry's pages, of which the next line may have more.
bool areOfIndex(const PageLetters& page, std::span<const PageLine> lines, size_t fewest)
{
    const auto isEntry = [&](const PageLine& line) {
        QStringView words = textOf(page, line).trimmed();
        if (words.endsWith(u',') || words.endsWith(u';'))
            words.chop(1);
        const bool isFormula = words.contains(u" = ");
        return firstSign(words).isLetter() && endsWithPages(words) && !isFormula;
    };
    const auto entries = size_t(std::ranges::count_if(lines, isEntry));
    return entries >= fewest && 2 * entries >= lines.size();
}

/// Lines of mere text below each other.
class Column
{
public:
    Column(const PageLetters& page, std::vector<PageLine>& lines, size_t first)
        : m_page(page), m_lines(lines), m_first(first), m_end(first)
    {
        do {
            // The pages behind leaders may stand farther out than words go.
            if (!isEntryOfContents(wordsOf(m_end)))
                m_edge = std::max(m_edge, lines[m_end].box.right());
            ++m_end;
        } while (m_end < lines.size() && goesOnIn(m_end));
    }

    size_t end() const { return m_end; }
    std::span<const PageLine> lines() const { return std::span(m_lines).subspan(m_first, m_end - m_first); }

    void partEntries()
    {
        if (m_first == 0) // or it would go on from the page before
            m_lines[0].beginsBlock |= !firstSign(wordsOf(0)).isDigit();
        const size_t last = m_end < m_lines.size() && m_lines[m_end].isPlain() ? m_end : m_end - 1;
        for (size_t line = m_first + 1; line <= last; ++line)
            m_lines[line].beginsBlock =
                (m_lines[line].beginsBlock || isAfterEntry(line)) && !isRestOfEntry(line);
    }

private:
    QStringView wordsOf(size_t line) const { return textOf(m_page, m_lines[line]).trimmed(); }

    bool goesOnIn(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        return line.isPlain() && previous.isPlain() && line.turns == previous.turns
               && line.foot > previous.foot;
    }

    /// Whether the line before had room for the first word.
    bool hadRoomFor(size_t line) const { return hasRoomForNext(m_page, m_lines, line - 1, m_edge); }

    /// Whether a line begins further in than the one above.
    bool isHungIn(size_t index) const
    {
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        return line.foot > previous.foot && line.box.left() > previous.box.left() + line.size / 2;
    }

    /// Whether a line has the rest of the pages of the entry above, or of its words.
    bool isRestOfEntry(size_t index) const
    {
        static const QRegularExpression pages(R"(^[\d\s.,–-]+$)");
        constexpr double widestPitch = 1.7;
        const PageLine &line = m_lines[index], &previous = m_lines[index - 1];
        const QStringView words = wordsOf(index), before = wordsOf(index - 1);
        const double step = line.foot - previous.foot; // upward to the next column
        if (step > widestPitch * line.size)
            return false;
        if (step < 0 || endsWithPages(before))
            return false;
        return pages.match(words).hasMatch()
               || (isHungIn(index) && goesOnLower(words) && previous.wordCount > 1 && !hadRoomFor(index));
    }

    /// Whether an entry ends above a line: with its pages, or as "Maps, see Charts" and those above others
    /// do.
    bool isAfterEntry(size_t index) const
    {
        constexpr int mostLetters = 42, mostWords = 3;
        const PageLine& previous = m_lines[index - 1];
        const QStringView before = wordsOf(index - 1);
        if (endsWithPages(before))
            return true;
        if (previous.letterCount > mostLetters || before.endsWith(u',') || endsWithinWord(before))
            return false;
        return before.contains(u',') ? hadRoomFor(index) || (previous.beginsBlock && !isHungIn(index))
                                     : hadRoomFor(index) && previous.wordCount <= mostWords;
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    size_t m_first, m_end;
    double m_edge = 0; ///< up to which the words go
};

} // namespace

void partIndexes(const PageLetters& page, std::vector<PageLine>& lines)
{
    constexpr size_t fewest = 4;
    const size_t fewestInColumn = areOfIndex(page, lines, fewest) ? 1 : fewest;
    for (size_t first = 0; first < lines.size();) {
        Column column(page, lines, first);
        if (areOfIndex(page, column.lines(), fewestInColumn))
            column.partEntries();
        first = column.end();
    }
}

} // namespace formats
