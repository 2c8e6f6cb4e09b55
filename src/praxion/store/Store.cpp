#include "praxion/store/Store.h"

#include "praxion/EngineLog.h"
#include "praxion/store/Schema.h"

#include <QDateTime>
#include <QFile>

#include <sqlite3.h>

namespace {

PraxionError storageError(PraxionError::Code code, const QString& message)
{
    return PraxionError::taskFailed(LXTaskErrorDomainEnum::Storage, code, message);
}

/// Renames a database with its log, and answers the new name; none if it is still in the way.
std::optional<QString> setAside(const QString& path)
{
    const QString aside = path + QDateTime::currentDateTime().toString("'.damaged-'yyyyMMdd-HHmmsszzz");
    if (!QFile::rename(path, aside))
        return std::nullopt;
    for (const char* suffix : {"-wal", "-shm"})
        QFile::rename(path + suffix, aside + suffix);
    return aside;
}

} // namespace

Store::Store(const QString& path)
{
    try {
        openOrReplace(path);
    } catch (const sqlite::Error& error) {
        m_openingFailure = storageError(
            error.isDiskFull() ? PraxionError::DiskFull : PraxionError::WriteFailed,
            tr("Your notes and settings could not be opened (%1). Changes made now will not be kept.")
                .arg(QString::fromUtf8(error.what())));
        open(inMemory);
    }
    if (m_openingFailure)
        qCWarning(engineLog).noquote() << m_openingFailure->debugDescription();
}

Stream<PraxionError> Store::failures() const
{
    return m_openingFailure ? merge(Stream<PraxionError>::just(*m_openingFailure), m_failures)
                            : Stream<PraxionError>(m_failures);
}

bool Store::write(const std::function<void(sqlite::Database&)>& work)
{
    try {
        writeOrThrow(work);
        return true;
    } catch (const PraxionError& error) {
        report(error);
        return false;
    }
}

void Store::writeOrThrow(const std::function<void(sqlite::Database&)>& work)
{
    readOrThrow([&](sqlite::Database& database) { database.transaction([&] { work(database); }); });
}

void Store::flush()
{
    read([](sqlite::Database& database) { database.execute("PRAGMA wal_checkpoint(PASSIVE)"); });
}

void Store::releaseMemory()
{
    read([](sqlite::Database& database) { database.execute("PRAGMA shrink_memory"); });
}

PraxionError Store::describe(const sqlite::Error& error)
{
    if (error.isDiskFull())
        return storageError(PraxionError::DiskFull,
                            tr("Your change could not be saved because the disk is full."));
    if (error.isDamage())
        return storageError(PraxionError::StoreDamaged,
                            tr("The file with your notes and settings is damaged. Please restart the app."));
    return storageError(PraxionError::WriteFailed,
                        tr("Your change could not be saved (%1).").arg(QString::fromUtf8(error.what())));
}

void Store::openOrReplace(const QString& path)
{
    try {
        open(path);
    } catch (const sqlite::Error& error) {
        const auto aside = error.isDamage() ? setAside(path) : std::nullopt;
        if (!aside)
            throw;
        m_openingFailure = storageError(
            PraxionError::StoreDamaged,
            tr("The file with your notes and settings was damaged, so a new one was started. The old file "
               "was kept as %1.")
                .arg(*aside));
        open(path);
    }
}

void Store::open(const QString& path)
{
    auto database = std::make_unique<sqlite::Database>(path);
    if (database->value<QString>("PRAGMA quick_check(1)") != "ok")
        throw sqlite::Error(SQLITE_CORRUPT, "the file is damaged");
    database->migrate(storeMigrations());
    m_database = std::move(database);
}

void Store::report(const PraxionError& error)
{
    qCWarning(engineLog).noquote() << error.debugDescription();
    m_failures.send(error);
}
