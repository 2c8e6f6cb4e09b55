#pragma once

#include "formats/decoder/Protocol.h"

namespace formats {

/// A character of a page's text, and a letter that the page shows for it, or its share of one.
struct LetterPair
{
    int character = 0;
    int letter = 0;
    QRectF box;
    bool isExtra = false; ///< whether the text lacks the letter, which follows the character
};

/// Lays the text that Qt Pdf has of a page beside the letters that poppler saw there. None if the two have
/// little in common.
std::vector<LetterPair> pairsOf(const QString& text, const std::vector<PrintedLetter>& letters);

/// Whether a line ends there, or a word. Other blank characters are the codes that some fonts have for
/// letters.
bool isBlank(const QString& text, int at);

} // namespace formats
