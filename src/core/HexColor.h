#pragma once

#include <QColor>

/// Reads RGB, RRGGBB or AARRGGBB, ignoring punctuation and blanks at both ends. Never fails: another
/// length gives the clear colour, and reading stops at the first character that is no hex digit.
QColor colorFromHex(QStringView text);
inline QColor colorFromHex(const QString& text)
{
    return colorFromHex(QStringView(text));
}

/// The contrast between two opaque colours as WCAG defines it, from 1 to 21.
double contrastRatio(const QColor& first, const QColor& second);
