#pragma once

#include <QString>

namespace formats {

/// Whether a PDF's outline is a tree of reasonable size. Qt Pdf follows one that loops until memory runs
/// out, and offers no way to stop it, so this has to be asked first.
bool hasSoundOutline(const QString& filePath);

} // namespace formats
