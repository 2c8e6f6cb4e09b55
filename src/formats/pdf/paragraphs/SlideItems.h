#pragma once

#include "formats/pdf/PageLines.h"

namespace formats {

/// Tells where the items, headings and formulas of a slide begin. It may draw its bullets, and few of its
/// lines are full. So a line that had room for the next word ends there, unless a picture beside it may have
/// taken that room. Finds none on other pages.
class SlideItems
{
public:
    SlideItems(const PageLetters& page, const std::vector<PageLine>& lines);

    bool beginAt(size_t index) const;

private:
    bool isNextTerm(size_t index) const;
    bool isAfterLargerStep(size_t index) const;
    bool hasRoomBesideAligned(size_t index) const;
    bool hasRoom(size_t index) const;
    bool mayGoOnIn(size_t index) const;
    bool isApart(size_t index) const;
    bool isHungBelow(const PageLine& line, const PageLine& item) const;
    bool isInBibliography(size_t index) const;
    double endOfColumn(size_t index) const;
    QStringView wordsOf(const PageLine& line) const { return textOf(m_page, line).trimmed(); }

    const PageLetters& m_page;
    const std::vector<PageLine>& m_lines;
    std::vector<double>
        m_ends; ///< up to where the column of each line may reach; empty if the page is no slide
};

} // namespace formats
