#pragma once

#include "formats/pdf/paragraphs/LineEdges.h"

namespace formats {

/// Tells by the gaps in lines which ones are rows of lists and narrow tables that nothing else shows to be
/// such. Blanks may be as wide in justified text.
class LineGaps
{
public:
    LineGaps(const PageLetters& page, const std::vector<PageLine>& lines, const LineEdges& edges);

    /// Whether a line has wide gaps, but for the one after an item's or a heading's number.
    bool hasCells(size_t index) const;
    /// Whether a line that isn't the first is such a row, or stands below the last one.
    bool beginsRow(size_t index) const;

private:
    bool endsWithSource(size_t index) const;
    bool goesOnInLastCell(size_t index) const;
    bool isNextRow(size_t index) const;
    bool isFirstRow(size_t index) const;
    bool isAfterRow(size_t index) const;
    bool isRowOfTable(size_t index) const;
    bool isStretched(size_t index) const;
    bool fillsNote(size_t index) const;
    bool isInNarrowText(size_t index) const;
    bool isAmidWords(size_t index, size_t part) const;
    bool isNumbered(const PageLine& line, size_t part) const;
    bool isBetweenNotes(const PageLine& line, size_t part) const;
    QStringView wordsBefore(const PageLine& line, size_t part) const;
    QStringView wordsFrom(const PageLine& line, size_t part) const;

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    const LineEdges& m_edges;
    const bool m_isScanned; ///< so sizes and ends of lines are only estimated
};

} // namespace formats
