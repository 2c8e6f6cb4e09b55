#pragma once

#include <QList>
#include <QObject>

#include <functional>
#include <memory>

/// One channel of sound, and where in it to begin.
struct AudioClip
{
    int id = 0;
    int sampleRate = 0;
    QList<qint16> samples;
    qsizetype start = 0;
    /// The samples that are worth a word when they are heard, in order.
    QList<qsizetype> landmarks;
};

/// Plays clips one after the other without a gap, and tells when their landmarks are heard. No call waits.
/// Owned by whoever makes it.
class AudioOutput : public QObject
{
    Q_OBJECT

public:
    using Factory = std::function<std::unique_ptr<AudioOutput>()>;

    /// The desktop's sound server, unless a test has installed something else.
    static std::unique_ptr<AudioOutput> make();
    /// An empty factory restores the sound server.
    static void install(Factory factory);

    virtual void enqueue(const AudioClip& clip) = 0;
    /// Falls silent and drops all clips, of which nothing more is reported.
    virtual void clear() = 0;
    /// Holds at once, and leaves the pitch as it is.
    virtual void setSpeed(double speed) = 0;

signals:
    /// Just past a landmark, or simply some way on.
    void reached(int clip, qsizetype sample);
    void finished(int clip);
    /// All clips have been dropped. The next one tries again.
    void failed();
};
