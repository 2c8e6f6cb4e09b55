#pragma once

#include <QByteArray>
#include <QString>

#include <functional>
#include <iterator>
#include <memory>
#include <optional>
#include <variant>

struct sqlite3_stmt;

namespace sqlite {

/// Of any column, for a caller that doesn't know its type.
using Value = std::variant<std::nullopt_t, qint64, double, QString, QByteArray>;

/// One run of a prepared statement, and the row that it stands on: `for (const auto& row : rows)`.
/// Made by `Database::query`, which it must not outlive.
class Statement
{
public:
    using Handle = std::unique_ptr<sqlite3_stmt, std::function<void(sqlite3_stmt*)>>;

    struct Iterator
    {
        const Statement& operator*() const { return *statement; }
        void operator++() { hasRow = statement->step(); }
        bool operator==(std::default_sentinel_t) const { return !hasRow; }

        Statement* statement;
        bool hasRow;
    };

    explicit Statement(Handle handle) : m_handle(std::move(handle)) {}

    /// Moves to the next row; false when there is none.
    bool step();
    Iterator begin() { return {this, step()}; }
    std::default_sentinel_t end() const { return {}; }

    bool isNull(int column) const;
    qint64 integer(int column) const;
    double real(int column) const;
    QString text(int column) const;
    QByteArray blob(int column) const;

    template <class T>
    T get(int column) const
    {
        if constexpr (std::is_same_v<T, QString>)
            return text(column);
        else if constexpr (std::is_same_v<T, QByteArray>)
            return blob(column);
        else if constexpr (std::is_floating_point_v<T>)
            return real(column);
        else
            return static_cast<T>(integer(column));
    }

    void bind(int index, std::nullopt_t);
    void bind(int index, qint64 value);
    void bind(int index, double value);
    void bind(int index, const QString& value);
    void bind(int index, const QByteArray& value);
    void bind(int index, const char* value) { bind(index, QString::fromUtf8(value)); }
    void bind(int index, const Value& value);

    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
    void bind(int index, T value) { bind(index, static_cast<qint64>(value)); }

    template <class T>
    void bind(int index, const std::optional<T>& value)
    {
        value ? bind(index, *value) : bind(index, std::nullopt);
    }

private:
    void check(int result) const;

    Handle m_handle;
};

} // namespace sqlite
