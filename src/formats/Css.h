#pragma once

#include "formats/text/Script.h"

#include <QByteArray>
#include <QHash>

#include <functional>
#include <optional>

namespace formats {

/// A style sheet, or an element's style, with the properties that early EPUB 3 titles write as "-epub-…"
/// under the names that they have had since.
QByteArray withPresentNames(const QByteArray& css);

/// How declarations set small text off from its line, as that of a power or an index.
std::optional<Script::Height> scriptHeight(const QString& declarations);
/// The classes by which a style sheet does that. Many programs have no elements for it.
QHash<QString, Script::Height> scriptClasses(const QByteArray& css);

/// A drawing's style sheet with the fonts of the families that it uses inside it, and no others. `dataUrlOf`
/// is asked for the addresses that the sheet gives.
QByteArray withOwnFonts(const QByteArray& css, const std::function<bool(const QByteArray& family)>& isUsed,
                        const std::function<QByteArray(const QString& address)>& dataUrlOf);

} // namespace formats
