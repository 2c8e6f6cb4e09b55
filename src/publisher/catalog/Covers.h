#pragma once

#include <QCache>
#include <QHash>
#include <QSemaphore>

#include <future>
#include <mutex>

namespace publisher {

class Store;
struct Title;

/// Makes covers when they are asked for, and keeps the recent ones. One that could not be made is not
/// tried again until its file changes. Owned by the Service.
class Covers
{
public:
    explicit Covers(Store& store) : m_store(store) {}

    /// A JPEG; empty when the title has no cover.
    QByteArray imageOf(const Title& title);

private:
    QByteArray make(const Title& title);

    Store& m_store;
    QSemaphore m_pdfDecoders{3}; ///< anyone may ask for a cover, and each PDF takes a process
    std::mutex m_mutex;
    QHash<QString, std::shared_future<QByteArray>> m_underWay;
    QCache<QString, QByteArray> m_recent{8 << 20};
};

} // namespace publisher
