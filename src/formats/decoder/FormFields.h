#pragma once

#include <QByteArray>

namespace formats {

/// The same PDF with its form fields, and what is filled in, as part of its pages. Empty if that fails.
QByteArray withFieldsDrawn(QByteArrayView file);

} // namespace formats
