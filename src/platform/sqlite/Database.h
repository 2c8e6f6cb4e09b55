#pragma once

#include "platform/sqlite/Error.h"
#include "platform/sqlite/Statement.h"

#include <QList>

#include <span>
#include <string_view>
#include <unordered_map>

struct sqlite3;

namespace sqlite {

class Flusher;

/// SQL that is known when the program is compiled, so that outside text can only ever be bound.
struct Sql
{
    consteval Sql(const char* literal) : text(literal) {}
    const char* text;
};

/// A connection in WAL mode with foreign keys on, for one thread at a time. Statements are prepared
/// once and kept; arguments are bound to their `?` in order. Every failure throws `Error`. What has been
/// committed survives a crash at once, and a power cut two seconds later. Where the file server went away,
/// the next statement opens the file again.
class Database
{
    Q_DISABLE_COPY_MOVE(Database)

public:
    /// Asked by every connection before it commits.
    static inline std::function<void()> beforeCommit;

    /// Opens the file, creating it if need be; ":memory:" keeps nothing.
    explicit Database(const QString& path);
    ~Database();

    /// Runs the steps that this file has not had yet, each all or nothing. Steps are only ever
    /// appended. A file from a later version is refused.
    void migrate(std::span<const Sql> steps);

    /// Runs any number of statements that take no arguments.
    void executeScript(Sql script);

    /// Answers the number of rows that it changed.
    template <class... Arguments>
    int execute(Sql sql, const Arguments&... arguments)
    {
        for (auto statement = query(sql, arguments...); statement.step();) {
        }
        return changedRows();
    }

    template <class... Arguments>
    Statement query(Sql sql, const Arguments&... arguments)
    {
        Statement statement = prepare(sql);
        [[maybe_unused]] int index = 0;
        (statement.bind(++index, arguments), ...);
        return statement;
    }

    /// The first column of every row.
    template <class T, class... Arguments>
    QList<T> column(Sql sql, const Arguments&... arguments)
    {
        QList<T> values;
        for (const Statement& row : query(sql, arguments...))
            values.append(row.get<T>(0));
        return values;
    }

    /// The first column of the first row; none without a row, or for NULL.
    template <class T, class... Arguments>
    std::optional<T> value(Sql sql, const Arguments&... arguments)
    {
        Statement row = query(sql, arguments...);
        if (!row.step())
            return std::nullopt;
        auto first = row.isNull(0) ? std::nullopt : std::optional(row.get<T>(0));
        while (row.step()) { // a write with RETURNING commits, and may fail, only at its end
        }
        return first;
    }

    /// Keeps all that `work` writes, or nothing if it throws. Inside another, it joins that one.
    template <class F>
    auto transaction(F work)
    {
        if constexpr (std::is_void_v<std::invoke_result_t<F>>) {
            runTransaction(std::ref(work));
        } else {
            std::optional<std::invoke_result_t<F>> result;
            runTransaction([&] { result.emplace(work()); });
            return std::move(*result);
        }
    }

    qint64 lastInsertId() const;

    /// Has what was committed brought onto the disk without delay.
    void flush();

private:
    friend class TableCopy;

    struct Close
    {
        void operator()(sqlite3* connection) const;
        void operator()(sqlite3_stmt* statement) const;
    };

    Statement prepare(Sql sql);
    void open(int flags);
    void connect(int flags, const char* locking);
    void reopenIfLost();
    int noteLoss(int result);
    void run(const char* script);
    void runTransaction(const std::function<void()>& work);
    void copySchema();
    int changedRows() const;
    static int noteCommit(void* database, sqlite3* connection, const char* schema, int logPages);
    void check(int result);

    const QString m_path;
    int m_runningStatements = 0;
    bool m_isLost = false; ///< An open file stays so when its server is back.
    std::unique_ptr<sqlite3, Close> m_connection;
    std::unordered_map<std::string_view, std::unique_ptr<sqlite3_stmt, Close>> m_idleStatements;
    /// From the first commit on. It is the first to go, so that this connection is the file's last.
    std::unique_ptr<Flusher> m_flusher;
};

} // namespace sqlite
