#pragma once

#include "platform/SaveFile.h"
#include "platform/process/Packing.h"

#include <QCache>
#include <QDateTime>
#include <QFile>
#include <QFileInfo>

#include <future>
#include <memory>
#include <mutex>
#include <optional>

namespace formats {

/// What was made of the pages that were wanted last. If several threads want the same page, the first makes
/// it for all.
template <typename Value>
class PageCache
{
public:
    explicit PageCache(int pageCount) : m_pages(pageCount) {}

    std::shared_ptr<const Value> get(int page, const auto& make)
    {
        const std::shared_future<std::shared_ptr<const Value>> made = [&] {
            const std::scoped_lock lock(m_mutex);
            if (!m_pages.contains(page))
                m_pages.insert(page, new std::shared_future(std::async(std::launch::deferred, [make] {
                                   return std::make_shared<const Value>(make());
                               })));
            return *m_pages[page];
        }();
        try {
            return made.get();
        } catch (...) {
            const std::scoped_lock lock(m_mutex);
            m_pages.remove(page); // it may go better the next time
            throw;
        }
    }

private:
    QCache<int, std::shared_future<std::shared_ptr<const Value>>> m_pages;
    std::mutex m_mutex;
};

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
