#pragma once

#include <QByteArray>

#include <functional>

namespace formats {

/// A style sheet, or an element's style, with the properties that early EPUB 3 titles write as "-epub-…"
/// under the names that they have had since.
QByteArray withPresentNames(const QByteArray& css);

/// A drawing's style sheet with the fonts of the families that it uses inside it, and no others. `dataUrlOf`
/// is asked for the addresses that the sheet gives.
QByteArray withOwnFonts(const QByteArray& css, const std::function<bool(const QByteArray& family)>& isUsed,
                        const std::function<QByteArray(const QString& address)>& dataUrlOf);

} // namespace formats
