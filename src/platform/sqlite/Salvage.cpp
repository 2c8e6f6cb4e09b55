#include "platform/sqlite/Salvage.h"

#include <QDateTime>
#include <QFileInfo>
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
        m_root = from.rootOf(table).value_or(
            to.value<quint32>("SELECT rootpage FROM sqlite_schema WHERE name = ?", table).value_or(0));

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
        m_fullIndex = to.value<QString>(R"(
            SELECT name FROM pragma_index_list(?1) AS list
            WHERE (SELECT count(*) FROM pragma_index_info(list.name) WHERE seqno = cid) = ?2)",
                                        table, m_columns.size())
                          .value_or(QString());
        const QString insert = QString("INSERT OR REPLACE INTO `%1` (%2) VALUES (%3)")
                                   .arg(table, names.join(','), QStringList(names.size(), "?").join(','));
        sqlite3_stmt* statement = nullptr;
        to.check(
            sqlite3_prepare_v2(to.m_connection.get(), insert.toUtf8().constData(), -1, &statement, nullptr));
        m_insert.reset(statement);
    }

    /// False if rows may be missing.
    bool run()
    {
        const bool isWhole = m_from.read(m_root, std::bind_front(&TableCopy::fits, this),
                                         std::bind_front(&TableCopy::insert, this));
        return (isWhole && !m_hasRefused) || copyIndex();
    }

    bool hasCopied() const { return m_hasCopied; }

private:
    struct Column
    {
        QString type;
        bool isKey;
    };

    bool fits(const Row& row) const
    {
        if (row.id.has_value() != m_hasRowid || row.values.size() > size_t(m_columns.size()))
            return false;
        for (size_t i = 0; i < row.values.size(); ++i) {
            const Value& value = row.values[i];
            const bool isNumber =
                std::holds_alternative<qint64>(value) || std::holds_alternative<double>(value);
            if (const QString& type = m_columns[i].type; !type.isEmpty()
                                                         && !std::holds_alternative<std::nullopt_t>(value)
                                                         && isNumber != (type == "INTEGER"))
                return false;
        }
        return true;
    }

    /// An index of all columns has each row once more, on another page. False if there is none, or it is
    /// damaged too.
    bool copyIndex()
    {
        const std::vector<Row> entries = m_from.entriesOf(m_fullIndex, size_t(m_columns.size()));
        m_hasRefused = false;
        for (Row row : entries) {
            row.id = std::get<qint64>(row.values.back());
            row.values.pop_back();
            insert(row);
        }
        return !entries.empty() && !m_hasRefused;
    }

    void insert(const Row& row)
    {
        Statement statement({m_insert.get(), [](sqlite3_stmt* finished) {
                                 sqlite3_reset(finished);
                                 sqlite3_clear_bindings(finished);
                             }});
        int index = 0;
        if (row.id)
            statement.bind(++index, *row.id);
        for (qsizetype i = 0; i < m_columns.size(); ++i) {
            const Value value = size_t(i) < row.values.size() ? row.values[i] : std::nullopt;
            const bool isRowid =
                row.id && m_columns[i].isKey && std::holds_alternative<std::nullopt_t>(value);
            statement.bind(++index, isRowid ? Value(*row.id) : value);
        }
        try {
            // REPLACE also puts a column's default for a null that it doesn't allow.
            statement.step();
            m_hasCopied = true;
        } catch (const Error& error) {
            if (!error.isMisfit())
                throw;
            m_hasRefused = true;
        }
    }

    const DamagedFile& m_from;
    quint32 m_root = 0;
    bool m_hasRowid = false;
    QList<Column> m_columns;
    QString m_fullIndex;
    std::unique_ptr<sqlite3_stmt, Database::Close> m_insert;
    bool m_hasCopied = false;
    bool m_hasRefused = false;
};

namespace {

/// For a file without a log, which would hold newer pages.
bool hasEmptiedValue(const QString& path)
{
    QFile file(path);
    if (QFileInfo(path + "-wal").size() > 0 || !file.open(QIODevice::ReadOnly))
        return false;
    const uchar* bytes = file.map(0, file.size());
    return bytes
           && DamagedFile::hasEmptiedValue(
               QByteArray::fromRawData(reinterpret_cast<const char*>(bytes), file.size()));
}

std::unique_ptr<Database> openChecked(const QString& path, std::span<const Sql> migrations)
{
    const bool isEmptied = hasEmptiedValue(path);
    auto database = std::make_unique<Database>(path);
    if (isEmptied || database->value<QString>("PRAGMA quick_check(1)") != "ok")
        throw Error(SQLITE_CORRUPT, "the file is damaged");
    database->migrate(migrations);
    return database;
}

/// The file's bytes with those of its log. SQLite merges the two as it closes a file, whatever else is wrong
/// with it, once the file begins as it should.
QByteArray readWithLog(const QString& path, const QString& copy)
{
    constexpr qsizetype headerSize = 100;
    static const auto soundStart = QByteArray::fromHex("53514c69746520666f726d61742033001000020200402020");
    QFile::copy(path + "-wal", copy + "-wal");
    QFile file(copy);
    if (!QFile::copy(path, copy) || !file.open(QIODevice::ReadWrite))
        throw Error(SQLITE_FULL, "there is no room to mend the damaged file");
    if (file.peek(soundStart.size()) != soundStart)
        file.write(soundStart.leftJustified(headerSize, 0));
    file.close();

    sqlite3* connection = nullptr;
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
    const QTemporaryDir scratch(path + ".mending");
    const QString replacement = scratch.filePath("new");
    Damage damage{path + QDateTime::currentDateTime().toString("'.damaged-'yyyyMMdd-HHmmsszzz")};
    {
        const DamagedFile damaged(readWithLog(path, scratch.filePath("old")));
        const size_t version = damaged.userVersion();
        if (version > migrations.size())
            throw Error(SQLITE_ERROR, "the damaged database was written by a later version");
        Database salvaged(replacement);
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
        salvaged.execute("PRAGMA wal_checkpoint(TRUNCATE)");
    }

    if (!QFile::rename(path, damage.keptAs))
        throw Error(SQLITE_CORRUPT, "the file is damaged, and cannot be set aside");
    for (const char* suffix : {"-wal", "-shm"})
        QFile::rename(path + suffix, damage.keptAs + suffix);
    QFile::rename(replacement, path);
    return damage;
}

} // namespace

Opened openOrSalvage(const QString& path, std::span<const Sql> migrations, const Mend& mend)
{
    try {
        return {openChecked(path, migrations)};
    } catch (const Error& error) {
        if (!error.isDamage())
            throw;
    }
    const Damage damage = salvage(path, migrations, mend);
    return {openChecked(path, migrations), damage};
}

} // namespace sqlite
