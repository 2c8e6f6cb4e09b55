#pragma once

#include <QCoreApplication>
#include <QHash>

#include <memory>
#include <mutex>
#include <optional>

struct zip;

namespace formats {

/// A zip file, read into memory an entry at a time and never unpacked to disk. Safe from any thread.
/// A path that no entry has exactly is tried without regard to case.
class Archive
{
    Q_DECLARE_TR_FUNCTIONS(Archive)

public:
    /// Throws FormatError.
    explicit Archive(const QString& filePath);

    /// Sorted.
    QStringList paths() const;
    /// The entry's own spelling of `path`; empty without such an entry.
    QString find(const QString& path) const;
    /// Unpacked; 0 without such an entry.
    quint64 sizeOf(const QString& path) const;
    /// None when missing, damaged or larger than `limit`.
    std::optional<QByteArray> read(const QString& path, quint64 limit) const;

private:
    struct Entry
    {
        quint64 index = 0;
        quint64 size = 0;
        quint64 packedSize = 0;
        quint32 checksum = 0;
        bool isDeflated = false;
    };

    std::optional<QByteArray> readBytes(quint64 index, quint64 size, quint32 flags) const;

    mutable std::mutex m_mutex;
    std::unique_ptr<zip, void (*)(zip*)> m_zip;
    QHash<QString, Entry> m_entries;
    QHash<QString, QString> m_spellings;
};

} // namespace formats
