#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// A letter of a page where it would stand if its line ran to the right, whichever way it runs or is turned.
struct ReadLetter
{
    int place = 0; ///< in the page's text
    QRectF box;
    int turns = 0;        ///< what `turnedBack` takes
    bool isMoved = false; ///< as all letters of a line with Hebrew or Arabic
};

/// Added to the quarter turns of a page that is read leftward: it is seen in a mirror.
constexpr int mirrored = 4;

/// In units of the type's size: what is a blank between two letters, and what parts one text from another.
constexpr double leastBlank = 0.15;
constexpr double widestBlank = 0.9;

/// Of its type. Some files say that it is nothing.
double sizeOf(const Letter& letter);

/// The letters of the page, in the order of its text.
std::vector<ReadLetter> uprightLetters(const PageLetters& page);

/// The same box on the page, and as if its line ran to the right.
QRectF turnedUpright(const QRectF& box, int turns);
QRectF turnedBack(const QRectF& box, int turns);

/// Whether two boxes are as high up, so far as raised and lowered signs are.
bool areLevel(const QRectF& one, const QRectF& other);

} // namespace formats
