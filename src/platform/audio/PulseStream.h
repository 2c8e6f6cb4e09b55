#pragma once

#include "platform/audio/AudioOutput.h"

#include <deque>
#include <span>

struct pa_simple;
struct sonicStreamStruct;

/// A connection to the sound server at one sample rate, which knows what of all that was written has been
/// heard. Its calls block, and throw `std::runtime_error`. Owned by the thread of a `PulseOutput`.
class PulseStream
{
public:
    /// A place in a clip.
    struct Position
    {
        int clip = 0;
        qsizetype sample = 0;
        bool isEnd = false;
    };

    explicit PulseStream(int sampleRate);

    int sampleRate() const { return m_sampleRate; }

    /// Writes a moment of `clip`, and moves its start past that.
    void writeSome(AudioClip& clip, float speed);
    /// Pushes the last of what was written through the server's buffer.
    void writeSilence();
    void flush();

    bool hasUnheard() const { return !m_unheard.empty(); }
    QList<Position> takeHeard();

private:
    void write(std::span<const qint16> samples);

    const int m_sampleRate;
    std::unique_ptr<pa_simple, void (*)(pa_simple*)> m_server;
    std::unique_ptr<sonicStreamStruct, void (*)(sonicStreamStruct*)> m_stretcher;
    qint64 m_written = 0;
    /// Each with the number of samples that had been written when it was reached.
    std::deque<std::pair<qint64, Position>> m_unheard;
};
