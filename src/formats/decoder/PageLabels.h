#pragma once

#include <QByteArrayView>
#include <QString>

#include <vector>

namespace formats {

/// A label for each page of a PDF. Qt Pdf knows them too, but looks for each through all pages before it,
/// which takes half a minute in the longest manuals. Empty if the file can't be read.
std::vector<QString> pageLabelsOf(QByteArrayView file, int pageCount);

} // namespace formats
