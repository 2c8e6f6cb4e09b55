#include "platform/sqlite/Database.h"

#include "platform/sqlite/Flusher.h"

#include <QFile>

#include <chrono>
#include <sqlite3.h>

namespace sqlite {

namespace {

constexpr std::chrono::milliseconds longestWaitForLock = std::chrono::seconds(10);

} // namespace

Database::Database(const QString& path) : m_path(path)
{
    open(SQLITE_OPEN_CREATE);
}

Database::~Database() = default;

void Database::open(int flags)
{
    try {
        connect(flags, "PRAGMA locking_mode = NORMAL");
    } catch (const Error&) {
        if (sqlite3_errcode(m_connection.get()) != SQLITE_IOERR_SHMSIZE)
            throw;
        // A full disk has no room for the log's shared index. A connection that has the file to itself
        // keeps the index in memory, so what was stored can still be read.
        connect(flags, "PRAGMA locking_mode = EXCLUSIVE");
    }
}

void Database::connect(int flags, const char* locking)
{
    sqlite3* connection = nullptr;
    const int result = sqlite3_open_v2(QFile::encodeName(m_path).constData(), &connection,
                                       flags | SQLITE_OPEN_READWRITE | SQLITE_OPEN_EXRESCODE, nullptr);
    m_connection.reset(connection);
    check(result);
    sqlite3_busy_timeout(connection, int(longestWaitForLock.count()));
    run(locking);
    // With a write-ahead log, NORMAL keeps every commit through a crash of the process without
    // making each one wait for the disk.
    run("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON");
    sqlite3_wal_hook(connection, noteCommit, this);
    const auto announceCommit = [](void*) {
        if (beforeCommit)
            beforeCommit();
        return SQLITE_OK;
    };
    sqlite3_commit_hook(connection, announceCommit, nullptr);
}

int Database::noteLoss(int result)
{
    const int kind = result & 0xff;
    const bool isFailure = kind == SQLITE_IOERR || kind == SQLITE_CORRUPT || kind == SQLITE_NOTADB;
    m_isLost |= isFailure && result != SQLITE_IOERR_SHMSIZE && m_path != ":memory:";
    return result;
}

void Database::reopenIfLost()
{
    if (!m_isLost || m_runningStatements > 0 || !sqlite3_get_autocommit(m_connection.get()))
        return;
    m_flusher.reset();
    m_idleStatements.clear();
    m_connection.reset(); // connections of one process share what they know of a file
    open(0);              // while its server is away, a new one would be made in the empty folder
    m_isLost = false;
}

int Database::noteCommit(void* database, sqlite3* connection, const char* schema, int logPages)
{
    auto& flusher = static_cast<Database*>(database)->m_flusher;
    if (!flusher)
        flusher = std::make_unique<Flusher>(QFile::decodeName(sqlite3_db_filename(connection, schema)));
    flusher->noteCommit(logPages);
    return SQLITE_OK;
}

void Database::migrate(std::span<const Sql> steps)
{
    const auto version = [this] { return value<size_t>("PRAGMA user_version").value_or(0); };
    if (version() > steps.size())
        throw Error(SQLITE_ERROR, "the database was written by a later version");
    while (version() < steps.size()) {
        transaction([&] {
            // Another connection may have taken the step while this one waited for the lock.
            if (const size_t next = version(); next < steps.size()) {
                executeScript(steps[next]);
                run(("PRAGMA user_version = " + std::to_string(next + 1)).c_str());
                copySchema();
            }
        });
    }
    try {
        if (!value<bool>("SELECT 1 FROM sqlite_schema WHERE name = 'schema_copy'"))
            transaction([this] { copySchema(); });
    } catch (const Error& error) {
        if (!error.isDiskFull()) // then a later start has room for it
            throw;
    }
}

/// Only the schema tells where each table begins, so that a salvage looks for this if its page is damaged.
void Database::copySchema()
{
    executeScript(R"(
        DROP TABLE IF EXISTS schema_copy;
        CREATE TABLE schema_copy AS SELECT type, name, tbl_name, rootpage, '' AS sql FROM sqlite_schema)");
}

void Database::executeScript(Sql script)
{
    run(script.text);
}

qint64 Database::lastInsertId() const
{
    return sqlite3_last_insert_rowid(m_connection.get());
}

void Database::flush()
{
    if (m_flusher)
        m_flusher->hurry();
}

// A statement leaves the cache while it runs, so the same SQL can be nested within itself.
Statement Database::prepare(Sql sql)
{
    reopenIfLost();
    const std::string_view key = sql.text;
    sqlite3_stmt* statement = m_idleStatements[key].release();
    if (!statement)
        check(sqlite3_prepare_v3(m_connection.get(), sql.text, -1, SQLITE_PREPARE_PERSISTENT, &statement,
                                 nullptr));
    ++m_runningStatements;
    return Statement({statement, [this, key](sqlite3_stmt* finished) {
                          --m_runningStatements;
                          noteLoss(sqlite3_reset(finished));
                          sqlite3_clear_bindings(finished);
                          m_idleStatements[key].reset(finished);
                      }});
}

void Database::run(const char* script)
{
    check(sqlite3_exec(m_connection.get(), script, nullptr, nullptr, nullptr));
}

void Database::runTransaction(const std::function<void()>& work)
{
    if (!sqlite3_get_autocommit(m_connection.get()))
        return work();

    execute("BEGIN IMMEDIATE");
    try {
        work();
        execute("COMMIT");
    } catch (...) {
        // Fails harmlessly where SQLite has already rolled back by itself.
        sqlite3_exec(m_connection.get(), "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

int Database::changedRows() const
{
    return sqlite3_changes(m_connection.get());
}

void Database::check(int result)
{
    if (noteLoss(result) != SQLITE_OK)
        throw Error(result, sqlite3_errmsg(m_connection.get()));
}

void Database::Close::operator()(sqlite3* connection) const
{
    sqlite3_close_v2(connection);
}

void Database::Close::operator()(sqlite3_stmt* statement) const
{
    sqlite3_finalize(statement);
}

} // namespace sqlite
