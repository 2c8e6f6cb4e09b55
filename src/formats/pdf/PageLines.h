#pragma once

#include "formats/SectionText.h"
#include "formats/pdf/letters/UprightLetters.h"

#include <span>
#include <vector>

namespace formats {

struct PdfHabits;
struct TextEdges;

/// A line of a page as it is read. Boxes are as if it ran to the right, whichever way it is turned.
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

    /// Characters of one size, on one foot, that follow one another in the page's text, and side by side on
    /// the page.
    struct Part : TextExtent
    {
        bool isAfterBlank = false; ///< which the page's text need not have
        QRectF box;
        double size = 0;
        double foot = 0;     ///< where most of its letters stand
        int height = 0;      ///< 1 as a power is, and -1 as an index
        int inner = 0;       ///< likewise, within a power or an index
        int innermost = 0;   ///< and within that
        bool isName = false; ///< of what a brace stretches over, and no index of its last letter
        int blankCount = 1;  ///< before it, if any; only programs and algorithms have several
    };

    /// Of a table.
    struct Cell
    {
        int row = 0; ///< counted on the page; 0 where there is no table
        int column = 0;

        bool operator==(const Cell&) const = default;
    };

    std::vector<Part> parts; ///< in the order in which they are read, which may not be that of the text
    QRectF box;              ///< null if nobody could tell where the page's letters stand
    double size = 0;         ///< of most of its letters
    double foot = 0;         ///< where the boxes of most of them end; signs of mathematics may hang lower
    int turns = 0;
    int letterCount = 0;
    int wordCount = 0;
    Kind kind = Kind::Text;
    Cell cell;
    int formula = 0;         ///< counted on the page, if it has several lines, as a matrix; 0 elsewhere
    bool beginsBlock = true; ///< such as a paragraph, a list's item or a table's row
    int indent = 0;          ///< of a program's line or an algorithm's step, in blanks
    double blankWidth = 0;   ///< likewise; 0 elsewhere
    bool isAfterEmptyLine = false;
    bool isRest = false;   ///< of such a line, for which that had no room
    bool isBroken = false; ///< within a word or a program's line, with a sign that tells so
    int hyphen = -1;       ///< its last character, if that breaks a word, which may go on in the next line

    bool isText() const { return kind == Kind::Text || kind == Kind::Program; }
    bool isInTable() const { return cell.row > 0; }
    bool hasIndent() const { return isText() && blankWidth > 0 && !isRest; }
    /// Whether it was taken for mere text so far.
    bool isPlain() const { return kind == Kind::Text && !isInTable(); }
};

/// The page cut wherever letters don't stand side by side, or have a wide gap between them. In the order in
/// which it is read.
std::vector<PageLine> piecesOf(const PageLetters& page, const PdfHabits& habits, const TextEdges& edges);

/// Joins the words that `piecesOf` parted at a line between columns, and that turned out to be in no table.
void joinAtWalls(std::vector<PageLine>& pieces, const PageLetters& page);

/// Puts pieces that stand on one level, and are of one kind, into lines. Some are drawn long after what
/// stands beside them.
std::vector<PageLine> joined(std::vector<PageLine> pieces, const PageLetters& page, const PdfHabits& habits);

/// Whether a line of the page's `text` begins with an initial, or with a chapter's number that is as large.
bool hasInitial(QStringView text, const PageLine& line);
/// Whether it begins with an icon that is taller than the line, as a note in a box may.
bool hasIcon(QStringView text, const PageLine& line);
QStringView textOf(const PageLetters& page, const PageLine& line);
bool hasLetter(const PageLetters& page, const PageLine& line);
double firstWordWidth(const PageLetters& page, const PageLine& line);
/// How wide the letters of each font are where they are all equally wide, in sizes of the type; 0 for others.
std::vector<double> typewriterWidths(const PageLetters& page, const PdfHabits& habits);
/// How much of a line is set in such fonts.
double typewrittenShare(const PageLetters& page, const PageLine& line, const std::vector<double>& widths);
bool isSameSize(double one, double other, bool isScanned = false);
bool isLarger(double one, double other);
bool shareColumn(const QRectF& one, const QRectF& other);
/// Whether the line between two columns of a table stands between two boxes of a line.
bool hasWallBetween(const PageLetters& page, const QRectF& left, const QRectF& right);
/// Whether a letter or part is smaller than the one beside it, and stands higher.
bool isRaisedBeside(const auto& sign, const auto& word)
{
    return sign.size < 0.9 * word.size && sign.foot < word.foot - 0.2 * word.size;
}
/// Whether `line` stands lower than `other` in a column that they share.
bool isBelow(const PageLine& line, const PageLine& other);
/// Whether two lines begin at the same edge.
bool beginTogether(const PageLine& line, const PageLine& other);
/// Whether `line` is the next one after `previous` in type of its size, if they share a column.
bool isRightBelow(const PageLine& line, const PageLine& previous, bool isScanned = false);
/// Whether `line` stands right below `previous` and begins at the same edge.
bool goesOnBelow(const PageLine& line, const PageLine& previous);
/// Whether `box` is as wide as several lines of a narrow column that have no gaps. Then it is one of a
/// justified text, whose blanks may be as wide as the gaps of a table.
bool fillsNarrowText(std::span<const PageLine> lines, const QRectF& box);
/// Whether `line` stands higher up than the one before it, and beside that.
bool isInNextColumn(const PageLine& line, const PageLine& previous);
/// Whether `line` begins so far behind another one of a slide that both are of columns.
bool isInColumnBeside(const PageLine& line, const PageLine& other);
/// How far lines go: up to where several end together, or as far as the longest.
double edgeOf(std::span<const PageLine> lines);
/// Whether the next line's first word would go into `line` if that went on up to `right`.
bool hasRoomForNext(const PageLetters& page, const std::vector<PageLine>& lines, size_t line, double right);
/// Finds the lines of a program or a poem that are `leastStep` times as far below the one before as others.
void markEmptyLines(std::span<PageLine> block, double leastStep);
/// Whether `mark` stands to the left of `line`, at most so many sizes of its type away.
bool hangsBefore(const PageLine& mark, const PageLine& line, double widestGap);

} // namespace formats
