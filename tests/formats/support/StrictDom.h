#pragma once

#include "formats/Passage.h"

#include <memory>
#include <ostream>

struct _xmlDoc;

/// A document as a browser's XML parser builds it, to check CFIs against a tree that we didn't make.
class StrictDom
{
public:
    explicit StrictDom(const QByteArray& xml);

    /// Namespace errors count too.
    bool isWellFormed() const { return m_isWellFormed; }
    /// The text from `cfi` to the end of its node, or all the text of its element.
    QString textAt(const formats::Cfi& cfi) const;
    /// Whether the first and last character of every passage stand where its positions say.
    bool agreesWith(const std::vector<formats::Passage>& passages) const;

private:
    std::shared_ptr<_xmlDoc> m_document;
    bool m_isWellFormed = false;
};

namespace formats {
inline void PrintTo(const Cfi& cfi, std::ostream* stream)
{
    *stream << cfi.toString().toStdString();
}
} // namespace formats
