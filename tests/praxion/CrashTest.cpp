#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestAppConfig.h"
#include "praxion/support/TestEngine.h"

#include <QProcess>
#include <QRandomGenerator>
#include <QThread>
#include <gtest/gtest.h>

namespace {

constexpr auto dataFolderVariable = "PELLORA_CRASH_TEST_DATA";
constexpr int longestRunMicroseconds = 8000;

QString noteFor(int id)
{
    return QString("Note %1. ").arg(id).repeated(id % 200 + 1);
}

/// Runs the writer, kills it at a random moment, and answers the ids that it had acknowledged.
QList<int> idsAcknowledgedBeforeAKill(const QString& dataFolder, const QString& scratchFolder)
{
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert(dataFolderVariable, dataFolder);
    environment.insert("TMPDIR", scratchFolder);
    QProcess writer;
    writer.setProcessEnvironment(environment);
    writer.setReadChannel(QProcess::StandardError);
    writer.start(QCoreApplication::applicationFilePath(), {"--gtest_also_run_disabled_tests", "--gtest_filter=Crash.DISABLED_Writer"});

    QByteArray output;
    while (!output.contains("saved ") && writer.waitForReadyRead(60'000))
        output += writer.readAll();
    QThread::usleep(QRandomGenerator::global()->bounded(longestRunMicroseconds));
    writer.kill();
    writer.waitForFinished();

    QList<int> ids;
    for (const QByteArray& line : (output + writer.readAll()).split('\n')) {
        if (line.startsWith("saved "))
            ids.append(line.mid(6).toInt());
    }
    return ids;
}

} // namespace

// Not a test: the process that the next one kills.
TEST(Crash, DISABLED_Writer)
{
    if (!qEnvironmentVariableIsSet(dataFolderVariable))
        GTEST_SKIP();
    LXSessionConfig config(std::make_shared<TestAppConfig>());
    config.dataFolder = qEnvironmentVariable(dataFolderVariable);
    config.serviceUrl = QUrl("http://127.0.0.1:1");
    PraxionSession::configure(config);

    const BookPtr book = PraxionLibraryService().getBook("tides");
    ASSERT_TRUE(book);
    for (;;) {
        const LXHighlightToken token = book->createHighlight(passageIn(*book, 0), "tide").value();
        ASSERT_TRUE(book->highlights().setNoteText(token, noteFor(token.id)));
        std::fprintf(stderr, "saved %d\n", token.id);
    }
}

TEST(Crash, AHundredKillsLoseNoAcknowledgedNote)
{
    TestEngine engine;
    engine.addTitle("tides");
    const QTemporaryDir scratch;

    QList<int> acknowledged;
    engine.restart([&] {
        for (int run = 0; run < 100; ++run) {
            const QList<int> ids = idsAcknowledgedBeforeAKill(engine.config().dataFolder, scratch.path());
            ASSERT_FALSE(ids.isEmpty()) << "in run " << run;
            acknowledged += ids;
        }
    });

    EXPECT_TRUE(Recorded(engine.session().storeFailures()).values.isEmpty());
    const LXHighlightCollection highlights = engine.book("tides")->highlights();
    for (const int id : acknowledged)
        ASSERT_EQ(highlights.getNoteText({id}), noteFor(id));
}
