/*
 * Decides by a file lock which process is the first, and carries later launches to it over a local
 * socket. The first one locks, then listens. A later one fails to lock, sends its arguments and
 * activation token, and waits for a byte in return before it counts them as handed over.
 */
#include "platform/SingleInstance.h"

#include "platform/ActivationToken.h"
#include "platform/AppFolders.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QStandardPaths>
#include <sys/file.h>
#include <thread>

namespace {

/// The first process may still be starting, or on its way out.
constexpr auto handOverLimit = 10s;
constexpr auto retryInterval = 100ms;
constexpr char acknowledgement = '\n';

// Depends on the data folder, so processes with different folders don't meet. Six bytes of the
// hash make twelve hex digits, which keeps the path short, as socket paths have a tight limit.
QString socketPath()
{
    const QByteArray folder =
        QCryptographicHash::hash(AppFolders::data().toUtf8(), QCryptographicHash::Sha256);
    return QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + '/'
           + QCoreApplication::applicationName() + '-' + folder.left(6).toHex();
}

// True only once an answer has arrived, as a connection alone doesn't show that the arguments were
// read. All waits share the one deadline.
bool handOver(const QStringList& arguments, QDeadlineTimer deadline)
{
    QLocalSocket socket;
    socket.connectToServer(socketPath());
    if (!socket.waitForConnected(int(deadline.remainingTime())))
        return false;
    QDataStream stream(&socket);
    stream << arguments << activationToken();
    return socket.waitForReadyRead(int(deadline.remainingTime()));
}

} // namespace

SingleInstance::SingleInstance() : m_lock(socketPath() + ".lock") {}

SingleInstance::Role SingleInstance::claim(const QStringList& arguments)
{
    const QDeadlineTimer deadline(handOverLimit);
    // Tries the lock anew in each round, since the other process may end meanwhile, and this one
    // then becomes the first.
    while (!lock()) {
        if (handOver(arguments, deadline))
            return Role::HandedOver;
        if (deadline.hasExpired())
            return Role::Unanswered;
        std::this_thread::sleep_for(retryInterval);
    }
    listen();
    return Role::First;
}

/// The system frees the lock with its process, however that ends.
bool SingleInstance::lock()
{
    if (!m_lock.open(QIODevice::ReadWrite))
        return true; // a full or read-only runtime folder must not keep the program from starting
    if (flock(m_lock.handle(), LOCK_EX | LOCK_NB) == 0)
        return true;
    // The next round opens the file again. Were it still open, that would fail, and `lock` would
    // answer true.
    m_lock.close();
    return false;
}

void SingleInstance::listen()
{
    // A process that crashed leaves its socket file behind, and `listen` would fail on it. This
    // comes after `lock`, as it would also remove the file of a process that still listens.
    QLocalServer::removeServer(socketPath());
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    if (!m_server.listen(socketPath()))
        qWarning() << "Later launches cannot reach this one:" << m_server.errorString();

    connect(&m_server, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket* socket = m_server.nextPendingConnection()) {
            connect(socket, &QLocalSocket::readyRead, this, [this, socket] { receive(socket); });
            connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
        }
    });
}

void SingleInstance::receive(QLocalSocket* socket)
{
    QDataStream stream(socket);
    QStringList arguments;
    QByteArray token;
    // The data may arrive in pieces. An incomplete read is rolled back, and the next `readyRead`
    // starts again from the beginning.
    stream.startTransaction();
    stream >> arguments >> token;
    if (!stream.commitTransaction())
        return;
    useActivationToken(token);
    // Answered before the launch is handled, so the other process needn't wait for the handlers.
    // The token is already in use by then, ready for a handler that brings a window forward.
    socket->putChar(acknowledgement);
    socket->disconnectFromServer();
    launches.send(arguments);
}
