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
)",
                                      R"(
    -- What a student's work and books hang on is kept twice, as an index of all columns has each row on a page of
    -- its own. A damaged file is mended from it.
    CREATE INDEX signing_key_copy ON signing_key (secret);
    CREATE INDEX accounts_copy
        ON accounts (guid, email, first_name, last_name, password_hash, accepted_terms);
    CREATE INDEX licences_copy ON licences (account, title, source, ends);
    CREATE INDEX titles_copy ON titles (id, alias, folder, missing_since);
    CREATE INDEX titles_of_files_copy ON titles_of_files (file, title);
)",
                                      R"(
    -- For whoever has forgotten their password, where several people have accounts on one computer.
    CREATE TABLE recovery_questions (
        account TEXT PRIMARY KEY REFERENCES accounts,
        question TEXT NOT NULL,
        answer_hash BLOB NOT NULL);
)",
                                      R"(
    -- The folders that hold titles. An empty one with another inode lacks its disk.
    CREATE TABLE title_folders (path TEXT PRIMARY KEY, inode INTEGER NOT NULL);
    INSERT INTO title_folders SELECT folder, inode FROM sound_catalogues
        WHERE CAST(contents AS TEXT) NOT LIKE '%"titles":[]%';
    ALTER TABLE sound_catalogues DROP COLUMN inode;

    -- The title under which the file of this one is offered now.
    ALTER TABLE titles ADD COLUMN successor TEXT;
    DROP INDEX titles_copy;
    CREATE INDEX titles_copy ON titles (id, alias, folder, missing_since, successor);

    -- Those that are known are read once more for the reason.
    DELETE FROM unreadable_files;
    ALTER TABLE unreadable_files ADD COLUMN reason TEXT NOT NULL DEFAULT '';

    -- The last practice questions without a mistake.
    CREATE TABLE sound_questions (title TEXT PRIMARY KEY, sets BLOB NOT NULL);
)",
                                      R"(
    CREATE TABLE practice_drafts (
        account TEXT NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        question_set TEXT NOT NULL,
        form BLOB NOT NULL,
        PRIMARY KEY (account, title, question_set));
)",
                                      R"(
    -- PDFs, which have none, are read again: the date of the file was taken for that of the text.
    UPDATE files SET identifier = NULL WHERE identifier = '';
)",
                                      R"(
    -- When a title came, for as long as its file may be the new edition of one that goes now.
    ALTER TABLE titles ADD COLUMN new_since INTEGER;
    DROP INDEX titles_copy;
    CREATE INDEX titles_copy ON titles (id, alias, folder, missing_since, successor, new_since);
)",
                                      R"(
    -- The service's first address, from which the GUIDs of accounts follow.
    CREATE TABLE first_address (address TEXT NOT NULL);
)"};

QString prepareDatabasePath(const QString& folder)
{
    if (!makePrivateFolder(folder))
        throw std::runtime_error("Cannot make the private folder " + folder.toStdString());
    return Store::pathIn(folder);
}

/// Restores an account whose row is lost for good: its GUID, by which the program keeps notes.
void adoptAccounts(const sqlite::DamagedFile& damaged, sqlite::Database& salvaged)
{
    for (const auto& [_, account] : damaged.entriesOf("sqlite_autoindex_accounts_1", 1)) {
        salvaged.execute(
            "INSERT OR IGNORE INTO accounts (guid, rowid, email, first_name, last_name, password_hash) "
            "VALUES (?1, ?2, ?1, '', '', ?3)",
            account[0], account[1], lostPassword);
    }
    for (const auto& [_, account] : damaged.entriesOf("sqlite_autoindex_accounts_2", 1)) {
        salvaged.execute("UPDATE accounts SET email = ?1, first_name = substr(?1, 1, instr(?1, '@') - 1) "
                         "WHERE rowid = ?2 AND password_hash = ?3",
                         account[0], account[1], lostPassword);
    }
}

/// Whoever creates a lost account again gets its GUID, and with it all that still hangs on that. Where
/// several people have accounts, it may be someone else.
constexpr sqlite::Sql deleteRowsOfLostAccounts = R"(
    DELETE FROM sessions WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM licences WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM redemptions WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM print_jobs WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM public_highlighters WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM practice_attempts WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM practice_drafts WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM recovery_questions WHERE account NOT IN (SELECT guid FROM accounts);
    DELETE FROM follows
        WHERE follower NOT IN (SELECT guid FROM accounts) OR followed NOT IN (SELECT guid FROM accounts);
    DELETE FROM introductions
        WHERE account NOT IN (SELECT guid FROM accounts) OR instructor NOT IN (SELECT guid FROM accounts);
)";

/// Restores the id of a file. The rest is read from it again.
void adoptFiles(const sqlite::DamagedFile& damaged, sqlite::Database& salvaged)
{
    for (const auto& [_, file] : damaged.entriesOf("sqlite_autoindex_files_1", 1)) {
        salvaged.execute("INSERT OR IGNORE INTO files (id, rowid, path, size, modified, sha256, details) "
                         "VALUES (?1, ?2, ?1, 0, 0, '', '')",
                         file[0], file[1]);
    }
    for (const auto& [_, file] : damaged.entriesOf("sqlite_autoindex_files_2", 1))
        salvaged.execute("UPDATE files SET path = ? WHERE rowid = ? AND sha256 = ''", file[0], file[1]);
}

QString describe(const sqlite::Damage& damage)
{
    QString outcome = tr("Everything that you would miss was saved.");
    const auto isLost = [&](const char* table) {
        return damage.incompleteTables.contains(QLatin1String(table));
    };
    if (damage.wasUnreadable)
        outcome = tr("Nothing in it could be read, so you need to create your account again, with the "
                     "same email address.");
    else if (isLost("accounts"))
        outcome = tr("Your password was lost. The next time that you log in, first create your account again "
                     "with the same email address: it will have your books and notes.");
    else if (isLost("licences") || isLost("redemptions"))
        outcome = tr("Some of the titles that you borrowed or redeemed may be missing.");
    else if (isLost("practice_attempts"))
        outcome = tr("Some of your answers to practice questions could not be saved.");
    else if (isLost("follows") || isLost("public_highlighters"))
        outcome = tr("Some of the highlighters that you share or follow may be missing.");
    else if (isLost("signing_key") || isLost("sessions"))
        outcome = tr("You may have to log in again.");
    return tr("The file with your account and licences was damaged. %1 The old file was kept as %2.")
        .arg(outcome, damage.keptAs);
}

} // namespace

Store::Store(const ServerOptions& options) : m_clock(options.clock)
{
    const auto mend = [&](const sqlite::DamagedFile& damaged, sqlite::Database& salvaged) {
        adoptFiles(damaged, salvaged);
        if (options.reportDamage)
            adoptAccounts(damaged, salvaged);
    };
    auto [database, damage] =
        sqlite::openOrSalvage(prepareDatabasePath(options.dataFolder), migrations, mend);
    m_folder = QDir(QDir(options.dataFolder).canonicalPath());
    m_database = std::move(database);
    if (!damage)
        return;
    const QString lost = damage->wasUnreadable ? "all tables" : damage->incompleteTables.join(", ");
    qCWarning(serviceLog).noquote() << "The database was damaged, and was kept as" << damage->keptAs
                                    << "- rows may be missing from:" << (lost.isEmpty() ? "no table" : lost);
    if (options.reportDamage)
        options.reportDamage(describe(*damage));
    else
        m_database->executeScript(deleteRowsOfLostAccounts);
}

QString isoTime(qint64 secondsSinceEpoch)
{
    return QDateTime::fromSecsSinceEpoch(secondsSinceEpoch, Qt::UTC).toString(Qt::ISODate);
}

} // namespace publisher
