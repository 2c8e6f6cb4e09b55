#include "publisher/Store.h"

#include "platform/AppFolders.h"
#include "platform/sqlite/Salvage.h"
#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"

#include <QDir>

namespace publisher {
namespace {

constexpr sqlite::Sql migrations[] = {R"(
    CREATE TABLE signing_key (secret BLOB NOT NULL);
    CREATE TABLE accounts (
        guid TEXT PRIMARY KEY,
        email TEXT NOT NULL UNIQUE,
        first_name TEXT NOT NULL,
        last_name TEXT NOT NULL,
        password_hash BLOB NOT NULL,
        accepted_terms INTEGER NOT NULL DEFAULT 0);
    CREATE TABLE sessions (id TEXT PRIMARY KEY, account TEXT NOT NULL REFERENCES accounts, ends INTEGER NOT NULL);
    CREATE TABLE spent_tickets (id TEXT PRIMARY KEY, ends INTEGER NOT NULL);
    CREATE TABLE files (
        id TEXT PRIMARY KEY,
        path TEXT NOT NULL UNIQUE,
        size INTEGER NOT NULL,
        modified INTEGER NOT NULL,
        sha256 TEXT NOT NULL,
        details BLOB NOT NULL);
    CREATE INDEX files_by_content ON files (sha256);
    CREATE TABLE licences (
        account TEXT NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        source INTEGER NOT NULL,
        ends INTEGER,
        PRIMARY KEY (account, title));
    CREATE INDEX licences_by_title ON licences (title);
    CREATE TABLE redemptions (code TEXT NOT NULL, account TEXT NOT NULL REFERENCES accounts,
                              PRIMARY KEY (code, account));
    CREATE TABLE print_jobs (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account TEXT NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        pages INTEGER NOT NULL,
        first_label TEXT,
        last_label TEXT,
        printed INTEGER NOT NULL);
    CREATE INDEX print_jobs_by_licence ON print_jobs (account, title);
)",
                                      R"(
    CREATE TABLE follows (
        follower TEXT NOT NULL REFERENCES accounts,
        followed TEXT NOT NULL REFERENCES accounts,
        PRIMARY KEY (follower, followed));
    CREATE INDEX follows_by_followed ON follows (followed);
    CREATE TABLE public_highlighters (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account TEXT NOT NULL REFERENCES accounts,
        guid TEXT NOT NULL,
        label TEXT NOT NULL,
        color INTEGER NOT NULL,
        highlights BLOB NOT NULL,
        UNIQUE (account, guid));
)",
                                      R"(
    CREATE TABLE unreadable_files (path TEXT PRIMARY KEY, size INTEGER NOT NULL, modified INTEGER NOT NULL);
    CREATE TABLE coverless_titles (title TEXT PRIMARY KEY, stamp TEXT NOT NULL);
)",
                                      R"(
    CREATE TABLE practice_attempts (
        account TEXT NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        question_set TEXT NOT NULL,
        fingerprint TEXT NOT NULL,
        choices BLOB NOT NULL,
        PRIMARY KEY (account, title, question_set));
)",
                                      R"(
    -- The publication's own identifier; NULL in a row from before it was kept.
    ALTER TABLE files ADD COLUMN identifier TEXT;
    -- Whether a student may have the file, and so notes in it.
    ALTER TABLE files ADD COLUMN taken INTEGER NOT NULL DEFAULT 1;
    CREATE INDEX files_by_identifier ON files (identifier);

    CREATE TABLE titles (id TEXT PRIMARY KEY, alias TEXT, folder TEXT NOT NULL, missing_since INTEGER);
    CREATE TABLE titles_of_files (file TEXT PRIMARY KEY, title TEXT NOT NULL);

    CREATE TABLE sound_catalogues (folder TEXT PRIMARY KEY, inode INTEGER NOT NULL, contents BLOB NOT NULL);
)",
                                      R"(
    -- Who has been made to follow an instructor, and so is never made to again.
    CREATE TABLE introductions (
        account TEXT NOT NULL REFERENCES accounts,
        instructor TEXT NOT NULL REFERENCES accounts,
        PRIMARY KEY (account, instructor)) WITHOUT ROWID;
    INSERT INTO introductions
        SELECT student.guid, instructor.guid FROM accounts AS instructor JOIN accounts AS student
            ON student.rowid > instructor.rowid
        WHERE length(instructor.password_hash) = 0;
)"};

QString prepareDatabasePath(const QString& folder)
{
    if (!makePrivateFolder(folder))
        throw std::runtime_error("Cannot make the private folder " + folder.toStdString());
    return QDir(folder).filePath("publisher.sqlite");
}

} // namespace

Store::Store(const ServerOptions& options) : m_clock(options.clock)
{
    auto [database, damage] = sqlite::openOrSalvage(prepareDatabasePath(options.dataFolder), migrations);
    m_folder = QDir(QDir(options.dataFolder).canonicalPath());
    m_database = std::move(database);
    if (!damage)
        return;
    const QString lost = damage->wasUnreadable ? "all tables" : damage->incompleteTables.join(", ");
    qCWarning(serviceLog).noquote() << "The database was damaged, and was kept as" << damage->keptAs
                                    << "- rows may be missing from:" << (lost.isEmpty() ? "no table" : lost);
}

QString isoTime(qint64 secondsSinceEpoch)
{
    return QDateTime::fromSecsSinceEpoch(secondsSinceEpoch, Qt::UTC).toString(Qt::ISODate);
}

} // namespace publisher
