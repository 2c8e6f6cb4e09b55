/*
 * Puts the program on the session bus as an MPRIS player. Two adaptors, children of the same
 * `MediaControls`, are the D-Bus side: calls from the desktop come in through their slots and
 * leave as signals of `MediaControls`, which change no state here. The owner answers by calling
 * the setters, which store the new value and then announce it, so the desktop sees what really
 * happened and not what it asked for. Only an instance that got the object path sends anything.
 */
#include "platform/MediaControls.h"

#include "platform/AppFolders.h"

#include <QDBusAbstractAdaptor>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QGuiApplication>
#include <QTemporaryFile>

namespace {

constexpr QLatin1String path("/org/mpris/MediaPlayer2");

// Built anew on each call, so the application name has to be set before the first `MediaControls`
// is made and stay the same until the last is gone. An application called "Player" gets
// "org.mpris.MediaPlayer2.player".
QString serviceName()
{
    return "org.mpris.MediaPlayer2." + QCoreApplication::applicationName().toLower();
}

} // namespace

// The part about the program as a whole. `Quit` does nothing, in keeping with `CanQuit`, which is
// false.
class MprisRoot : public QDBusAbstractAdaptor
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.mpris.MediaPlayer2")
    Q_PROPERTY(QString Identity READ identity)
    Q_PROPERTY(QString DesktopEntry READ desktopEntry)
    Q_PROPERTY(bool CanRaise READ yes)
    Q_PROPERTY(bool CanQuit READ no)
    Q_PROPERTY(bool HasTrackList READ no)
    Q_PROPERTY(QStringList SupportedUriSchemes READ none)
    Q_PROPERTY(QStringList SupportedMimeTypes READ none)

public:
    explicit MprisRoot(MediaControls* controls) : QDBusAbstractAdaptor(controls), m_controls(*controls) {}

public slots:
    void Raise() { emit m_controls.raiseRequested(); }
    void Quit() {}

private:
    static QString identity() { return QGuiApplication::applicationDisplayName(); }
    static QString desktopEntry() { return QGuiApplication::desktopFileName(); }
    static bool yes() { return true; }
    static bool no() { return false; }
    static QStringList none() { return {}; }

    MediaControls& m_controls;
};

class MprisPlayer : public QDBusAbstractAdaptor
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.mpris.MediaPlayer2.Player")
    Q_PROPERTY(QString PlaybackStatus READ status)
    Q_PROPERTY(QVariantMap Metadata READ metadata)
    Q_PROPERTY(double Rate READ rate WRITE setRate)
    Q_PROPERTY(double MinimumRate READ minimumRate)
    Q_PROPERTY(double MaximumRate READ maximumRate)
    Q_PROPERTY(double Volume READ volume)
    Q_PROPERTY(qlonglong Position READ position)
    Q_PROPERTY(bool CanControl READ yes)
    Q_PROPERTY(bool CanPlay READ yes)
    Q_PROPERTY(bool CanPause READ yes)
    Q_PROPERTY(bool CanGoNext READ yes)
    Q_PROPERTY(bool CanGoPrevious READ yes)
    Q_PROPERTY(bool CanSeek READ no)

public:
    explicit MprisPlayer(MediaControls* controls) : QDBusAbstractAdaptor(controls), m_controls(*controls) {}

public slots:
    void Play()
    {
        if (!isPlaying())
            emit m_controls.playRequested();
    }

    void Pause()
    {
        if (isPlaying())
            emit m_controls.pauseRequested();
    }

    // Goes through the other two, so a stopped player is asked to play, just like a paused one.
    void PlayPause() { isPlaying() ? Pause() : Play(); }
    void Stop() { Pause(); }
    void Next() { emit m_controls.nextRequested(); }
    void Previous() { emit m_controls.previousRequested(); }

    // The interface has these whether or not a player can do them.
    void Seek(qlonglong) {}
    void SetPosition(const QDBusObjectPath&, qlonglong) {}
    void OpenUri(const QString&) {}

private:
    bool isPlaying() const { return m_controls.m_state == MediaControls::State::Playing; }
    // Indexed by the value of `State`, so the texts must keep the order of that enum: `Paused` is
    // 2 and gives "Paused".
    QString status() const { return std::array{"Stopped", "Playing", "Paused"}.at(int(m_controls.m_state)); }
    QVariantMap metadata() const { return m_controls.m_metadata; }
    double rate() const { return m_controls.m_rate; }
    double minimumRate() const { return m_controls.m_minimumRate; }
    double maximumRate() const { return m_controls.m_maximumRate; }
    static double volume() { return 1; }
    static qlonglong position() { return 0; }
    static bool yes() { return true; }
    static bool no() { return false; }

    // A rate of zero or less is taken as a wish to pause. With limits of 0.5 and 2, a wish for 3
    // is passed on as 2 and one for 0.1 as 0.5. `m_rate` stays as it is until the owner calls
    // `MediaControls::setRate`.
    void setRate(double rate)
    {
        if (rate > 0)
            emit m_controls.rateRequested(std::clamp(rate, minimumRate(), maximumRate()));
        else
            Pause();
    }

    MediaControls& m_controls;
};

MediaControls::MediaControls(double minimumRate, double maximumRate, QObject* parent)
    : QObject(parent), m_minimumRate(minimumRate), m_maximumRate(maximumRate),
      m_player(new MprisPlayer(this)), m_metadata{
                                           {"mpris:trackid", QVariant::fromValue(QDBusObjectPath("/track"))}}
{
    new MprisRoot(this);
    auto bus = QDBusConnection::sessionBus();
    // Exports the adaptors, which therefore have to exist by now. It fails if the path is taken on
    // this connection, as by an earlier instance. The name follows after the object, so that
    // whoever sees the name finds something behind it.
    m_isOnShow = bus.isConnected() && bus.registerObject(path, this);
    if (m_isOnShow)
        bus.registerService(serviceName());
}

MediaControls::~MediaControls()
{
    // An instance that never got the path must not take away the one that did.
    if (m_isOnShow) {
        QDBusConnection::sessionBus().unregisterService(serviceName());
        QDBusConnection::sessionBus().unregisterObject(path);
    }
}

void MediaControls::setTrack(const QString& title, const QStringList& artists)
{
    // Replaces these two entries and leaves the others, so the track's id and the last artwork
    // remain.
    m_metadata.insert({{"xesam:title", title}, {"xesam:artist", artists}});
    announce("Metadata");
}

void MediaControls::setArtwork(const QImage& image)
{
    // The desktop takes a picture by its address only, and keeps what it has read under that.
    auto file = std::make_unique<QTemporaryFile>(AppFolders::cache() + "/artwork-XXXXXX.png");
    // Flushed, since the desktop opens the file by its name and would miss what is still in the
    // buffer. On a failure the new file goes with `file`, and the earlier picture stays on show.
    if (!file->open() || !image.save(file.get(), "PNG") || !file->flush())
        return;
    // Deletes the previous picture's file, which is why it waits until the new one is complete.
    m_artwork = std::move(file);
    m_metadata["mpris:artUrl"] = QUrl::fromLocalFile(m_artwork->fileName()).toString(QUrl::FullyEncoded);
    announce("Metadata");
}

void MediaControls::setState(State state)
{
    // `exchange` stores the new state and returns the old one, so setting the same state again
    // announces nothing.
    if (std::exchange(m_state, state) != state)
        announce("PlaybackStatus");
}

void MediaControls::setRate(double rate)
{
    if (std::exchange(m_rate, rate) != rate)
        announce("Rate");
}

void MediaControls::announce(const QString& property)
{
    if (!m_isOnShow)
        return;
    // Qt doesn't send this signal for an adaptor's properties by itself. The value is read back
    // through the adaptor, so the member must be set before the call, and `property` must be
    // spelled as in its `Q_PROPERTY`. The empty list at the end would name properties that changed
    // without their value being sent.
    auto signal = QDBusMessage::createSignal(path, "org.freedesktop.DBus.Properties", "PropertiesChanged");
    signal << "org.mpris.MediaPlayer2.Player"
           << QVariantMap{{property, m_player->property(qPrintable(property))}} << QStringList();
    QDBusConnection::sessionBus().send(signal);
}

#include "MediaControls.moc"
