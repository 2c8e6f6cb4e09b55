#include "platform/sqlite/Salvage.h"

#include <QDateTime>
#include <QFile>
#include <QTemporaryDir>

#include <sqlite3.h>

namespace sqlite {

/// Copies one table between two databases of the same schema, going round the pages that cannot be read. The
/// names in its SQL come from the sound schema, never from the damaged file.
class TableCopy
{
public:
    TableCopy(Database& from, Database& to, const QString& table)
        : m_from(from), m_to(to), m_table(table),
          m_hasRowid(!to.value<bool>("SELECT wr FROM pragma_table_list(?)", table).value_or(false))
    {
        QStringList columns =
            to.column<QString>("SELECT '`' || name || '`' FROM pragma_table_info(?)", table);
        if (m_hasRowid)
            columns.prepend("rowid");
        m_select = QString("SELECT %1 FROM `%2` NOT INDEXED").arg(columns.join(','), table);
        m_insert =
            prepare(to, QString("INSERT OR REPLACE INTO `%1` (%2) VALUES (%3)")
                            .arg(table, columns.join(','), QStringList(columns.size(), "?").join(',')));
    }

    /// False if rows may be missing.
    bool run()
    {
        if (!copy(prepare(m_from, m_select))) {
            m_isWhole = false;
            m_hasRowid ? copyPastDamage() : copyFromTheEnd();
        }
        return m_isWhole;
    }

private:
    using Handle = std::unique_ptr<sqlite3_stmt, Database::Close>;

    static Handle prepare(Database& database, const QString& sql)
    {
        sqlite3_stmt* statement = nullptr;
        sqlite3_prepare_v2(database.m_connection.get(), sql.toUtf8().constData(), -1, &statement, nullptr);
        return Handle(statement);
    }

    /// Whether it came to the end of the rows.
    bool copy(const Handle& rows)
    {
        int result = SQLITE_CORRUPT;
        while (rows && (result = sqlite3_step(rows.get())) == SQLITE_ROW) {
            for (int i = 0; i < sqlite3_column_count(rows.get()); ++i)
                sqlite3_bind_value(m_insert.get(), i + 1, sqlite3_column_value(rows.get(), i));
            m_lastRowid = sqlite3_column_int64(rows.get(), 0);
            sqlite3_step(m_insert.get());
            const int inserted = sqlite3_reset(m_insert.get());
            if (const int kind = inserted & 0xff; kind == SQLITE_CONSTRAINT || kind == SQLITE_MISMATCH)
                m_isWhole = false;
            else
                m_to.check(inserted);
        }
        sqlite3_reset(rows.get());
        return result == SQLITE_DONE;
    }

    /// Seeks to each following row id in turn, until one lies on a sound page.
    void copyPastDamage()
    {
        constexpr int mostSeeks = 100'000;
        const Handle rows = prepare(m_from, m_select + " WHERE rowid > ?");
        qint64 after = 0;
        for (int seek = 0; rows && seek < mostSeeks && after < std::numeric_limits<qint64>::max(); ++seek) {
            after = std::max(after + 1, m_lastRowid);
            sqlite3_bind_int64(rows.get(), 1, after);
            if (copy(rows))
                return;
        }
    }

    void copyFromTheEnd()
    {
        const QStringList key = m_to.column<QString>(
            "SELECT '`' || name || '` DESC' FROM pragma_table_info(?) WHERE pk > 0 ORDER BY pk", m_table);
        copy(prepare(m_from, m_select + " ORDER BY " + key.join(',')));
    }

    Database& m_from;
    Database& m_to;
    const QString m_table;
    const bool m_hasRowid;
    QString m_select;
    Handle m_insert;
    qint64 m_lastRowid = 0;
    bool m_isWhole = true;
};

namespace {

std::unique_ptr<Database> openChecked(const QString& path, std::span<const Sql> migrations)
{
    auto database = std::make_unique<Database>(path);
    if (database->value<QString>("PRAGMA quick_check(1)") != "ok")
        throw Error(SQLITE_CORRUPT, "the file is damaged");
    database->migrate(migrations);
    return database;
}

/// A copy that may be written to, with the file's signature made good. Null if even that won't open.
std::unique_ptr<Database> openScratchCopy(const QString& path, const QString& copy)
{
    constexpr char signature[] = "SQLite format 3";
    QFile::copy(path + "-wal", copy + "-wal");
    if (QFile file(copy); !QFile::copy(path, copy) || !file.open(QIODevice::ReadWrite)
                          || file.write(signature, sizeof signature) < 0)
        throw Error(SQLITE_FULL, "there is no room to mend the damaged file");
    try {
        auto database = std::make_unique<Database>(copy);
        database->execute("PRAGMA writable_schema = ON"); // also reads a file that was cut short
        database->execute("SELECT count(*) FROM sqlite_schema");
        return database;
    } catch (const Error& error) {
        if (!error.isDamage())
            throw;
        return nullptr;
    }
}

QStringList carryOver(Database& damaged, Database& salvaged, std::span<const Sql> migrations,
                      const Mend& mend)
{
    const size_t version = damaged.value<size_t>("PRAGMA user_version").value_or(0);
    salvaged.migrate(migrations.first(std::clamp<size_t>(version, 1, migrations.size())));
    salvaged.execute("PRAGMA foreign_keys = OFF");

    QStringList incomplete;
    salvaged.transaction([&] {
        for (const QString& table : salvaged.column<QString>(
                 "SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite%'")) {
            if (!TableCopy(damaged, salvaged, table).run())
                incomplete << table;
        }
        if (mend)
            mend(damaged, salvaged);
    });
    return incomplete;
}

Damage salvage(const QString& path, std::span<const Sql> migrations, const Mend& mend)
{
    const QTemporaryDir scratch(path + ".mending");
    const QString replacement = scratch.filePath("new");
    Damage damage{path + QDateTime::currentDateTime().toString("'.damaged-'yyyyMMdd-HHmmsszzz")};
    {
        const auto damaged = openScratchCopy(path, scratch.filePath("old"));
        Database salvaged(replacement);
        damage.wasUnreadable = !damaged;
        if (damaged)
            damage.incompleteTables = carryOver(*damaged, salvaged, migrations, mend);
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
