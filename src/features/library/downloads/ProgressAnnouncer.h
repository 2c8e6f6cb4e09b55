#pragma once

#include <QString>

#include <chrono>
#include <optional>

/// Keeps a running download from drowning out everything else that a screen reader has to say.
class ProgressAnnouncer
{
public:
    /// Says `text`, unless something was said in the last few seconds.
    void announce(const QString& text);

    /// Lets the next announcement through.
    void reset() { m_lastAnnounceTime.reset(); }

private:
    std::optional<std::chrono::milliseconds> m_lastAnnounceTime;
};
