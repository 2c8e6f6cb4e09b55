#pragma once

#include "formats/markup/Xml.h"

namespace formats::xml {

/// Builds the likeliest tree for preprocessed text that is not well-formed. It may come out empty.
void parseDamaged(const QByteArray& text, Repair repair, pugi::xml_document& document);

} // namespace formats::xml
