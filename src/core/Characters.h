#pragma once

// Lengths as a reader counts them: an accented letter or an emoji is one character.

#include <QString>

qsizetype characterCount(const QString& text);
QString firstCharacters(const QString& text, qsizetype count);
