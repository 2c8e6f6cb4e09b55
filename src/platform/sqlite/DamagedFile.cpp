/*
 * Decodes table and index rows from the raw bytes of a SQLite file. The constructor goes through
 * the pages that are not on the free list, learns roots from rows that look like the schema's, and
 * keeps tree pages that nothing leads to as strays. A read walks down from a root, and turns to
 * the strays if something was lost or did not fit. Taking bytes beyond the end throws; `find` and
 * `readRows` catch that, so that one bad cell does not stop the rest.
 */
#include "platform/sqlite/DamagedFile.h"

#include "platform/sqlite/Error.h"

#include <QSet>
#include <QtEndian>

#include <bit>
#include <sqlite3.h>

namespace sqlite {

namespace {

constexpr qsizetype pageSize = 4096; // SQLite's default, which our databases keep
constexpr qsizetype fileHeaderSize = 100;
constexpr qsizetype firstFreeListAt = 32;
constexpr qsizetype userVersionAt = 60;

/// A sound value may end with so many.
constexpr qsizetype mostZeros = 64;

Error damage()
{
    return {SQLITE_CORRUPT, "the page is damaged"};
}

/// Takes big-endian numbers and bytes off the front. Throws at the end.
class Reader
{
public:
    explicit Reader(QByteArrayView bytes) : m_rest(bytes) {}

    bool isAtEnd() const { return m_rest.isEmpty(); }

    QByteArrayView bytes(quint64 size)
    {
        // Compared before the cast, so that a huge size from the file is refused and cannot turn
        // negative.
        if (size > quint64(m_rest.size()))
            throw damage();
        const QByteArrayView taken = m_rest.first(qsizetype(size));
        m_rest = m_rest.sliced(taken.size());
        return taken;
    }

    quint64 number(int size)
    {
        quint64 value = 0;
        for (const char byte : bytes(size))
            value = value << 8 | uchar(byte);
        return value;
    }

    qint64 signedNumber(int size)
    {
        // Moves the sign bit to the top, so that the shift back copies it down: the byte 0xff
        // becomes -1.
        const int unused = 64 - 8 * size;
        return qint64(number(size) << unused) >> unused;
    }

    /// Seven bits to a byte, the last of them marked; a ninth byte has eight.
    quint64 packedNumber()
    {
        quint64 value = 0;
        for (int i = 0; i < 8; ++i) {
            const quint64 byte = number(1);
            value = value << 7 | (byte & 0x7f);
            if (byte < 0x80)
                return value;
        }
        return value << 8 | number(1);
    }

private:
    QByteArrayView m_rest;
};

Value readValue(quint64 type, Reader& body)
{
    switch (type) {
    case 0:
        return std::nullopt;
    case 1:
    case 2:
    case 3:
    case 4:
        return body.signedNumber(int(type));
    case 5:
        return body.signedNumber(6);
    case 6:
        return body.signedNumber(8);
    case 7:
        return std::bit_cast<double>(body.number(8));
    case 8:
    case 9:
        return qint64(type - 8);
    case 10:
    case 11:
        throw damage();
    default:
        // From 12 on, the type holds the length too: 16 is a blob and 17 a text, both of two
        // bytes.
        const QByteArrayView bytes = body.bytes((type - 12) / 2);
        if (type % 2)
            return QString::fromUtf8(bytes);
        return bytes.toByteArray();
    }
}

std::vector<Value> readRecord(QByteArrayView record)
{
    std::vector<Value> values;
    Reader body(record);
    // The header's size counts its own bytes. A second reader peeks at it, so that `body` takes
    // the header whole and then stands at the first value.
    Reader types(body.bytes(Reader(record).packedNumber()));
    types.packedNumber(); // its own size
    while (!types.isAtEnd())
        values.push_back(readValue(types.packedNumber(), body));
    return values;
}

QByteArrayView pageAt(const QByteArray& file, quint64 number)
{
    // Pages count from 1, so page 2 starts at byte 4096. A last page that is cut short is refused
    // like one beyond the end.
    if (number == 0 || number > quint64(file.size() / pageSize))
        throw damage();
    return QByteArrayView(file).sliced(qsizetype(number - 1) * pageSize, pageSize);
}

bool isAllZeros(QByteArrayView bytes)
{
    return std::ranges::all_of(bytes, [](char byte) { return byte == 0; });
}

/// One page of a table's or an index's tree.
class TreePage
{
public:
    /// None if the page is lost, or of another kind.
    static std::optional<TreePage> find(const QByteArray& file, quint32 number)
    {
        try {
            return TreePage(file, number);
        } catch (const Error&) {
            return std::nullopt;
        }
    }

    /// Answers how many rows could not be read.
    int readRows(const std::function<void(const Row&)>& use) const
    {
        int losses = 0;
        // Cells of a table's branch hold only a child and a key; those of an index's branch are
        // entries themselves, behind four bytes for the child.
        for (const quint64 offset : m_kind == TableBranch ? QList<quint64>() : m_cells) {
            Row row;
            try {
                Reader start = cell(offset);
                start.bytes(isBranch() ? 4 : 0);
                const quint64 size = start.packedNumber();
                if (m_kind == TableLeaf)
                    row.id = start.packedNumber();
                row.values = readRecord(record(start, size));
            } catch (const Error&) {
                ++losses;
                continue;
            }
            // Outside the `try`, so that an Error from `use` reaches the caller and is not counted
            // as a loss.
            use(row);
        }
        return losses;
    }

    QList<quint32> children;

private:
    enum Kind : uchar { IndexBranch = 2, TableBranch = 5, IndexLeaf = 10, TableLeaf = 13 };

    TreePage(const QByteArray& file, quint32 number) : m_file(file)
    {
        m_bytes = pageAt(file, number);
        Reader header(m_bytes);
        header.bytes(number == 1 ? fileHeaderSize : 0);
        m_kind = Kind(header.number(1));
        if (!QList{IndexBranch, TableBranch, IndexLeaf, TableLeaf}.contains(m_kind))
            throw damage();
        header.bytes(2);
        const quint64 cells = header.number(2);
        // Each cell has a two-byte offset ahead of the content, so with ten cells it cannot start
        // before byte 20.
        if (const quint64 firstCell = header.number(2); firstCell > pageSize || firstCell < 2 * cells)
            throw damage();
        header.bytes(1);
        // The rightmost child stands in the header, not in a cell. It goes first here, so rows are
        // not read in the order of their keys.
        if (isBranch())
            children.append(header.number(4));
        for (quint64 i = 0; i < cells; ++i) {
            m_cells.append(header.number(2));
            if (isBranch())
                children.append(cell(m_cells.last()).number(4));
        }
    }

    bool isBranch() const { return m_kind == IndexBranch || m_kind == TableBranch; }

    Reader cell(quint64 offset) const
    {
        Reader reader(m_bytes);
        reader.bytes(offset);
        return reader;
    }

    /// What a page has no room for goes on in a chain of others.
    QByteArray record(Reader start, quint64 size) const
    {
        // With this page size, `least` is 489, and `most` is 4061 for a table's leaf and 1002 for
        // an index.
        constexpr quint64 least = (pageSize - 12) * 32 / 255 - 23;
        const quint64 most = m_kind == TableLeaf ? pageSize - 35 : (pageSize - 12) * 64 / 255 - 23;
        if (size > quint64(m_file.size()))
            throw damage();
        if (size <= most)
            return start.bytes(size).toByteArray();

        // Fills the chain's last page if the rest fits here: of 5000 bytes, a table's leaf keeps
        // 489 + 4511 % 4092 = 908, and 4092 go on one further page. For 4500 the sum is 4500, more
        // than `most`, so only 489 stay.
        const quint64 fitting = least + (size - least) % (pageSize - 4);
        QByteArray record = start.bytes(fitting <= most ? fitting : least).toByteArray();
        quint64 next = start.number(4);
        while (quint64(record.size()) < size) {
            Reader page(pageAt(m_file, next));
            next = page.number(4);
            const QByteArrayView part = page.bytes(std::min<quint64>(size - record.size(), pageSize - 4));
            if (part.size() > mostZeros && isAllZeros(part))
                throw damage();
            record += part;
        }
        if (next != 0)
            throw damage();
        return record;
    }

    const QByteArray& m_file;
    QByteArrayView m_bytes;
    Kind m_kind;
    QList<quint64> m_cells;
};

/// The pages that are out of use. They are empty, or still show what once stood on them.
QSet<quint32> findFreePages(const QByteArray& file)
{
    QSet<quint32> pages;
    try {
        // Each page of the list names the next, then a count and that many free pages. A page seen
        // before ends the walk, so a circle cannot trap it. Too large a count throws at the page's
        // end, and what was gathered is kept.
        quint64 list = Reader(pageAt(file, 1).sliced(firstFreeListAt)).number(4);
        while (list != 0 && !pages.contains(list)) {
            pages.insert(list);
            Reader numbers(pageAt(file, list));
            list = numbers.number(4);
            for (quint64 count = numbers.number(4); count > 0; --count)
                pages.insert(numbers.number(4));
        }
    } catch (const Error&) { // the rest of the list is lost
    }
    return pages;
}

} // namespace

DamagedFile::DamagedFile(QByteArray bytes) : m_bytes(std::move(bytes))
{
    // The schema's rows are told by their looks, wherever they are: its own pages may be lost, or the way
    // there.
    const auto learnRoot = [this](const Row& row) {
        // The five columns are type, name, table name, root page and SQL.
        if (row.values.size() != 5)
            return;
        const auto* kind = std::get_if<QString>(&row.values[0]);
        const auto* name = std::get_if<QString>(&row.values[1]);
        const auto* root = std::get_if<qint64>(&row.values[3]);
        if (kind && name && root && (*kind == "table" || *kind == "index"))
            m_roots.insert(*name, quint32(*root));
    };

    const QSet<quint32> free = findFreePages(m_bytes);
    QSet<quint32> reached{1};
    for (quint32 number = 1; number <= m_bytes.size() / pageSize; ++number) {
        if (free.contains(number))
            continue;
        if (const auto page = TreePage::find(m_bytes, number)) {
            m_lostRows += page->readRows(learnRoot);
            m_strays.append(number);
            reached.unite(QSet(page->children.begin(), page->children.end()));
        }
    }
    // What is reached is known only after all pages are read. If branch 7 is lost, its leaves 8
    // and 9 have no other parent and stay strays.
    reached.unite(QSet(m_roots.begin(), m_roots.end()));
    m_strays.removeIf([&](quint32 number) { return reached.contains(number); });
}

bool DamagedFile::hasEmptiedValue(const QByteArray& bytes)
{
    const QSet<quint32> free = findFreePages(bytes);
    // A zeroed page is only the cheap sign that makes the full parse worthwhile; the answer rests
    // on rows that failed to decode.
    for (quint32 number = 1; number <= bytes.size() / pageSize; ++number) {
        if (!free.contains(number) && isAllZeros(pageAt(bytes, number)))
            return DamagedFile(bytes).m_lostRows > 0;
    }
    return false;
}

std::optional<quint32> DamagedFile::rootOf(const QString& name) const
{
    const auto root = m_roots.constFind(name);
    return root == m_roots.cend() ? std::nullopt : std::optional(*root);
}

std::vector<Row> DamagedFile::entriesOf(const QString& index, size_t columns) const
{
    std::vector<Row> entries;
    const auto isEntry = [&](const Row& row) {
        // An index on two columns gives three values, the last being the row's id.
        return !row.id && row.values.size() == columns + 1
               && std::holds_alternative<qint64>(row.values.back());
    };
    const bool isWhole =
        read(rootOf(index).value_or(0), isEntry, [&](const Row& row) { entries.push_back(row); });
    return isWhole ? entries : std::vector<Row>();
}

quint32 DamagedFile::userVersion() const
{
    return m_bytes.size() < fileHeaderSize ? 0 : qFromBigEndian<quint32>(m_bytes.constData() + userVersionAt);
}

bool DamagedFile::read(quint32 root, const std::function<bool(const Row&)>& fits,
                       const std::function<void(const Row&)>& use) const
{
    bool hasMisfits = false;
    const int losses =
        readTree(root, [&](const Row& row) { fits(row) ? use(row) : void(hasMisfits = true); });
    if (losses == 0 && !hasMisfits)
        return true;

    // Strays may belong to other tables, so `fits` alone decides here. Rows used above are not
    // taken back.
    for (const quint32 stray : m_strays)
        readTree(stray, [&](const Row& row) { fits(row) ? use(row) : void(); });
    return false;
}

int DamagedFile::readTree(quint32 root, const std::function<void(const Row&)>& use) const
{
    int losses = 0;
    QList<quint32> pages{root};
    QSet<quint32> seen;
    for (qsizetype i = 0; i < pages.size(); ++i) {
        // A page met twice counts as a loss and is not followed again, which stops circles.
        const auto page = seen.contains(pages[i]) ? std::nullopt : TreePage::find(m_bytes, pages[i]);
        seen.insert(pages[i]);
        losses += page ? page->readRows(use) : 1;
        if (page)
            pages += page->children;
    }
    return losses;
}

} // namespace sqlite
