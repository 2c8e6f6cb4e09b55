#pragma once

#include "formats/Pdf.h"

/// What there is to say of a PDF's page: all but its running head and foot. These are known by a page nearby
/// that has them too, with its own number.
formats::TextExtent bodyOf(const formats::SectionText& page, const formats::Pdf& title);
