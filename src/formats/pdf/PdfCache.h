#pragma once

#include "platform/SaveFile.h"
#include "platform/process/Packing.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <optional>

namespace formats {

/// Keeps what took long to find out about a PDF, until the file changes. Without a path for it, nothing is
/// kept.
template <typename Value>
class PdfCache
{
public:
    /// Keeps nothing.
    PdfCache() = default;
    /// Raise `version` whenever the value's fields, or the way they are found, change.
    PdfCache(QString path, QString pdfPath, int version)
        : m_path(std::move(path)), m_pdfPath(std::move(pdfPath)), m_version(version)
    {}

    std::optional<Value> load() const
    {
        QFile file(m_path);
        if (m_path.isEmpty() || !file.open(QFile::ReadOnly))
            return {};
        QByteArray known;
        Value value;
        QDataStream stream(&file);
        stream >> known >> value;
        return stream.status() == QDataStream::Ok && known == fingerprint() ? std::optional(value)
                                                                            : std::nullopt;
    }

    /// What can't be saved is merely found out again.
    void save(const Value& value) const
    {
        // A title that was removed meanwhile must leave nothing behind.
        if (SaveFile file(m_path);
            !m_path.isEmpty() && QFile::exists(m_pdfPath) && file.open(QFile::WriteOnly)) {
            file.write(pack(fingerprint(), value));
            file.commit();
        }
    }

private:
    QByteArray fingerprint() const
    {
        const QFileInfo pdf(m_pdfPath);
        return pack(m_version, pdf.size(), pdf.metadataChangeTime().toMSecsSinceEpoch());
    }

    QString m_path;
    QString m_pdfPath;
    int m_version = 0;
};

} // namespace formats
