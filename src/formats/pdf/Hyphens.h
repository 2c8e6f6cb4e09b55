#pragma once

#include <QString>

namespace formats {

/// Whether a line ends within a word, with a hyphen in any spelling.
bool endsWithinWord(QStringView line);

/// The word that ends right before `end` of `text`, and the one that begins at `start`; empty if there is
/// none.
QString wordBefore(const QString& text, int end);
QString wordAfter(const QString& text, int start);

/// What a reader sees between two parts of a word that stand in two lines: nothing, or a hyphen of the word's
/// own, as in "self-contained" and "pre- and postwar". `elsewhere` shows how the title spells its words.
QString hyphenBetween(const QString& before, const QString& after, const QString& elsewhere);

} // namespace formats
