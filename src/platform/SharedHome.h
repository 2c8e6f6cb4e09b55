#pragma once

#include <QFile>

#include <thread>

/// Leaves a home folder that several computers share to one of them at a time. Each would overlook what the
/// others write to the databases, and damage them. Owned by `main`.
class SharedHome
{
public:
    SharedHome();

    /// False while the program runs on another computer. A home folder that keeps no locks can always be had.
    bool claim();

    /// The other computer, once a claim has failed.
    QString holder() const;

    /// Has the program end there, which keeps all that was written, and waits for it. If there is no answer,
    /// that computer has crashed or sleeps, and the program ends when it wakes.
    void takeOver();

private:
    bool lock();
    void hold();
    void heedOthers(const std::stop_token& ending);
    QStringList readUsers() const;
    bool noteUser(QFile::OpenMode mode) const;

    const QString m_user;
    const QString m_usersPath; ///< The holder; below it, who asks for its place.
    QFile m_lock;
    std::jthread m_watch;
};
