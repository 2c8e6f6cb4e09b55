#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// In units of the type's size: what is a blank between two letters, and what parts one text from another.
constexpr double leastBlank = 0.15;
constexpr double widestBlank = 0.9;

/// How large the type of an initial is at least, in sizes of its text's.
constexpr double leastInitial = 1.7;

/// What this share of `numbers`, which aren't none, falls short of.
double quantile(std::vector<double> numbers, double share = 0.5);

/// Added to the quarter turns of a page that is read leftward: it is seen in a mirror.
constexpr int mirrored = 4;

/// The same box as if its line ran to the right, and back.
QRectF turnedUpright(const QRectF& box, int turns);
QRectF turnedBack(const QRectF& box, int turns);

/// Whether two boxes are as high up, so far as raised and lowered signs are.
bool areLevel(const QRectF& one, const QRectF& other);

/// Whether a line stands upright: a single letter may be as narrow, but not as tall.
bool isUprightLine(const QRectF& box);

bool runsLeftward(QChar character);

/// As `PageLetters::slant`.
double slantOf(const PageLetters& page);

/// Whether the page is askew, or its text was recognised: sizes of type, and ends of lines, are only
/// estimated.
bool wasScanned(const PageLetters& page);

/// One for each character of the page's text, as if all of its lines ran to the right, and level. Each has a
/// size, and is no taller than its line. Only what isn't seen has no box.
std::vector<Letter> uprighted(const PageLetters& page);

} // namespace formats
