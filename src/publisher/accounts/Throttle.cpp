#include "publisher/accounts/Throttle.h"

#include "publisher/Refusal.h"

#include <chrono>

namespace publisher {
namespace {

using std::chrono::seconds;

constexpr int freeAttempts = 5;
constexpr int mostDoublings = 6;
constexpr seconds firstWait{15};
constexpr seconds memory = std::chrono::hours(12);

seconds waitAfter(int attempts)
{
    return attempts < freeAttempts ? seconds(0)
                                   : firstWait * (1 << std::min(attempts - freeAttempts, mostDoublings));
}

} // namespace

void Throttle::beginAttempt(const QString& name, qint64 now)
{
    const std::scoped_lock lock(m_mutex);
    m_attempts.removeIf(
        [now](decltype(m_attempts)::iterator entry) { return seconds(now - entry->latest) > memory; });

    Attempts& attempts = m_attempts[name];
    if (seconds(std::abs(now - attempts.latest)) < waitAfter(attempts.count))
        throw Refusal(Refusal::TooManyAttempts,
                      tr("There have been too many attempts. Wait a little, then try again."));
    attempts = {attempts.count + 1, now};
}

void Throttle::excuse(const QString& name)
{
    const std::scoped_lock lock(m_mutex);
    --m_attempts[name].count;
}

void Throttle::forget(const QString& name)
{
    const std::scoped_lock lock(m_mutex);
    m_attempts.remove(name);
}

} // namespace publisher
