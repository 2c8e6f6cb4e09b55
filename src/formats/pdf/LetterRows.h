#pragma once

#include "formats/pdf/UprightLetters.h"

namespace formats {

/// A letter of a page where it would stand if its line ran to the right, whichever way it runs or is turned.
struct ReadLetter : Letter
{
    int place = 0;        ///< in the page's text
    bool isMoved = false; ///< as all letters of a line with Hebrew or Arabic
};

/// A letter with the accents or points that belong to it.
struct LetterCluster
{
    std::vector<ReadLetter> letters;
    QRectF box;
    double size = 0;
};

/// What stands side by side, from left to right.
using LetterRow = std::vector<LetterCluster>;

/// The widest gap within a row is in units of the type's size.
std::vector<LetterRow> rowsOf(std::vector<ReadLetter> letters, const PageLetters& page, double widestGap);

/// Tells where blanks stand between neighbours in a row.
class Blanks
{
public:
    Blanks(const LetterRow& row, const PageLetters& page);

    /// As wide as it is; 0 if there is none.
    double between(const LetterCluster& left, const LetterCluster& right) const;

private:
    /// A line may be set that tightly. Then it counts whether the page's text has a blank.
    static constexpr double thinnest = 0.06;

    /// In units of the type's size.
    static double gapBetween(const LetterCluster& left, const LetterCluster& right);

    const PageLetters& m_page;
    double m_usual = 0;
};

} // namespace formats
