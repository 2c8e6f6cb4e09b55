#pragma once

#include "formats/pdf/UprightLetters.h"

#include <span>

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

/// How wide most blanks in rows are, in units of the type's size; 0 if there are too few to tell.
double usualBlank(std::span<const LetterRow> rows, const PageLetters& page);

/// How wide the blank between neighbours in a row is, where it is `usual` that wide; 0 if there is none.
double blankBetween(const LetterCluster& left, const LetterCluster& right, const PageLetters& page,
                    double usual);

} // namespace formats
