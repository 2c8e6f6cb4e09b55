#pragma once

#include "formats/decoder/Protocol.h"

namespace formats {

/// A character as both readers of a PDF spell it: a ligature is several, and an accented letter the bare one.
struct LetterUnit
{
    char32_t character = 0;
    int source = 0; ///< among the characters of its side
    QRectF box;     ///< if that is known
    int run = -1;   ///< in which it was drawn
};

/// Whether a line ends there, or a word. Other blank characters are the codes that some fonts have for
/// letters.
bool isBlank(const QString& text, int at);

/// Without blanks.
std::vector<LetterUnit> unitsOf(const QString& text);

/// Puts letters in the order in which `runs` have them.
std::vector<LetterUnit> unitsOf(const std::vector<PrintedLetters::Letter>& letters,
                                const std::vector<QRectF>& runs);
/// From top to bottom and from left to right, with a line feed after each row.
std::vector<LetterUnit> unitsByRow(const std::vector<PrintedLetters::Letter>& letters);

bool areOnOneLine(const LetterUnit& letter, const LetterUnit& next);
/// With no blank between them.
bool standTogether(const LetterUnit& letter, const LetterUnit& next);

} // namespace formats
