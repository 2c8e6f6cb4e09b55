#pragma once

#include "formats/Cfi.h"

#include <QString>

namespace formats {
class Pdf;
class Publication;
} // namespace formats

/// Whether anybody could tell where a page's letters stand. Else it is read in another way, but only for now.
bool hasPlaces(int page, const formats::Pdf& pdf);

/// What a selection of `range` in `title` has. `former` is what one had there in another edition: it tells
/// where lines end, which an EPUB leaves to the page. Empty if that can't be told, also if only for now.
QString wordsSelectedBy(const formats::CfiRange& range, const formats::Publication& title,
                        const QString& former);
