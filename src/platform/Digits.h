#pragma once

#include <QString>

/// `text` with the decimal digits of every script as 0 to 9: "۷", "७" and "７" are each "7".
QString withPlainDigits(const QString& text);
