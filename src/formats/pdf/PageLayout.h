#pragma once

#include "formats/SectionText.h"
#include "formats/pdf/PageLetters.h"
#include "formats/pdf/PdfHabits.h"

namespace formats {

/// A line of a page as it is read.
struct PageLine
{
    enum class Kind {
        Text,
        Program,
        Margin,   ///< a note beside the text
        Figure,   ///< or a table, with its caption, that stands within a paragraph
        Footnote, ///< what stands below the text, in smaller type
        Running,  ///< the page's head or foot
    };

    /// Characters that follow one another in the page's text, as they do on the page.
    struct Part : TextExtent
    {
        bool isAfterBlank = false; ///< which the page's text need not have
        int height = 0;            ///< 1 as a power is, and 2 as that of a power
    };

    /// Of a table.
    struct Cell
    {
        int row = 0; ///< counted on the page; 0 where there is no table
        int column = 0;

        bool operator==(const Cell&) const = default;
    };

    Kind kind = Kind::Text;
    std::vector<Part> parts; ///< in the order in which they are read, which may not be that of the text
    QRectF box;              ///< null if nobody could tell where the page's letters stand
    bool beginsBlock = true; ///< such as a paragraph, a list's item or a table's row
    int indent = 0;          ///< of a program's line, in letters
    bool isAfterEmptyLine = false;
    Cell cell;
    int hyphen = -1; ///< its last character, if that breaks a word, which may go on in the next line

    bool isText() const { return kind == Kind::Text || kind == Kind::Program; }
};

/// The lines of a PDF's page in reading order: its head, the text, and the foot. A note stands between two
/// paragraphs, wherever the page has it. Made from where the letters stand. A value.
class PageLayout
{
public:
    PageLayout() = default;
    PageLayout(const PageLetters& letters, int page, const PdfHabits& habits);

    int page() const { return m_page; }
    const std::vector<PageLine>& lines() const { return m_lines; }
    /// Null if there is none.
    const PageLine* firstOfText() const;
    const PageLine* lastOfText() const;
    /// Whether the page seems to end within a paragraph or program. The next page has a say too: its first
    /// line of text doesn't begin a block then.
    bool endsWithinBlock() const { return m_endsWithinBlock; }

    /// What `range` takes in of this page: all that is read from its first character to its last, or from the
    /// last to the first. Notes, head and foot drop out from between, unless it begins and ends in them: then
    /// the text does. A small fraction is taken in as a whole, since it is marked so.
    std::vector<PageLine> linesIn(const CfiRange& range) const;

private:
    /// Whether two lines are of one note, or both are of the margin.
    bool isWithinNotes(size_t line, size_t other) const;
    size_t firstOfBlock(size_t line) const;

    int m_page = 0;
    std::vector<PageLine> m_lines;
    std::vector<TextExtent> m_smallFractions;
    bool m_endsWithinBlock = false;
};

} // namespace formats
