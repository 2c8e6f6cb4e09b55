#pragma once

#include "formats/decoder/Protocol.h"
#include "formats/pdf/PageLetters.h"

namespace formats {

/// Lays what poppler tells of a page's letters beside the text that Qt Pdf has of it. The two differ in a few
/// characters, and poppler's have an order of their own.
PageLetters withPlaces(const QString& text, PrintedLetters printed);

} // namespace formats
