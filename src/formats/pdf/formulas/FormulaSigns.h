#pragma once

#include "formats/pdf/PageLetters.h"

// The signs of formulas: what each may have beside it, and how the large ones get into their lines.

namespace formats {

/// Where minus signs and the bars of fractions are above the foot of their line, in sizes of the type.
constexpr double barHeight = 0.25;

/// Those that may be taller than a line; each closing one has the place of its opening one.
constexpr QStringView openingBrackets = u"([{|∥", closingBrackets = u")]}|∥";

bool isIntegral(QChar sign);
/// Whether a word above it may say in which way it is meant.
bool isRelation(QChar sign);
/// Whether it is the sign of a sum or the like, whose limits stand above and below it, or beside it, or one
/// that may have a word there, as "=" and an arrow.
bool hasLimits(QChar sign);
/// Whether a sign may have powers and indices, as letters do.
bool takesScripts(QChar sign);

/// Whether a font is made for formulas, as "LatinModernMath-Regular". It has brackets of all sizes.
bool isForFormulas(const QString& font);
/// Whether it is the one from which office programs take the signs of formulas.
bool isSymbolFont(const QString& font);

/// For a sign that TeX hangs from above.
void putInLine(Letter& sign, double foot);

/// TeX hangs the signs of sums and large brackets from above their lines, and office programs and browsers
/// enlarge them. Gives them the type of their lines. `codes` are those that the fonts have for the letters.
void putSignsInLine(PageLetters& page, const std::vector<quint32>& codes);

} // namespace formats
