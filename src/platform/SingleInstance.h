#pragma once

#include "platform/EventStream.h"

#include <QFile>
#include <QLocalServer>
#include <QStringList>

/// Keeps one process per data folder: a later launch hands its arguments to the first, over a
/// socket that only the user can reach, and its right to bring a window forward. Owned by `main`.
class SingleInstance : public QObject
{
public:
    enum class Role {
        First,
        HandedOver,
        /// Another process holds the data folder and does not answer.
        Unanswered,
    };

    SingleInstance();

    /// File arguments must be absolute, since the first process has its own working folder.
    Role claim(const QStringList& arguments);

    /// The arguments of each later launch, also when it had none.
    EventStream<QStringList> launches;

    /// Later launches then wait for this process to end, and start anew.
    void stopListening() { m_server.close(); }

private:
    bool lock();
    void listen();
    void receive(QLocalSocket* socket);

    QFile m_lock;
    QLocalServer m_server;
};
