#pragma once

#include <QByteArray>

namespace formats {

/// Leaves a parser only tags, legal characters and XML's own references. Comments and the doctype go,
/// CDATA becomes text, stray ampersands are escaped, and named entities are resolved: HTML's, and the
/// document's own where they are plain text. External and nested entities come to nothing.
/// Throws FormatError when the document has unreasonably many tags.
QByteArray preprocess(const QByteArray& utf8);

} // namespace formats
