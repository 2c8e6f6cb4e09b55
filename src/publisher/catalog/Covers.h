#pragma once

#include <QCache>

#include <mutex>

namespace publisher {

struct Title;

/// Makes covers when they are asked for, and keeps the recent ones. Owned by the Service.
class Covers
{
public:
    /// A JPEG; empty when the title has no cover.
    QByteArray imageOf(const Title& title);

private:
    std::mutex m_mutex;
    QCache<QString, QByteArray> m_recent{8 << 20};
};

} // namespace publisher
