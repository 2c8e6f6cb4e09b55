#pragma once

#include <QHash>

#include <chrono>
#include <mutex>

namespace publisher {

/// Slows guessing: after so many wrong tries under one name, each further one must wait twice as long.
/// Owned by whatever checks the secret.
class Throttle
{
public:
    explicit Throttle(int freeAttempts) : m_freeAttempts(freeAttempts) {}

    /// Counts the attempt as wrong beforehand, so that guessing in parallel gains nothing. Throws a
    /// Refusal while the name has to wait.
    void beginAttempt(const QString& name, qint64 now);
    /// Takes back one attempt that turned out to be no guess.
    void excuse(const QString& name);
    void forget(const QString& name);

private:
    struct Attempts
    {
        int count = 0;
        qint64 latest = 0;
    };

    std::chrono::seconds waitAfter(int attempts) const;

    const int m_freeAttempts;
    std::mutex m_mutex;
    QHash<QString, Attempts> m_attempts;
};

} // namespace publisher
