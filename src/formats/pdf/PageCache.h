#pragma once

#include <QCache>

#include <future>
#include <memory>
#include <mutex>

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

} // namespace formats
