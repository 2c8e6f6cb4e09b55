#pragma once

#include "formats/pdf/LetterBoxes.h"

#include <map>
#include <tuple>

namespace formats {

bool runsLeftward(QChar character);

/// A letter with the accents or points that belong to it.
struct LetterCluster
{
    std::vector<ReadLetter> letters;
    QRectF box;
    double size = 0;
};

/// What stands side by side, from left to right.
using LetterRow = std::vector<LetterCluster>;

std::vector<LetterRow> rowsOf(std::vector<ReadLetter> letters, const PageLetters& page);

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
    double widthOf(const LetterCluster& cluster, bool endsWord) const;

    const PageLetters& m_page;
    std::map<Kind, double> m_widths; ///< of letters without points, in units of their size
};

} // namespace formats
