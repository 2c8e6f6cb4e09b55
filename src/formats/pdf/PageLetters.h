#pragma once

#include "formats/SectionText.h"

#include <QRectF>

#include <map>
#include <vector>

namespace formats {

/// Where one character of a PDF page's text is printed, and in which type.
struct Letter
{
    QRectF box;    ///< in points from the top left corner of the page as it is shown; null if nothing is seen
    int font = -1; ///< among `PageLetters::fonts`
    double size = 0; ///< of the type, in points
    int turns = 0;   ///< clockwise, by quarters, from standing upright
};

/// Two stretches of a page's text that a bar parts.
struct Fraction
{
    struct Side : TextExtent
    {
        double size = 0; ///< of its largest type
        double foot = 0; ///< the height of that type's foot
    };

    Side above;
    Side below;
    QRectF bar;
    double size = 0; ///< of the type in its line
};

/// What stands on one page of a PDF: the characters that stored places count, in the file's order, and where
/// each is printed. A value.
struct PageLetters
{
    QString text;
    std::vector<Letter> letters;     ///< one for each of `text`; none if their places could not be told
    std::vector<QString> fonts;      ///< their names; bitmap fonts have none
    std::vector<Fraction> fractions; ///< those within others come first
    std::map<int, QString>
        spelling; ///< what the page shows in place of a character, where `text` has it wrong
};

} // namespace formats
