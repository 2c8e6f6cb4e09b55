#pragma once

#include "platform/audio/AudioOutput.h"

#include <QPointer>

/// Stands in for the sound server for as long as it lives, with the voices still the real ones. Nothing is
/// heard until the test lets time pass, which it then does as fast as the voices can go. Make it before the
/// speech controller.
///
///     TestSpeaker speaker;
///     controller->playFromPageStart();
///     speaker.playUntil([&] { return heard.words.contains("tide"); });
class TestSpeaker
{
    Q_DISABLE_COPY_MOVE(TestSpeaker)

public:
    TestSpeaker();
    ~TestSpeaker();

    /// Plays a moment at a time, and throws if it waits in vain.
    void playUntil(const std::function<bool()>& condition);

    /// Whether there is something to play at this moment.
    bool isSounding() const;

    /// As on a computer without a sound server.
    bool isBroken = false;
    /// The last that was set.
    double speed = 1;
    /// All that has been played, before stretching.
    QList<qint16> samples;

private:
    class Output;

    QList<QPointer<Output>> m_outputs;
};
