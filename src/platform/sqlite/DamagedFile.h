#pragma once

#include "platform/sqlite/Statement.h"

#include <QHash>

#include <vector>

namespace sqlite {

/// As it is stored: `values` lacks the columns that were added later, and a column that is the row id is
/// null.
struct Row
{
    std::optional<qint64> id; ///< none in an index, or a table without row ids
    std::vector<Value> values;
};

/// Reads rows straight from the pages of a database file, so that a page which can't be read costs only what
/// stands on it. Follows SQLite's file format, and knows nothing of the write-ahead log.
///
/// SQLite has a recovery of its own, but not in Debian's build: that leaves out the table of raw pages
/// (`sqlite_dbpage`) from which it reads.
class DamagedFile
{
public:
    explicit DamagedFile(QByteArray bytes);

    /// SQLite's own checks pass over the pages on which a long value goes on, even if zeros have taken its
    /// place.
    static bool hasEmptiedValue(const QByteArray& bytes);

    /// The first page of a table or an index. None if neither the schema nor its copy can be read.
    std::optional<quint32> rootOf(const QString& name) const;

    /// An index lies on other pages than its table, and may still tell of the rows that are lost there: its
    /// `columns` values, then the row's id. Empty if it is damaged itself.
    std::vector<Row> entriesOf(const QString& index, size_t columns) const;

    /// 0 if unknown.
    quint32 userVersion() const;

    /// Uses the rows below a page that `fits` accepts. If a page there is lost, so is the way to those that
    /// it led to: they are then looked for in the whole file. False if rows may be missing.
    bool read(quint32 root, const std::function<bool(const Row&)>& fits,
              const std::function<void(const Row&)>& use) const;

private:
    /// Answers how many pages and rows could not be read.
    int readTree(quint32 root, const std::function<void(const Row&)>& use) const;

    QByteArray m_bytes;
    int m_lostRows = 0;
    QHash<QString, quint32> m_roots;
    QList<quint32> m_strays; ///< the first pages of trees that nothing leads to
};

} // namespace sqlite
