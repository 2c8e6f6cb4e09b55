/*
 * Counts attempts per name, in memory and under one mutex. An attempt that comes too soon after
 * the last admitted one is refused and changes neither count nor time.
 */
#include "publisher/accounts/Throttle.h"

#include "publisher/Refusal.h"

namespace publisher {
namespace {

using std::chrono::seconds;

constexpr int mostDoublings = 6;
constexpr seconds firstWait{15};
constexpr seconds memory = std::chrono::hours(12);

} // namespace

void Throttle::beginAttempt(const QString& name, qint64 now)
{
    const std::scoped_lock lock(m_mutex);
    m_attempts.removeIf(
        [now](decltype(m_attempts)::iterator entry) { return seconds(now - entry->latest) > memory; });

    Attempts& attempts = m_attempts[name];
    // The distance counts in both directions, so a clock that was set back does not prolong the
    // wait by the whole jump.
    if (seconds(std::abs(now - attempts.latest)) < waitAfter(attempts.count))
        throw Refusal(Refusal::TooManyAttempts,
                      tr("There have been too many attempts. Wait a little, then try again."));
    attempts = {attempts.count + 1, now};
}

// With 5 free attempts, the sixth must come 15 seconds after the fifth, the seventh 30 after that,
// and from the twelfth on the wait stays at 15 * 64 = 960 seconds.
seconds Throttle::waitAfter(int attempts) const
{
    return attempts < m_freeAttempts ? seconds(0)
                                     : firstWait * (1 << std::min(attempts - m_freeAttempts, mostDoublings));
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
