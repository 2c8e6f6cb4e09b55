#pragma once

#include "formats/SectionText.h"
#include "formats/pdf/PageLayout.h"
#include "formats/pdf/ReadingOrder.h"

namespace formats {

/// Characters of one size that follow one another in the page's text, and side by side on the page.
struct Stretch : TextExtent
{
    QRectF box;
    double size = 0;
    bool isAfterBlank = false;
};

/// Stretches that stand in one line. Boxes are as if the line ran to the right, whichever way it is turned.
struct PrintedLine
{
    std::vector<Stretch> stretches;
    QRectF box;
    double size = 0; ///< of most of its letters
    double foot = 0; ///< where most of them stand; signs of mathematics may hang lower
    int turns = 0;
    int letterCount = 0;
    int wordCount = 0;
    PageLine::Kind kind = PageLine::Kind::Text;
    int indent = 0;
    bool isAfterEmptyLine = false;
    bool beginsBlock = true;
    PageLine::Cell cell;

    bool isText() const { return kind == PageLine::Kind::Text || kind == PageLine::Kind::Program; }
    bool isInTable() const { return cell.row > 0; }
    /// What stands beside this line, on the same level.
    void append(const PrintedLine& other);
};

/// Office programs draw the signs of another font after the rest of their line. Puts them where they stand,
/// unless letters stand above each other, as in a formula.
void sortMixedLines(std::vector<PrintedLine>& lines, const PageLetters& page);

QStringView textOf(const PageLetters& page, const PrintedLine& line);
double firstWordWidth(const PageLetters& page, const PrintedLine& line);
bool isSameSize(double one, double other, bool isScanned = false);
bool shareColumn(const QRectF& one, const QRectF& other);
/// Whether a letter or stretch is smaller than the one beside it, and ends above its foot.
bool isRaisedBeside(const auto& sign, const auto& word)
{
    return sign.size < 0.9 * word.size && sign.box.bottom() < word.box.bottom() - 0.15 * word.size;
}
/// Whether `mark` stands to the left of `line`, at most so many sizes of its type away.
bool hangsBefore(const PrintedLine& mark, const PrintedLine& line, double widestGap);

/// The page cut wherever letters don't stand side by side, or have a wide gap between them. In the order in
/// which it is read.
std::vector<PrintedLine> piecesOf(const PageLetters& page);

} // namespace formats
