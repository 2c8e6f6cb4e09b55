#pragma once

#include "platform/EventStream.h"

#include <QFile>

#include <atomic>
#include <thread>

/// Leaves a home folder that several computers share to one of them at a time. Each would overlook what the
/// others write to the databases, and damage them. Owned by `main`.
class SharedHome : public QObject
{
public:
    SharedHome();

    /// False while the program runs on another computer. A home folder that keeps no locks can always be had.
    bool claim();

    /// The other computer, once a claim has failed. Empty if a full disk kept it from leaving its name.
    QString holder() const;

    /// Has the program end there, which keeps all that was written, and waits for it. If there is no answer,
    /// that computer has crashed or sleeps, and the program ends when it wakes. False if it keeps the home,
    /// or if a full disk has no room to ask it.
    bool takeOver();

    /// Ends the program at once if another computer has taken the home over, as while this one slept: the
    /// databases are no longer ours to write to. For any thread.
    void endIfTaken() const;

    /// Another computer is to have the home. Whoever hears it ends the program or calls `keep()`.
    EventStream<> wanted;
    void keep();

private:
    /// Those who have the home and who ask for it, each with a place of its own in the file.
    enum Place : qint64 { Holder = 0, Asker = 512, End = 1024 };

    bool lock();
    void hold();
    void heedOthers(const std::stop_token& ending);
    QString userAt(Place place) const;
    bool note(Place place, const QString& user) const;

    const QString m_user;
    const QString m_usersPath;
    QFile m_lock;
    std::atomic_bool m_isNoted = false; ///< as the holder. A full disk may have no room for that.
    std::atomic_bool m_isAsked = false;
    std::jthread m_watch;
};
