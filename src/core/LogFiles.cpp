/*
 * Keeps two files behind process-wide atomic pointers: a daily log and a trail of limited size.
 * Qt's messages arrive through the installed handler and others through the static methods, and
 * both end in append, which cleans the text and writes it. The constructor fills the pointers and
 * installs the handler; the destructor puts the former handler back and then empties them. With an
 * empty pointer a write does nothing.
 */
#include "core/LogFiles.h"

#include "core/Log.h"

#include <QDir>
#include <QRegularExpression>

#include <spdlog/logger.h>
#include <spdlog/sinks/daily_file_sink.h>
#include <spdlog/sinks/rotating_file_sink.h>

#include <atomic>

namespace {

constexpr int keptLogFiles = 2;
constexpr std::size_t trailFileBytes = 512 * 1024;

// None of these is ever destroyed. Qt ends the process with `exit` when the display goes away, and all
// threads are at work then, and write on.
using Destination = std::atomic<std::shared_ptr<spdlog::logger>>;
Destination& dailyLog = *new Destination;
Destination& trail = *new Destination;
const QRegularExpression& secret = *new QRegularExpression(
    R"re(((?:token|password|secret|jwt|ticket)(?:=|\\?":\s*\\?")|[?&#]code=|\bBearer )[^\s&"]+)re",
    QRegularExpression::CaseInsensitiveOption);
QtMessageHandler systemLog = nullptr;

/// Blanks out credentials, and keeps outside text from forging lines of its own.
QString sanitized(QString text)
{
    // The first group keeps the name and only the value goes: "token=abc&x=1" becomes
    // "token=<hidden>&x=1". The tab marks a line as the continuation of the one before.
    return text.replace(secret, "\\1<hidden>").replace('\n', "\n\t");
}

void append(const Destination& destination, const QString& text)
{
    // The loaded copy shares ownership, so the logger outlives this call even if the destructor
    // empties the pointer meanwhile. Everything is logged at info, the level that openSink flushes
    // on; the real severity is part of the text.
    if (const auto logger = destination.load())
        logger->log(spdlog::level::info, sanitized(text).toStdString());
}

template <class Sink, class... Arguments>
std::shared_ptr<spdlog::logger> openSink(const QString& path, const char* pattern, Arguments... arguments)
{
    auto sink = std::make_shared<Sink>(QFile::encodeName(path).toStdString(), arguments...);
    auto logger = std::make_shared<spdlog::logger>("", std::move(sink));
    logger->set_pattern(pattern, spdlog::pattern_time_type::utc);
    logger->flush_on(spdlog::level::info); // the last lines before a crash matter most
    return logger;
}

/// The sink forgets files that lie before a day on which the program was not run.
void removeOldLogs(QDir folder)
{
    // The daily sink puts the date into the name, year first, so order by name is order by age. Of
    // four files the two oldest are removed; with two or fewer, mid returns nothing.
    const QStringList newestFirst =
        folder.entryList({"pellora_*.log"}, QDir::Files, QDir::Name | QDir::Reversed);
    for (const QString& name : newestFirst.mid(keptLogFiles))
        folder.remove(name);
}

LogEntry::Level levelOf(QtMsgType type)
{
    switch (type) {
    case QtDebugMsg:
        return LogEntry::Level::Debug;
    case QtInfoMsg:
        return LogEntry::Level::Info;
    case QtWarningMsg:
        return LogEntry::Level::Warning;
    // Critical and fatal messages both count as errors.
    default:
        return LogEntry::Level::Error;
    }
}

void handleQtMessage(QtMsgType type, const QMessageLogContext& context, const QString& message)
{
    LogFiles::write({.time = QDateTime::currentDateTimeUtc(),
                     .level = levelOf(type),
                     .file = QString::fromUtf8(context.file),
                     .function = QString::fromUtf8(context.category),
                     .line = unsigned(context.line),
                     .message = message});
    // Cleaned here separately, since append cleans only the copy that goes to the file.
    systemLog(type, context, sanitized(message));
}

QString lastComponent(const QString& path)
{
    return path.section('/', -1, -1, QString::SectionSkipEmpty);
}

} // namespace

QString LogEntry::fileLine() const
{
    // Indexed by LogEntry::Level, so the order must follow the enum: Info is 2. Padding to seven
    // characters keeps the columns aligned.
    static constexpr const char* levelNames[] = {"Error  ", "Warning", "Info   ", "Debug  ", "Verbose"};
    // One call with all arguments fills the places in a single pass, so a "%1" inside the message
    // stays as it is.
    return QString("%1 +0000 [%2] %3:%4 %5  %6")
        .arg(time.toUTC().toString("yyyy-MM-dd HH:mm:ss"), QLatin1String(levelNames[int(level)]),
             QFileInfo(lastComponent(file)).completeBaseName(), QString::number(line), function, message);
}

QString LogEntry::breadcrumb() const
{
    return QString("%1:%2 %3 %4").arg(lastComponent(file), QString::number(line), function, message);
}

LogFiles::LogFiles(const QString& folder)
{
    const QDir logs(folder);
    try {
        // The pattern is the bare text because fileLine brings its own time; breadcrumbs have
        // none, so the trail's pattern adds it.
        dailyLog = openSink<spdlog::sinks::daily_file_sink_mt>(logs.filePath("pellora.log"), "%v", 0, 0,
                                                               false, keptLogFiles);
        trail = openSink<spdlog::sinks::rotating_file_sink_mt>(logs.filePath("trail.log"), "%Y-%m-%d %T %v",
                                                               trailFileBytes, 1);
        // Runs after the sink has opened its file, so today's log counts as one of those kept.
        removeOldLogs(logs);
    } catch (const spdlog::spdlog_ex& failure) {
        qCWarning(Log::error) << "Unable to open the log:" << failure.what();
    }
    systemLog = qInstallMessageHandler(handleQtMessage);
    logMessage(QString(60, '-'));
}

LogFiles::~LogFiles()
{
    qInstallMessageHandler(systemLog);
    dailyLog.store({});
    trail.store({});
}

void LogFiles::write(const LogEntry& entry)
{
    append(dailyLog, entry.fileLine());
}

void LogFiles::appendToTrail(const QString& text)
{
    append(trail, text);
}
