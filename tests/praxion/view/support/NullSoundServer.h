#pragma once

#include <QProcess>

#include <chrono>
#include <optional>

/// A real sound server that plays into nothing, and a listener to that. This process finds it for as long
/// as it lives. Throws if it does not start.
class NullSoundServer
{
public:
    using Clock = std::chrono::steady_clock;

    NullSoundServer();
    ~NullSoundServer();

    /// When the listener was handed the first and the latest sound since it last forgot.
    std::optional<Clock::time_point> firstSound;
    std::optional<Clock::time_point> lastSound;
    void forget() { firstSound = lastSound = std::nullopt; }

    /// For good. Listening takes this process a fifth of the work of speaking.
    void stopListening() { m_listener.kill(); }

    /// Runs the event loop until nothing has been heard for that long.
    void awaitSilence(std::chrono::milliseconds length);

private:
    void listen();

    QProcess m_server;
    QProcess m_listener;
    bool m_isListening = false;
};
