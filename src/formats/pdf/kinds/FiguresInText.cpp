#include "formats/pdf/kinds/FiguresInText.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/kinds/TextArea.h"

#include <cmath>

namespace formats {
namespace {

using Kind = PageLine::Kind;

void setKind(std::vector<PageLine>& lines, size_t first, size_t end, Kind kind)
{
    for (; first < end; ++first)
        lines[first].kind = kind;
}

/// A figure or table may stand where a paragraph goes on: in another column, or on the next page. It ends or
/// begins with its caption, and has no lines of prose besides.
class FigureFinder
{
public:
    FigureFinder(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                 const std::function<bool()>& isAfterCutSentence)
        : m_page(page), m_lines(lines), m_bodySize(habits.bodySize), m_isScanned(wasScanned(page)),
          m_column(textAreaOf(page, lines, habits).columnWidth), m_isAfterCutSentence(isAfterCutSentence)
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
        const bool isAfterParagraph = isText(first - 1) && endsParagraph(first);
        return isAfterParagraph ? first + 1 : first;
    }

    size_t endAround(size_t caption) const
    {
        size_t end = caption + 1;
        while (isText(end) && !isFarBelow(end, 1.5)) // the rest of the caption
            ++end;
        while (isText(end) && !isProse(end) && !isLastOfParagraph(end)
               && !isLarger(m_lines[end].size, m_bodySize))
            ++end;
        return isText(end) && beginsCaption(wordsOf(end)) ? endAround(end) : end; // of one below it
    }

    bool isWithinParagraph(size_t first, size_t end) const
    {
        const QStringView before = isText(first - 1) ? wordsOf(first - 1) : QStringView();
        const bool goesOn = !before.isEmpty() && !QStringView(u".!?:”").contains(before.back());
        const auto isCut = [&] { return !before.isEmpty() || m_isAfterCutSentence(); };
        const bool comesFromBefore =
            isText(end) && (goesOnLower(wordsOf(end)) || (isProse(end) && !isIndented(end) && isCut()));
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
               && endsSentence(wordsOf(at));
    }

    const PageLetters& m_page;
    std::vector<PageLine>& m_lines;
    double m_bodySize;
    bool m_isScanned; ///< so sizes are only estimated
    double m_column;  ///< how wide it is; 0 if the page has too little text to tell
    const std::function<bool()>& m_isAfterCutSentence;
};

} // namespace

void markFigures(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits,
                 const std::function<bool()>& isAfterCutSentence)
{
    FigureFinder(page, lines, habits, isAfterCutSentence).mark();
}

} // namespace formats
