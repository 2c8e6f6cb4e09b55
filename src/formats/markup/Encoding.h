#pragma once

#include <QByteArray>

namespace formats {

/// A document as valid UTF-8, whatever encoding it marks, declares or seems to have.
QByteArray toUtf8(const QByteArray& markup);

} // namespace formats
