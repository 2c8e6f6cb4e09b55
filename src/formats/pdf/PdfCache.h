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

/// What takes long to find out about a PDF: done once, and kept until the file changes. Without a path for
/// it, it is only kept in here.
template <typename Value>
class PdfCache
{
public:
    PdfCache(QString path, QString pdfPath) : m_path(std::move(path)), m_pdfPath(std::move(pdfPath)) {}

    const Value& get(const std::function<Value()>& findOut) const
    {
        const std::scoped_lock lock(m_mutex);
        if (!m_value)
            m_value = load();
        if (!m_value) {
            m_value = findOut();
            save();
        }
        return *m_value;
    }

private:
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
    void save() const
    {
        // A title that was removed meanwhile must leave nothing behind.
        if (SaveFile file(m_path);
            !m_path.isEmpty() && QFile::exists(m_pdfPath) && file.open(QFile::WriteOnly)) {
            file.write(pack(fingerprint(), *m_value));
            file.commit();
        }
    }

    QByteArray fingerprint() const
    {
        const QFileInfo pdf(m_pdfPath);
        return pack(Value::version, pdf.size(), pdf.metadataChangeTime().toMSecsSinceEpoch());
    }

    const QString m_path;
    const QString m_pdfPath;
    mutable std::mutex m_mutex;
    mutable std::optional<Value> m_value;
};

} // namespace formats
