#pragma once

#include <QByteArray>
#include <QHash>
#include <QString>

#include <functional>
#include <optional>

namespace formats {

/// A style sheet, or an element's style, with the properties that early EPUB 3 titles write as "-epub-…"
/// under the names that they have had since.
QByteArray withPresentNames(const QByteArray& css);

/// How declarations set a phrase off from its line: as a power or an index, on a line of its own, beside the
/// text, or as something that has a place of its own on the page, or beyond its edge. Or else how they set
/// the phrases within, or number a list, if at all.
enum class PhraseStyle {
    Raised,
    Lowered,
    Apart,
    Spaced,     ///< within its line
    SideBySide, ///< the phrases within
    Beside,
    Placed,
    PlacedElsewhere, ///< in some other part of the title, and perhaps here
    OutOfSight,
    Unnumbered,
    Digits,
    SmallLetters,
    Letters,
    SmallNumerals,
    Numerals
};
std::optional<PhraseStyle> phraseStyle(const QString& declarations);
/// Adds the classes by which a style sheet does that. Many programs have no elements for it. And, as "ul ol",
/// the levels of lists that it numbers in a way of their own.
void addPhraseClasses(QHash<QString, PhraseStyle>& classes, const QByteArray& css);

/// A drawing's style sheet with the fonts of the families that it uses inside it, and no others. `dataUrlOf`
/// is asked for the addresses that the sheet gives.
QByteArray withOwnFonts(const QByteArray& css, const std::function<bool(const QByteArray& family)>& isUsed,
                        const std::function<QByteArray(const QString& address)>& dataUrlOf);

} // namespace formats
