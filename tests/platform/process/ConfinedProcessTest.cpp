/*
 * Drives the helper program probe-worker through ConfinedProcess to check its messages, its
 * limits, its failures and its end. A request is an action and an argument packed together, and
 * the reply comes back as bytes. Processes are watched through /proc by the id that the worker
 * reports, so the tests see whether one is really gone and not just what ConfinedProcess says of
 * it.
 */
#include "platform/process/ConfinedProcess.h"

#include "platform/process/Packing.h"

#include <QTemporaryDir>

#include <future>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <thread>

using namespace std::chrono_literals;
using Reason = ProcessError::Reason;

namespace {

constexpr auto patience = 30s;

// The default deadline is made anew for each call, so every request gets the full 30 seconds.
QByteArray ask(ConfinedProcess& worker, const QString& action, const QString& argument = {},
               QDeadlineTimer deadline = patience)
{
    return worker.request(pack(action, argument), deadline);
}

// Gives nothing if the call succeeds. Exceptions other than ProcessError pass through and fail the
// test.
std::optional<Reason> failureOf(const std::function<void()>& call)
try {
    call();
    return {};
} catch (const ProcessError& error) {
    return error.reason();
}

QString write(const QString& path, const QByteArray& bytes)
{
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::WriteOnly));
    file.write(bytes);
    return path;
}

bool isAlive(const QByteArray& id)
{
    QFile state("/proc/" + id + "/stat");
    // The state letter follows the name in parentheses. Z marks a process that has ended but was
    // not yet collected by its parent, which counts as dead here.
    return state.open(QFile::ReadOnly) && !state.readAll().contains(") Z");
}

} // namespace

TEST(ConfinedProcess, CarriesLongMessagesAndOpenFilesAndOutlivesTheThreadThatStartedIt)
{
    const auto worker = std::async(std::launch::async, [] {
                            auto started = std::make_unique<ConfinedProcess>("probe-worker");
                            // The request makes sure that the process is up before its starting
                            // thread ends. Linux ties a parent-death signal to that thread, not to
                            // the whole parent.
                            ask(*started, "id");
                            return started;
                        }).get();
    const QString text(3'000'000, 'x');
    // Compared inside EXPECT_TRUE so that a failure does not print millions of characters.
    EXPECT_TRUE(ask(*worker, "echo", text) == pack(QString("echo"), text));

    const QTemporaryDir folder;
    const auto file = FileDescriptor::openForReading(write(folder.filePath("given"), "contents"));
    EXPECT_EQ(worker->request(pack(QString(), QString()), patience, file), "contents");
}

TEST(ConfinedProcess, CanDoOnlyWhatItWasLeft)
{
    const QTemporaryDir open, closed;
    const QString font = write(open.filePath("font"), "a");
    const QString secret = write(closed.filePath("secret"), "b");
    // With no attributes and the flag 1 this call only asks for the Landlock version. Where the
    // kernel has none, the secret file stays readable, and the table expects that.
    const bool hasLandlock = syscall(SYS_landlock_create_ruleset, nullptr, 0, 1) > 0;
    // Set before the worker starts, since a child could only inherit it then.
    qputenv("PELLORA_SECRET", "1");
    ConfinedProcess worker("probe-worker", {.arguments = {open.path()}});

    const std::tuple<QString, QString, bool> cases[] = {{"read", font, true},
                                                        {"read", secret, !hasLandlock},
                                                        {"write", font, false},
                                                        {"remove", font, false},
                                                        {"socket", QString::number(AF_INET), false},
                                                        {"socket", QString::number(AF_UNIX), false},
                                                        {"fork", {}, false},
                                                        {"signal", {}, false},
                                                        {"environment", "PELLORA_SECRET", false},
                                                        {"thread", {}, true},
                                                        {"allocate", "16", true},
                                                        {"allocate", "100", false}};
    // One worker answers all the rows, so a refused action must come back as "no" and leave the
    // process running.
    for (const auto& [action, argument, isAllowed] : cases)
        EXPECT_EQ(ask(worker, action, argument), isAllowed ? "yes" : "no")
            << qPrintable(action + ' ' + argument);
}

TEST(ConfinedProcess, SaysWhyThereIsNoAnswerAndEndsTheProcess)
{
    EXPECT_EQ(failureOf([] { ConfinedProcess("no-such-worker"); }), Reason::NotStarted);

    const std::pair<Reason, std::function<void(ConfinedProcess&)>> cases[] = {
        {Reason::Died, [](auto& worker) { ask(worker, "crash"); }},
        {Reason::Died, [](auto& worker) { ask(worker, "echo", QString(1000, 'x')); }},
        {Reason::TimedOut, [](auto& worker) { ask(worker, "hang", {}, 50ms); }},
        {Reason::Killed, [](auto& worker) {
             // Sending and receiving are separate here so that the kill can fall between them or
             // during the wait. The jthread joins even when receive throws, before the worker is
             // looked at again.
             worker.send(pack(QString("hang"), QString()), patience);
             const std::jthread other([&] { worker.kill(); });
             worker.receive(patience);
         }}};
    for (const auto& [reason, misuse] : cases) {
        ConfinedProcess worker("probe-worker", {.mostReplyBytes = 100});
        // Asked first, because a dead process can no longer tell its id. The answer also has to
        // fit into the 100 bytes, which the echo of 1000 characters exceeds.
        const QByteArray id = ask(worker, "id");
        EXPECT_EQ(failureOf([&] { misuse(worker); }), reason);
        EXPECT_FALSE(worker.isRunning());
        EXPECT_TRUE(QTest::qWaitFor([&] { return !isAlive(id); }));
    }
}

TEST(ConfinedProcess, DiesWithItsOwnerEvenWhileBusy)
{
    ConfinedProcess owner("probe-worker", {.arguments = {"--owner"}});
    const QByteArray id = ask(owner, "id");
    // Without this, an id that never named a process would pass the wait below at once.
    ASSERT_TRUE(isAlive(id));
    owner.kill();
    EXPECT_TRUE(QTest::qWaitFor([&] { return !isAlive(id); }));
}
