#pragma once

#include "formats/SectionText.h"

namespace formats {

/// Makes paragraphs of a PDF page's characters, which come as printed lines and say nothing of structure.
SectionText textOfPdfPage(const QString& characters, int pageIndex, const QString& language = {});

} // namespace formats
