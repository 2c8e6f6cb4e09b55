/*
 * Binds values to a prepared statement, steps through its rows and reads their columns, throwing
 * `Error` where `check` sees a failure. Values are bound before the first `step`, and the getters
 * read the row that the latest `step` reached. Parameters count from 1, columns from 0.
 */
#include "platform/sqlite/Statement.h"

#include "platform/sqlite/Error.h"

#include <sqlite3.h>

namespace sqlite {

bool Statement::step()
{
    const int result = sqlite3_step(m_handle.get());
    // Both codes mean success, but `check` accepts only SQLITE_OK.
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        check(result);
    return result == SQLITE_ROW;
}

bool Statement::isNull(int column) const
{
    return sqlite3_column_type(m_handle.get(), column) == SQLITE_NULL;
}

qint64 Statement::integer(int column) const
{
    return sqlite3_column_int64(m_handle.get(), column);
}

double Statement::real(int column) const
{
    return sqlite3_column_double(m_handle.get(), column);
}

QString Statement::text(int column) const
{
    // This may convert the value to UTF-8, so it must come before the size is asked for.
    const auto* utf8 = reinterpret_cast<const char*>(sqlite3_column_text(m_handle.get(), column));
    return QString::fromUtf8(utf8, sqlite3_column_bytes(m_handle.get(), column));
}

QByteArray Statement::blob(int column) const
{
    const auto* bytes = static_cast<const char*>(sqlite3_column_blob(m_handle.get(), column));
    return {bytes, sqlite3_column_bytes(m_handle.get(), column)};
}

void Statement::bind(int index, std::nullopt_t)
{
    check(sqlite3_bind_null(m_handle.get(), index));
}

void Statement::bind(int index, qint64 value)
{
    check(sqlite3_bind_int64(m_handle.get(), index, value));
}

void Statement::bind(int index, double value)
{
    check(sqlite3_bind_double(m_handle.get(), index, value));
}

void Statement::bind(int index, const QString& value)
{
    const QByteArray utf8 = value.toUtf8();
    // SQLITE_TRANSIENT makes SQLite copy the bytes, as `utf8` is gone on return.
    check(sqlite3_bind_text64(m_handle.get(), index, utf8.constData(), utf8.size(), SQLITE_TRANSIENT,
                              SQLITE_UTF8));
}

void Statement::bind(int index, const QByteArray& value)
{
    check(sqlite3_bind_blob64(m_handle.get(), index, value.constData(), value.size(), SQLITE_TRANSIENT));
}

void Statement::bind(int index, const Value& value)
{
    // Picks the overload for the type that the variant holds.
    std::visit([&](const auto& plain) { bind(index, plain); }, value);
}

void Statement::check(int result) const
{
    // The message is that of the connection's latest call, so check a result before making
    // another.
    if (result != SQLITE_OK)
        throw Error(result, sqlite3_errmsg(sqlite3_db_handle(m_handle.get())));
}

} // namespace sqlite
