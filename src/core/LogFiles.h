#pragma once

#include <QDateTime>
#include <QString>

/// One message, and where it was written from.
struct LogEntry
{
    enum class Level { Error, Warning, Info, Debug, Verbose };

    QDateTime time;
    Level level = Level::Debug;
    QString file;
    QString function;
    unsigned line = 0;
    QString message;

    QString fileLine() const;
    QString breadcrumb() const;
};

/// While it lives, the log goes to files in a folder: a new log each day, of which two are kept, and
/// a trail of bounded size with the breadcrumbs and usage events. Nothing leaves the machine. Owned by
/// the application; there is one at a time.
class LogFiles
{
    Q_DISABLE_COPY_MOVE(LogFiles)

public:
    /// Marks the start of a run with a line of hyphens. If the folder can't be written, the program
    /// goes on without files.
    explicit LogFiles(const QString& folder);
    ~LogFiles();

    // Safe from any thread; they do nothing while no files are open.
    static void write(const LogEntry& entry);
    static void appendToTrail(const QString& text);
};
