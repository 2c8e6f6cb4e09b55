/*
 * Starts an external note writer a hundred times on one data folder, kills it each time, and
 * collects the ids it had printed by then. After the restart that encloses these runs, the store
 * must report no failure and each collected id must still give the text that belongs to it.
 */
#include "praxion/note_writer/NoteWriter.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"

#include <QProcess>
#include <QRandomGenerator>
#include <QThread>
#include <gtest/gtest.h>

namespace {

constexpr int longestRunMicroseconds = 8000;

/// Runs the writer, kills it at a random moment, and answers the ids that it had acknowledged.
QList<int> idsAcknowledgedBeforeAKill(const LXSessionConfig& config, const QString& bookId)
{
    QProcess writer;
    writer.start(QCoreApplication::applicationDirPath() + "/note_writer",
                 {config.dataFolder, bookId, config.serviceUrl.toString()});
    // The kill comes after the first output, so each run should yield at least one id.
    writer.waitForReadyRead(60'000);
    QThread::usleep(QRandomGenerator::global()->bounded(longestRunMicroseconds));
    writer.kill();
    writer.waitForFinished();

    QList<int> ids;
    // A last line that the kill cut off before its newline is left out here, so half a number
    // never counts as an id.
    while (writer.canReadLine())
        ids.append(writer.readLine().trimmed().toInt());
    return ids;
}

} // namespace

TEST(Crash, AHundredKillsLoseNoAcknowledgedNote)
{
    TestEngine engine;
    engine.addTitle("tides");

    QList<int> acknowledged;
    engine.restart([&] {
        for (int run = 0; run < 100; ++run) {
            const QList<int> ids = idsAcknowledgedBeforeAKill(engine.config(), "tides");
            ASSERT_FALSE(ids.isEmpty()) << "in run " << run;
            acknowledged += ids;
        }
    });

    EXPECT_TRUE(Recorded(engine.session().storeFailures()).values.isEmpty());
    const LXHighlightCollection highlights = engine.book("tides")->highlights();
    for (const int id : acknowledged)
        ASSERT_EQ(highlights.getNoteText({id}), noteWrittenOn(id));
}
