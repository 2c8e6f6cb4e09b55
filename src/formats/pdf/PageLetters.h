#pragma once

#include "formats/SectionText.h"
#include "formats/decoder/Protocol.h"

#include <algorithm>
#include <map>
#include <set>
#include <span>
#include <vector>

namespace formats {

/// What stands above and below a bar.
struct Fraction
{
    struct Side : TextExtent
    {
        /// Whether a letter is one of its own. The file may have others between them.
        bool holds(int place) const
        {
            return std::ranges::any_of(pieces, [=](TextExtent piece) { return piece.contains(place); });
        }
        std::vector<int> places() const;

        std::vector<TextExtent> pieces; ///< the file may draw those of both sides in turns
        double size = 0;                ///< of its largest type
        double foot = 0;                ///< the height of that type's foot
    };

    TextExtent extent() const { return {std::min(above.start, below.start), std::max(above.end, below.end)}; }
    bool holds(int place) const { return above.holds(place) || below.holds(place); }

    Side above;
    Side below;
    QRectF bar;
    double size = 0; ///< of the type in its line
};

/// What a bar or a brace stretches over, as that of a root or of a mean does, or what is underlined.
struct Covered : TextExtent
{
    int root = -1; ///< where its sign is; -1 if it has none
    QChar mark;    ///< that of a mere line
};

/// What stands above the sign of a sum or the like, and below it, above "=", or below "lim".
struct Limits
{
    TextExtent sign;
    TextExtent above;
    TextExtent below;
    double foot = 0;       ///< that of the formula's line
    bool isName = false;   ///< of all that a brace stretches over, which is the `sign` then
    bool areBelow = false; ///< both, one under the other
};

/// What stands in a large bracket in several rows, as a matrix does, or the cases of a function.
struct BracketedRows
{
    TextExtent extent() const { return {rows.front().start, rows.back().end}; }

    int bracket = 0;  ///< the opening one
    int closing = -1; ///< cases have none
    std::vector<TextExtent> rows;
};

/// What stands on one page of a PDF: the characters that stored places count, in the file's order but for
/// formulas that were drawn font by font, and where each is printed. A value.
struct PageLetters
{
    QString text;
    /// One for each of `text`, whose box is null if nothing is seen; none if their places could not be told.
    std::vector<Letter> letters;
    std::set<int> largeSigns;        ///< of formulas: sums, and brackets that are taller than a line
    double slideWidth = 0;           ///< also of a page that is set like a slide; 0 for others
    double slant = 0;                ///< how far the lines fall for each step to the right, as of a scan
    std::vector<QString> fonts;      ///< their names; bitmap fonts have only a number
    std::vector<Fraction> fractions; ///< those within others come first
    std::vector<Covered> covered;
    std::vector<Limits> limits;
    std::vector<BracketedRows> rows; ///< those within others come last
    /// Those of items that are drawn after their formulas. The text may have them amid these.
    std::vector<TextExtent> lateNumbers;
    std::vector<QRectF> rules; ///< thin and level, as between the rows of a table
    std::vector<QRectF> walls; ///< thin and upright, between its columns
    std::vector<QRectF> dots;  ///< or small squares, as before the items of a browser's lists
    std::map<int, QString>
        spelling;             ///< what the page shows in place of a character, where `text` has it wrong
    std::set<int> ownHyphens; ///< at the ends of lines, where the file tells them from those of broken words
    std::set<int> spacedLetters; ///< which stand apart from the letter before, but go on with its word
};

/// Lays what poppler tells of a page's letters beside the text that Qt Pdf has of it. The two differ in a few
/// characters, and poppler's have an order of their own.
PageLetters withPlaces(const QString& text, PrintedLetters printed);

/// Whether a letter is seen, in a line that isn't turned. The second half of a character has no place of its
/// own.
bool isSeen(const PageLetters& page, int at);
/// The letter seen next before `at`, or after it; -1 if there is none.
int nextSeen(const PageLetters& page, int at, int step);

QRectF boxOf(std::span<const Letter> letters, TextExtent extent);
void extend(TextExtent& extent, TextExtent by);

/// Whether a font has no name, by which it could be known on other pages, but a number in its file.
bool isBitmapFont(QStringView name);

} // namespace formats
