#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// Whether it is the sign of a sum or the like, whose limits stand above and below it, or beside it, or one
/// that may have a word there, as "=" and an arrow.
bool hasLimits(QChar sign);
/// Whether a sign may have powers and indices, as letters do.
bool takesScripts(QChar sign);

/// Whether a font is made for formulas, as "LatinModernMath-Regular". It has brackets of all sizes.
bool isForFormulas(const QString& font);
/// Whether it is the one from which office programs take the signs of formulas.
bool isSymbolFont(const QString& font);

/// TeX hangs the signs of sums and large brackets from above their lines, and office programs and browsers
/// enlarge them. Gives them the type of their lines. `codes` are those that the fonts have for the letters.
void putSignsInLine(PageLetters& page, const std::vector<quint32>& codes);

/// Finds the limits of sums, and the fractions, roots and lines over letters that `bars` show, which also
/// stand below words and between the rows of a table. TeX hangs the signs of roots from their bars; they are
/// put into their lines. The numbers of items that the text has amid formulas are found as well.
void findFormulaParts(PageLetters& page, std::vector<QRectF> bars);

/// Puts the parts of fractions and the limits of sums side by side into their lines, where they are read.
void layFlat(std::vector<Letter>& letters, const PageLetters& page);

} // namespace formats
