#pragma once

#include "formats/SectionText.h"
#include "formats/pdf/PageLetters.h"

#include <set>

namespace formats {

/// What was measured over a whole PDF and tells what is what on each of its pages. A value.
struct PdfHabits
{
    double bodySize = 0; ///< of the type in which most of the text is set, in points
    std::map<QString, double>
        programFonts;        ///< those whose letters are all equally wide, and how wide, in ems
    std::set<int> numbering; ///< the number printed on a page, less the page's index
    std::set<std::pair<QString, int>>
        heads; ///< what many pages have at their edge: its words, and its height

    static auto fields(auto& self)
    {
        return std::tie(self.bodySize, self.programFonts, self.numbering, self.heads);
    }
};

/// A line of a page as it is read.
struct PageLine
{
    enum class Kind {
        Text,
        Program,
        Running,  ///< the page's head or foot
        Margin,   ///< a note beside the text
        Footnote, ///< what stands below the text, in smaller type
    };

    /// Characters that follow one another in the page's text, as they do on the page.
    struct Part : TextExtent
    {
        bool isAfterBlank = false; ///< which the page's text need not have
        bool isRaised = false;     ///< as a power is
    };

    Kind kind = Kind::Text;
    std::vector<Part> parts; ///< in the order in which they are read, which may not be that of the text
    QRectF box;
    bool beginsBlock = false; ///< such as a paragraph, a list's item or a table's row
    int indent = 0;           ///< of a program's line, in letters
};

/// The lines of a PDF's page in reading order: first what is text, then the notes, then head and foot. Made
/// from where the letters stand. A value.
class PageLayout
{
public:
    PageLayout() = default;
    PageLayout(const PageLetters& letters, int page, const PdfHabits& habits);

    const std::vector<PageLine>& lines() const { return m_lines; }

    /// What `range` of the page's text takes in: all that is read from its first character to its last, or
    /// from the last to the first. Notes, head and foot drop out from between, unless it begins and ends
    /// there.
    std::vector<PageLine> linesIn(TextExtent range) const;

private:
    std::vector<PageLine> m_lines;
};

} // namespace formats
