#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/pdf/PdfHabits.h"

#include <functional>

namespace formats {

/// The lines of a PDF's page in reading order: its head, the text, and the foot. A note stands between two
/// paragraphs, wherever the page has it. Made from where the letters stand. A value.
class PageLayout
{
public:
    PageLayout() = default;
    /// `isAfterCutSentence` tells whether the page before ends within a paragraph.
    PageLayout(
        const PageLetters& letters, int page, const PdfHabits& habits,
        const std::function<bool()>& isAfterCutSentence = [] { return false; });

    int page() const { return m_page; }
    const std::vector<PageLine>& lines() const { return m_lines; }
    /// Null if there is none.
    const PageLine* firstOfText() const;
    const PageLine* lastOfText() const;
    /// Whether the page seems to end within a paragraph or program. The next page has a say too: its first
    /// line of text doesn't begin a block then.
    bool endsWithinBlock() const { return m_endsWithinBlock; }

    /// What `range` takes in of this page: all that is read from its first character to its last, or from the
    /// last to the first. Head and foot drop out from between, and so do notes, unless it begins and ends in
    /// them, or takes in the whole page. A figure doesn't, but it is read after the paragraph around it. One
    /// from the text to a footnote takes in the text up to its end, and then the footnotes. A fraction is
    /// taken in as a whole if it is small, or if `range` goes past it and has all of one side, since it is
    /// marked so. So is a sum with what stands above and below it, if `range` goes past any of that.
    std::vector<PageLine> linesIn(const CfiRange& range) const;
    /// Those within others come first.
    const std::vector<Fraction>& fractions() const { return m_fractions; }
    /// A sum, "lim" or the like with what stands above and below it. Empty if there is none at `offset`.
    TextExtent sumAround(int offset) const;

private:
    int m_page = 0;
    std::vector<PageLine> m_lines;
    std::vector<Fraction> m_fractions;
    std::vector<TextExtent> m_sums;
    bool m_endsWithinBlock = false;
};

} // namespace formats
