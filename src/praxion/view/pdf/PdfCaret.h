#pragma once

// Where the keyboard's caret can be on a PDF's page. All of it is slow, and for a worker thread.

#include "praxion/view/Renderer.h"
#include "praxion/view/pdf/PdfSource.h"
#include "praxion/view/text/CaretMove.h"

/// As `Renderer::stepByLine`.
std::optional<formats::CaretPlace> placeByLine(PdfSource& source, const formats::CaretPlace& caret,
                                               Direction direction, bool toEdge);
/// Where a key takes the end of a selection that began at `start`, on to the next page too.
formats::CaretPlace extendedBy(const CaretMove& key, const formats::CaretPlace& start,
                               const formats::CaretPlace& end, PdfSource& source);

/// What lies between two carets, from the one that is read first.
formats::CfiRange rangeBetween(PdfSource& source, formats::CaretPlace one, formats::CaretPlace other);
bool isReadBefore(PdfSource& source, const formats::CaretPlace& one, const formats::CaretPlace& other);

/// The words that each link of a page lies over.
QList<PageLink> linksInText(PdfSource& source, int page);
/// For the address of one of them, without its area.
PdfLink linkTo(const QString& address);
/// Where a link within the title leads.
formats::Cfi targetOf(PdfSource& source, const PdfLink& link);
