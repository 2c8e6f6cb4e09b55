#pragma once

#include <QByteArray>

namespace formats {

/// A style sheet, or an element's style, with the properties that early EPUB 3 titles write as "-epub-…"
/// under the names that they have had since.
QByteArray withPresentNames(const QByteArray& css);

} // namespace formats
