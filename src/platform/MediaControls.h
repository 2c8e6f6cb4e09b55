#pragma once

#include <QImage>
#include <QObject>

class QTemporaryFile;

/// The program as the desktop's player controls and media keys see it (MPRIS), for as long as this lives.
/// It shows what it is told and passes on what is asked. Owned by whatever is playing; of several, the
/// first one made is the one on show.
class MediaControls : public QObject
{
    Q_OBJECT

public:
    enum class State { Stopped, Playing, Paused };

    MediaControls(double minimumRate, double maximumRate, QObject* parent = nullptr);
    ~MediaControls() override;

    void setTrack(const QString& title, const QStringList& artists);
    void setArtwork(const QImage& image);
    void setState(State state);
    void setRate(double rate);

signals:
    /// Each of these two comes only when it would change the state.
    void playRequested();
    void pauseRequested();
    void nextRequested();
    void previousRequested();
    /// Within the limits.
    void rateRequested(double rate);
    void raiseRequested();

private:
    friend class MprisPlayer;

    void announce(const QString& property);

    const double m_minimumRate;
    const double m_maximumRate;
    const QObject* m_player;
    bool m_isOnShow = false;
    State m_state = State::Stopped;
    double m_rate = 1;
    QVariantMap m_metadata;
    std::unique_ptr<QTemporaryFile> m_artwork;
};
