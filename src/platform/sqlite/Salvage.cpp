/*
 * Opens a database and, if it is damaged, puts a new one in its place with the rows that could be
 * read. `openOrSalvage` first tidies up after a killed salvage, then opens and checks; only an
 * error that `isDamage` accepts leads on to `salvage`. That reads a merged copy of the file and
 * its log, fills a migrated database through one `TableCopy` per table, and lets `mend` finish the
 * work. The files are renamed only after that, so a failure before then leaves the damaged one
 * where it was.
 */
#include "platform/sqlite/Salvage.h"

#include <QDateTime>
#include <QDir>
#include <QSet>
#include <QTemporaryDir>

#include <sqlite3.h>

namespace sqlite {

/// Copies one table from a damaged file to a sound database. The names in its SQL come from the latter.
class TableCopy
{
public:
    TableCopy(const DamagedFile& from, Database& to, const QString& table) : m_from(from)
    {
        m_hasRowid = !to.value<bool>("SELECT wr FROM pragma_table_list(?)", table).value_or(false);
        // If the damaged file doesn't tell the table's root page, the page that the new database
        // uses for it is tried.
        m_root = from.rootOf(table).value_or(
            to.value<quint32>("SELECT rootpage FROM sqlite_schema WHERE name = ?", table).value_or(0));

        // `insert` binds by position, so the names here and `m_columns` must keep the same order.
        // For a table (a, b, c) without row ids and with the key (c, a), that is c, a, b.
        QStringList names;
        if (m_hasRowid)
            names << "rowid";
        // Without row ids, the key is stored first.
        for (const Statement& column : to.query(R"(
                 SELECT name, type, pk FROM pragma_table_info(?1)
                 ORDER BY CASE WHEN ?2 THEN 0 WHEN pk THEN pk ELSE 1000 END, cid)",
                                                table, m_hasRowid)) {
            names << '`' + column.text(0) + '`';
            m_columns.append({column.text(1), column.get<bool>(2)});
        }
        // An index has whole rows if each column has the same place in it as in the table: with
        // three columns, (0, 1, 2) gives a sum of 3, but (1, 0, 2) only 1. Those come first, so
        // that `run` has restored their rows before it compares the other indexes with what was
        // copied.
        for (const Statement& index : to.query(R"(
                 SELECT list.name, count(*), sum(seqno = cid) = ?2 AS has_whole_rows
                 FROM pragma_index_list(?1) AS list, pragma_index_info(list.name)
                 GROUP BY list.name ORDER BY has_whole_rows DESC)",
                                               table, m_columns.size()))
            m_indexes.append({index.text(0), index.get<size_t>(1), index.get<bool>(2)});
        const QString insert = QString("INSERT OR REPLACE INTO `%1` (%2) VALUES (%3)")
                                   .arg(table, names.join(','), QStringList(names.size(), "?").join(','));
        sqlite3_stmt* statement = nullptr;
        // On failure SQLite sets `statement` to null, so a throw from here leaks nothing.
        to.check(
            sqlite3_prepare_v2(to.m_connection.get(), insert.toUtf8().constData(), -1, &statement, nullptr));
        m_insert.reset(statement);
    }

    /// False if rows may be missing. The indexes lie on other pages, and tell of those that the table had.
    bool run()
    {
        const bool isRead = m_from.read(m_root, std::bind_front(&TableCopy::fits, this),
                                        std::bind_front(&TableCopy::insert, this));
        // Either a full read without a refused row or an index with entries can vouch for the
        // table. A single entry whose row was not copied outweighs both. So after a failed read,
        // an index with five entries gives true if all five rows are there, and false if one is
        // missing.
        bool isVouchedFor = isRead && !m_hasRefused;
        bool isContradicted = false;
        for (const Index& index : std::as_const(m_indexes)) {
            const std::vector<Row> entries = m_from.entriesOf(index.name, index.columns);
            if (index.hasWholeRows)
                insertMissing(entries);
            isVouchedFor |= !entries.empty();
            isContradicted |= std::ranges::any_of(
                entries, [this](const Row& entry) { return !m_copiedIds.contains(idIn(entry)); });
        }
        return isVouchedFor && !isContradicted;
    }

    bool hasCopied() const { return m_hasCopied; }

private:
    struct Column
    {
        QString type;
        bool isKey;
    };

    struct Index
    {
        QString name;
        // Counts the key columns alone, without the row id that ends an entry.
        size_t columns;
        bool hasWholeRows; ///< It holds every column, in the table's order.
    };

    bool fits(const Row& row) const
    {
        // A row may be shorter than the table, since SQLite doesn't rewrite old rows when a column
        // is added. A longer one cannot belong to it.
        if (row.id.has_value() != m_hasRowid || row.values.size() > size_t(m_columns.size()))
            return false;
        for (size_t i = 0; i < row.values.size(); ++i) {
            const Value& value = row.values[i];
            // SQLite may store a whole REAL such as 2.0 as an integer, so the two kinds of number
            // are not told apart. Nor are text and blobs.
            const bool isNumber =
                std::holds_alternative<qint64>(value) || std::holds_alternative<double>(value);
            const QString& type = m_columns[i].type;
            const bool takesNumbers = type == "INTEGER" || type == "REAL";
            if (!type.isEmpty() && !std::holds_alternative<std::nullopt_t>(value) && isNumber != takesNumbers)
                return false;
        }
        return true;
    }

    // An index entry ends with the id of its row, so `entry` needs an integer as its last value.
    static qint64 idIn(const Row& entry) { return std::get<qint64>(entry.values.back()); }

    void insertMissing(const std::vector<Row>& entries)
    {
        for (const Row& entry : entries) {
            // Without its last value, the entry is the row itself. If it is refused, its id stays
            // out of `m_copiedIds`, where `run` then misses it.
            if (const qint64 id = idIn(entry); !m_copiedIds.contains(id))
                insert({id, {entry.values.begin(), entry.values.end() - 1}});
        }
    }

    void insert(const Row& row)
    {
        // This only borrows the statement from `m_insert`. Its deleter resets it for the next row,
        // also after a throw.
        Statement statement({m_insert.get(), [](sqlite3_stmt* finished) {
                                 sqlite3_reset(finished);
                                 sqlite3_clear_bindings(finished);
                             }});
        int index = 0;
        if (row.id)
            statement.bind(++index, *row.id);
        for (qsizetype i = 0; i < m_columns.size(); ++i) {
            const Value value = size_t(i) < row.values.size() ? row.values[i] : std::nullopt;
            // SQLite stores null for an INTEGER PRIMARY KEY, as the row id already holds its
            // value. So row 7 with the values (null, 'x') is bound as 7, 7, 'x'.
            const bool isRowid =
                row.id && m_columns[i].isKey && std::holds_alternative<std::nullopt_t>(value);
            statement.bind(++index, isRowid ? Value(*row.id) : value);
        }
        try {
            // REPLACE also puts a column's default for a null that it doesn't allow.
            statement.step();
            m_hasCopied = true;
            if (row.id)
                m_copiedIds.insert(*row.id);
        } catch (const Error& error) {
            // A row that breaks a rule is left out and the copying goes on. Anything else, such as
            // a full disk, ends the salvage.
            if (!error.isMisfit())
                throw;
            m_hasRefused = true;
        }
    }

    const DamagedFile& m_from;
    quint32 m_root = 0;
    bool m_hasRowid = false;
    QList<Column> m_columns;
    QList<Index> m_indexes;
    std::unique_ptr<sqlite3_stmt, Database::Close> m_insert;
    QSet<qint64> m_copiedIds;
    bool m_hasCopied = false;
    bool m_hasRefused = false;
};

namespace {

constexpr QLatin1String scratchSuffix(".mending");
constexpr QLatin1String damagedSuffix(".damaged-");
constexpr const char* logSuffixes[] = {"-wal", "-shm"};

/// For a file without a log, which would hold newer pages.
bool hasEmptiedValue(const QString& path)
{
    QFile file(path);
    if (QFileInfo(path + "-wal").size() > 0 || !file.open(QIODevice::ReadOnly))
        return false;
    // The bytes are viewed in place, not copied, so `file` must stay open until they have been
    // searched.
    const uchar* bytes = file.map(0, file.size());
    return bytes
           && DamagedFile::hasEmptiedValue(
               QByteArray::fromRawData(reinterpret_cast<const char*>(bytes), file.size()));
}

/// SQLite takes an empty file for a new one, and then deletes its log.
bool isEmptied(const QString& path)
{
    return QFile::exists(path) && QFileInfo(path).size() == 0;
}

std::unique_ptr<Database> openChecked(const QString& path, std::span<const Sql> migrations)
{
    const Error damage(SQLITE_CORRUPT, "the file is damaged");
    if (isEmptied(path) || hasEmptiedValue(path))
        throw damage;
    auto database = std::make_unique<Database>(path);
    // `quick_check` would not find an index that no longer matches its table.
    if (database->value<QString>("PRAGMA integrity_check(1)") != "ok")
        throw damage;
    // Comes after the check, so that no migration works on damaged pages.
    database->migrate(migrations);
    return database;
}

/// The file's bytes with those of its log. SQLite merges the two as it closes a file, whatever else is wrong
/// with it, once the file begins as it should.
QByteArray readWithLog(const QString& path, const QString& copy)
{
    constexpr qsizetype headerSize = 100;
    static const auto soundStart = QByteArray::fromHex("53514c69746520666f726d61742033001000020200402020");
    // SQLite looks for the log under the database's own name, so both copies must be named alike.
    // This one fails if there is no log, which does no harm.
    QFile::copy(path + "-wal", copy + "-wal");
    QFile file(copy);
    if (!QFile::copy(path, copy) || !file.open(QIODevice::ReadWrite))
        throw Error(SQLITE_FULL, "there is no room to mend the damaged file");
    // `peek` doesn't move on, so the new header is written from byte 0, with zeros up to its 100
    // bytes.
    if (file.peek(soundStart.size()) != soundStart)
        file.write(soundStart.leftJustified(headerSize, 0));
    file.close();

    sqlite3* connection = nullptr;
    // Errors are to be expected here and don't matter. The query is needed because SQLite opens a
    // file lazily, and would not look at the log without reading something.
    sqlite3_open(QFile::encodeName(copy).constData(), &connection);
    sqlite3_exec(connection, "PRAGMA writable_schema = ON; SELECT count(*) FROM sqlite_schema", nullptr,
                 nullptr, nullptr);
    sqlite3_close(connection);

    if (!file.open(QIODevice::ReadOnly))
        throw Error(SQLITE_IOERR, "the damaged file cannot be read");
    return file.readAll();
}

Damage salvage(const QString& path, std::span<const Sql> migrations, const Mend& mend)
{
    // Lies beside the database, so that the renames stay within one file system, and is removed on
    // return or throw.
    const QTemporaryDir scratch(path + scratchSuffix);
    const QString replacement = scratch.filePath("new");
    // The digits run from year to millisecond, so sorting by name sorts by age, which
    // `tidyAfterKill` relies on.
    Damage damage{path + damagedSuffix + QDateTime::currentDateTime().toString("yyyyMMdd-HHmmsszzz")};
    {
        const DamagedFile damaged(readWithLog(path, scratch.filePath("old")));
        const size_t version = damaged.userVersion();
        if (version > migrations.size())
            throw Error(SQLITE_ERROR, "the damaged database was written by a later version");
        Database salvaged(replacement);
        // The tables should be laid out as in the damaged file. With version 3 of 5 migrations,
        // three run here, and the rest when `openOrSalvage` opens the result.
        salvaged.migrate(version == 0 ? migrations : migrations.first(version));
        salvaged.execute("PRAGMA foreign_keys = OFF");
        salvaged.transaction([&] {
            damage.wasUnreadable = true;
            for (const QString& table : salvaged.column<QString>(R"(
                     SELECT name FROM sqlite_schema
                     WHERE type = 'table' AND name NOT LIKE 'sqlite%' AND name <> 'schema_copy')")) {
                TableCopy copy(damaged, salvaged, table);
                if (!copy.run())
                    damage.incompleteTables << table;
                damage.wasUnreadable &= !copy.hasCopied();
            }
            if (mend)
                mend(damaged, salvaged);
        });
        // Only the main file is renamed below, so everything in the log must have moved into it.
        salvaged.execute("PRAGMA wal_checkpoint(TRUNCATE)");
    }

    if (!QFile::rename(path, damage.keptAs))
        throw Error(SQLITE_CORRUPT, "the file is damaged, and cannot be set aside");
    // A log left under the old name would be taken for the new file's.
    for (const char* suffix : logSuffixes)
        QFile::rename(path + suffix, damage.keptAs + suffix);
    QFile::rename(replacement, path);
    return damage;
}

/// A salvage that was killed has left its folder. If it had just set the damaged file aside, that is put
/// back, to be salvaged anew.
void tidyAfterKill(const QString& path)
{
    const QString name = QFileInfo(path).fileName();
    const QDir folder = QFileInfo(path).dir();
    for (const QString& scratch : folder.entryList({name + scratchSuffix + '*'}, QDir::Dirs)) {
        // The digit at the end keeps out the logs, whose names end in a suffix.
        const QStringList aside =
            folder.entryList({name + damagedSuffix + "*[0-9]"}, QDir::Files, QDir::Name);
        if (!QFile::exists(path) && !aside.isEmpty()) {
            const QString damaged = folder.filePath(aside.last());
            for (const char* suffix : logSuffixes) // first, so that no kill parts the file from its log
                QFile::rename(damaged + suffix, path + suffix);
            QFile::rename(damaged, path);
        }
        // Comes last, since this folder is the sign of a salvage cut short. After another kill,
        // the next start finds it and tries again.
        QDir(folder.filePath(scratch)).removeRecursively();
    }
}

} // namespace

Opened openOrSalvage(const QString& path, std::span<const Sql> migrations, const Mend& mend)
{
    // May put a file back, so it must run before `isNew` is determined.
    tidyAfterKill(path);
    const bool isNew = !QFile::exists(path);
    try {
        return {openChecked(path, migrations)};
    } catch (const Error& error) {
        if (isNew && isEmptied(path))
            QFile::remove(path); // a full disk left it so, which would pass for damage
        if (!error.isDamage())
            throw;
    }
    const Damage damage = salvage(path, migrations, mend);
    return {openChecked(path, migrations), damage};
}

} // namespace sqlite
