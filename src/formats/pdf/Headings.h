#pragma once

#include <QRegularExpression>

namespace formats {

/// Finds the heading that the contents name `title`, as its first capture. They may leave out its number, and
/// have other quotes and blanks. Nothing else stands on its lines, unless the text runs on after it.
QRegularExpression headingPattern(const QString& title, bool isRunIn = false);

} // namespace formats
