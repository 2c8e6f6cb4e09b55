// A worker that tries whatever it is asked to, and says whether it could.

#include "platform/process/ConfinedProcess.h"
#include "platform/process/Confinement.h"
#include "platform/process/Packing.h"

#include <QFile>
#include <QHash>

#include <csignal>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

// The action has to be a key of the table below. For any other word value() gives an empty
// std::function, and calling that throws std::bad_function_call instead of answering no.
bool attempt(const QString& action, const QString& argument)
{
    // Building the table runs none of its lambdas, so only the chosen one acts. Signal 0 delivers
    // nothing and just asks whether the parent could be signalled. The size to allocate is in MiB:
    // "100" becomes 100 << 20, or 104857600 bytes, which is more than main allows.
    const QHash<QString, std::function<bool()>> attempts{
        {"read", [&] { return QFile(argument).open(QFile::ReadOnly); }},
        {"write", [&] { return QFile(argument).open(QFile::Append); }},
        {"remove", [&] { return QFile::remove(argument); }},
        {"socket", [&] { return ::socket(argument.toInt(), SOCK_STREAM, 0) >= 0; }},
        {"fork", [] { return ::fork() >= 0; }},
        {"signal", [] { return ::kill(::getppid(), 0) == 0; }},
        {"environment", [&] { return qEnvironmentVariableIsSet(qPrintable(argument)); }},
        {"allocate", [&] { return ::operator new(argument.toULongLong() << 20, std::nothrow) != nullptr; }},
        {"thread", [] { return std::jthread([] {}).joinable(); }},
        {"crash", [] { return std::raise(SIGKILL) == 0; }},
        {"hang", [] { return ::sleep(600) == 0; }}};
    return attempts.value(action)();
}

/// Owns a worker that hangs, and tells its id.
int serveAsOwner()
{
    ConfinedProcess worker("probe-worker");
    return serveRequests([&](Channel::Message, Channel& channel) {
        // The id has to be asked for first, since a worker that sleeps for 600 seconds answers
        // nothing meanwhile.
        const QByteArray id = worker.request(pack(QString("id"), QString()), QDeadlineTimer::Forever);
        worker.send(pack(QString("hang"), QString()), QDeadlineTimer::Forever);
        channel.send(id);
    });
}

} // namespace

int main(int argc, char** argv)
{
    const QString argument = argc > 1 ? argv[1] : "";
    if (argument == "--owner")
        return serveAsOwner();

    // The limits are set before the first request is served, so that each attempt meets them. 64
    // << 20 is 67108864 bytes.
    confine({.memoryBytes = 64 << 20, .readablePaths = {argument, "/no/such/folder"}});
    return serveRequests([](Channel::Message request, Channel& channel) {
        QString action, argument;
        unpack(request.bytes, action, argument);
        if (QFile file; request.file && file.open(request.file.number(), QFile::ReadOnly))
            channel.send(file.readAll());
        else if (action == "echo")
            channel.send(request.bytes);
        else if (action == "id")
            channel.send(QByteArray::number(::getpid()));
        else
            channel.send(attempt(action, argument) ? "yes" : "no");
    });
}
