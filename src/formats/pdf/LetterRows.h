#pragma once

#include "formats/pdf/UprightLetters.h"

#include <map>
#include <set>
#include <tuple>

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
    Blanks(const std::vector<LetterRow>& rows, const PageLetters& page);

    /// As wide as it is; 0 if there is none. Arabic letters are wider where they end a word, which is on its
    /// left.
    double between(const LetterCluster& left, const LetterCluster& right, bool leftEndsWord) const;

private:
    using Kind = std::tuple<int, QChar, bool>;

    Kind kindOf(const LetterCluster& cluster, bool endsWord) const;
    bool reaches(const LetterCluster& left, const LetterCluster& right, bool leftEndsWord) const;
    double widthOf(const LetterCluster& cluster, bool endsWord) const;

    const PageLetters& m_page;
    std::map<Kind, std::set<double>> m_widths; ///< of letters without points, in units of their size
};

} // namespace formats
