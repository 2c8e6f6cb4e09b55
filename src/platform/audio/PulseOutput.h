#pragma once

#include "platform/audio/AudioOutput.h"

#include <QTimer>

/// Plays through the desktop's sound server, on a thread that nothing ever waits for: a server that hangs
/// is reported as having failed, and its thread is left to end when it can.
class PulseOutput : public AudioOutput
{
public:
    PulseOutput();
    ~PulseOutput() override;

    void enqueue(const AudioClip& clip) override;
    void clear() override;
    void setSpeed(double speed) override;

private:
    class Player;

    void report(int clip, qsizetype sample, bool isEnd);
    void fail();

    std::shared_ptr<Player> m_player;
    QList<int> m_unfinished;
    double m_speed = 1;
    /// Sound runs on the wall clock, whatever scheduler is installed.
    QTimer m_watchdog;
};
