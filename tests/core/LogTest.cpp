/*
 * Follows a log call to the two places where it lands: a dated file with full lines and trail.log
 * with shorter ones. The Logging fixture opens LogFiles over a temporary folder, and the tests
 * read the result back through lines(). One test sends an event through the service logger, which
 * also writes to the trail. The Analytics tests check which engine events pass the bridge and how
 * the printing logger lays them out.
 */
#include "core/Log.h"

#include "core/AppAnalytics.h"
#include "core/LogFiles.h"
#include "core/PrintAnalyticsLogger.h"
#include "core/ServiceAnalyticsLogger.h"
#include "core/support/AnalyticsRecorder.h"

#include <QTemporaryDir>

using testing::ElementsAre;

class Logging : public testing::Test
{
protected:
    QStringList files(const QString& pattern) const { return QDir(folder.path()).entryList({pattern}); }

    QStringList lines(const QString& pattern) const
    {
        // Entries are sorted by name, so with dated names the last is the newest. At least one
        // file must match.
        QFile file(folder.filePath(files(pattern).last()));
        file.open(QFile::ReadOnly);
        return QString(file.readAll()).split('\n', Qt::SkipEmptyParts);
    }

    // Declared before the log, so the folder exists when the log opens and is removed only after
    // it has closed.
    QTemporaryDir folder;
    std::optional<LogFiles> log{folder.path()};
};

TEST(LogEntry, IsFormattedInUtcWithoutTheExtension)
{
    // 05:04 at +02:00 is 03:04 in UTC. The "%1" in the message checks that the text is not taken
    // for a placeholder when the line is put together.
    const LogEntry entry{QDateTime::fromString("2025-01-02T05:04:05+02:00", Qt::ISODate),
                         LogEntry::Level::Debug,
                         "src/ui/File.cpp",
                         "show",
                         168,
                         "100%1 done"};
    EXPECT_EQ(entry.fileLine(), "2025-01-02 03:04:05 +0000 [Debug  ] File:168 show  100%1 done");
    EXPECT_EQ(entry.breadcrumb(), "File.cpp:168 show 100%1 done");
}

TEST_F(Logging, MarksTheRunAndRecordsTheCaller)
{
    logMessage("{hello}");
    // This has to stay directly below the log call, whose line number it works out.
    const QString line = QString::number(__LINE__ - 1);

    const QStringList written = lines("pellora_*");
    ASSERT_EQ(written.size(), 2);
    EXPECT_TRUE(written[0].endsWith("  " + QString(60, '-')));
    // The first 26 characters are the date, time and offset with the spaces after them. The
    // trail's prefix is 20 long, as it has no offset.
    EXPECT_EQ(written[1].mid(26), "[Debug  ] LogTest:" + line + " TestBody  {hello}");
    EXPECT_EQ(lines("trail.log").last().mid(20), "LogTest.cpp:" + line + " TestBody {hello}");
}

TEST_F(Logging, HidesCredentials)
{
    // The secret is tried in two query strings, a JSON field and a header. The kept parameter
    // shows that hiding stops at the next "&".
    logMessage("pellora://pellora?access_token=s3cr3t&keep=1 pellora://sso?ticket=s3cr3t");
    qCWarning(Log::auth) << QString(R"({"password": "s3cr3t"} Authorization: Bearer s3cr3t)");

    const QString written = (lines("pellora_*") + lines("trail.log")).join('\n');
    EXPECT_FALSE(written.contains("s3cr3t")) << qPrintable(written);
    EXPECT_TRUE(written.contains("&keep=1"));
    EXPECT_TRUE(written.contains("[Warning]"));
}

TEST_F(Logging, KeepsTwoDaysAndABoundedTrail)
{
    log.reset();
    for (const char* name : {"pellora_2001-01-01.log", "pellora_2001-03-01.log"})
        QFile(folder.filePath(name)).open(QFile::WriteOnly);
    // Old files are removed on opening. Days are counted by file and not by age: the one from
    // March 2001 stays because it is the latest before today's.
    log.emplace(folder.path());
    EXPECT_THAT(files("pellora_*"), ElementsAre("pellora_2001-03-01.log", testing::_));

    // This appends 4,000,000 characters, nearly four times the limit, and the sum below takes in
    // every file whose name starts with "trail".
    for (int count = 0; count < 400; ++count)
        LogFiles::appendToTrail(QString(10'000, 'x'));
    qint64 bytes = 0;
    for (const QString& name : files("trail*"))
        bytes += QFileInfo(folder.filePath(name)).size();
    EXPECT_LE(bytes, 1024 * 1024);
}

TEST_F(Logging, GoesOnWithoutAFolder)
{
    log.reset();
    // Nothing can be created beneath /dev/null, as it is not a directory.
    EXPECT_NO_THROW(log.emplace("/dev/null/logs"); logMessage("still here"));
}

TEST_F(Logging, EventsAreCutToTheLimits)
{
    // One visible character made of two code units. The value is cut to 100 of these, which is 200
    // units, so the limit counts characters as read and no accent is split off.
    const QString accented = "e\u0301";
    QVariantMap parameters{{QString(41, 'a'), accented.repeated(101)}, {"b", 1234567890}};
    // 24 more make 26 parameters, one above the 25 that are sent. The map is sorted by key, so the
    // first two come before all of these.
    for (int number = 10; number < 34; ++number)
        parameters[QString("c%1").arg(number)] = true;
    ServiceAnalyticsLogger().logEvent(AnalyticsEvent::book_delete, parameters);

    const QString record = lines("trail.log").last().section("event book_delete ", 1);
    const auto sent = QJsonDocument::fromJson(record.toUtf8()).object();
    EXPECT_EQ(sent.size(), 25);
    EXPECT_EQ(sent[QString(40, 'a')].toString(), accented.repeated(100));
    EXPECT_EQ(sent["b"].toInt(), 1234567890);
    EXPECT_TRUE(lines("pellora_*").last().contains("too many parameters"));
}

TEST(Analytics, OnlyCatalogueNamesOfTheEngineReachTheFirstBackEnd)
{
    logEvent(AnalyticsEvent::app_version); // dropped, not queued
    AnalyticsRecorder recorder;
    // The recorder is already active, and install() must leave it in place; otherwise the list of
    // events below would be empty.
    AnalyticsLogger::shared().install(std::make_shared<PrintAnalyticsLogger>());

    AppAnalytics bridge;
    // Names must match exactly: another case, a leading space or a prefix is enough for the event
    // to be dropped, so one of the four arrives.
    for (const char* name : {"CC_Reset", "cc_reset", " CC_Reset", "analytics::CC_Reset"})
        bridge.logPraxionEvent(name, {{"lxbid", "42"}});
    bridge.setPraxionCrashContextString("key", "value");

    EXPECT_THAT(recorder.events,
                ElementsAre(std::pair(AnalyticsEvent::CC_Reset, QVariantMap{{"lxbid", "42"}})));
    EXPECT_EQ(recorder.crashContext, (QVariantMap{{"key", "value"}}));
}

TEST(Analytics, ThePrintingBackEndListsParameters)
{
    testing::internal::CaptureStdout();
    PrintAnalyticsLogger().logEvent(AnalyticsEvent::arrow_L, {{"page", 3}});
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "ANALYTICS: Logging analytics event arrow_L\n   w/data: page = 3\n");
}
