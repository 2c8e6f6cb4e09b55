#pragma once

#include <QList>
#include <QString>

#include <optional>

namespace voices {

/// What a voice's program is asked to say.
struct Request
{
    /// In UTF-16 units.
    static constexpr int longestText = 300;

    QString voice;
    QString text;

    QByteArray encoded() const;
    static Request decode(const QByteArray& bytes);
};

/// A sentence as sound, in one channel. It travels between processes, and from the service, as CBOR.
struct Speech
{
    /// Where in the sound a word begins. A voice has its own idea of words: it may mark a number several
    /// times, and two short words once.
    struct Mark
    {
        int character = 0;
        int sample = 0;
    };

    static constexpr int loudestSilence = 150;

    int sampleRate = 16'000;
    QList<qint16> samples;
    /// Both members rise from each to the next, and no sample lies past the end.
    QList<Mark> marks;

    static bool isSound(qint16 sample) { return std::abs(sample) > loudestSilence; }

    /// Passes over a mark that would be out of order.
    void addMark(Mark mark);
    /// Takes the silence off both ends.
    void trim();

    QByteArray encoded() const;
    /// None for bytes that are no speech. They need not be trusted.
    static std::optional<Speech> decode(const QByteArray& bytes);
};

} // namespace voices
