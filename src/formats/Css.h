#pragma once

#include <QByteArray>

#include <functional>

namespace formats {

/// A style sheet, or an element's style, with the properties that early EPUB 3 titles write as "-epub-…"
/// under the names that they have had since.
QByteArray withPresentNames(const QByteArray& css);

/// A drawing's style sheet with each font that `drawing` names inside it, and no others. `dataUrlOf` is asked
/// for the addresses that the sheet gives.
QByteArray withOwnFonts(const QByteArray& css, const QByteArray& drawing,
                        const std::function<QByteArray(const QString& address)>& dataUrlOf);

} // namespace formats
