#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Tells by where lines begin and end, beside those around them, which ones had room for more, and which
/// begin a paragraph.
class LineEdges
{
public:
    LineEdges(const PageLetters& page, const std::vector<PageLine>& lines);

    /// To the right of the line, up to where the lines around it end.
    double roomAfter(size_t index) const;
    /// Whether the line before could have taken in the first word.
    bool hasRoomFor(size_t index) const;
    bool isFullBefore(size_t index) const;
    /// Whether an entry of one line, or whose others are hung in, had room before a line, as its column
    /// shows.
    bool isAfterShortEntry(size_t index) const;
    bool beginTogether(size_t one, size_t other) const;
    /// Further in than the line below, and no second line of an item, or than the one above, if that is not
    /// the first of its paragraph.
    bool isIndented(size_t index) const;
    /// Whether a full line goes on in one that begins as an item does, with a dash or a number.
    bool isWithinSentence(size_t index) const;
    /// Whether a line that isn't the first, and doesn't begin in lower case, begins a paragraph.
    bool beginsParagraph(size_t index) const;

    static constexpr size_t reach = 30; ///< up to which lines tell something of another

private:
    bool isAfterCentred(size_t index) const;
    bool isNextAtRight(size_t index) const;
    bool isOutdented(size_t index) const;
    bool isAfterHangingItem(size_t index) const;
    double itemIndent(size_t index) const;
    double wordsEdge(size_t index) const;
    bool isHungIn(size_t index) const;
    bool isNextEntry(size_t index) const;
    bool isBesideInitial(size_t index) const;
    size_t lineBelow(size_t index) const;

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    const bool m_isScanned; ///< so sizes and ends of lines are only estimated
};

} // namespace formats
