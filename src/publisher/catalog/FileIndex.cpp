/*
 * Keeps a record of the files found in the catalogue folders, in memory and in the database, and
 * lets a file that was renamed or replaced keep its id. A scan compares the stamps of the files
 * present with those recorded, has the changed ones read on a thread pool and stores the verdicts.
 * After that it pairs files that are gone with those that took their place. The table in memory is
 * filled from the database on the first scan, and a step that moves an id to another path has to
 * do so in both. A reading that takes too long goes on by itself, and a later scan collects it.
 */
#include "publisher/catalog/FileIndex.h"

#include "formats/Decoder.h"
#include "formats/Publication.h"
#include "platform/digest/Sha256.h"
#include "publisher/Refusal.h"
#include "publisher/Store.h"
#include "publisher/catalog/TitleIds.h"

#include <QDataStream>
#include <QFileInfo>
#include <QSemaphore>

namespace publisher {
namespace {

constexpr int idLength = 16;

/// Of a file that each time found no decoder or no time, as happens on a busy computer.
constexpr int mostAttempts = 3;

/// What is kept of a file beside its own columns. A change here needs a migration that empties `details`.
auto storedDetails(auto& title)
{
    // Packing and unpacking both go through this one list, so its order is the storage format. The
    // result holds references into the title, which unpackDetails writes through.
    auto& metadata = title.metadata;
    auto& claims = metadata.accessibility;
    return std::tie(title.format, title.hasPageLabels, metadata.isbn, metadata.title, metadata.authors,
                    metadata.publisher, metadata.language, metadata.date, metadata.description, claims.modes,
                    claims.sufficientModes, claims.features, claims.hazards, claims.conformsTo,
                    claims.summary, claims.certifiedBy);
}

QByteArray packDetails(const Title& title)
{
    QByteArray packed;
    QDataStream stream(&packed, QIODevice::WriteOnly);
    std::apply([&](const auto&... field) { (stream << ... << field); }, storedDetails(title));
    return packed;
}

bool unpackDetails(const QByteArray& packed, Title& title)
{
    QDataStream stream(packed);
    std::apply([&](auto&... field) { (stream >> ... >> field); }, storedDetails(title));
    // On failure the title may be half filled, so load drops it.
    return stream.status() == QDataStream::Ok;
}

Title titleOf(const formats::Publication& publication, const QString& path, std::stop_token stop)
{
    const bool isPdf = publication.format() == formats::Publication::Format::Pdf;
    // The id and the size are still to come: store sets the one, and read copies the other from
    // the stamp.
    Title title{.metadata = publication.metadata(),
                .path = path,
                .format = isPdf ? "pdf" : "epub",
                .sha256 = sha256OfFile(path, stop),
                .hasPageLabels = isPdf || publication.readNavigation().hasOwnPageLabels};
    if (title.metadata.title.isEmpty())
        title.metadata.title = formats::titleFromFileName(QFileInfo(path));
    return title;
}

/// Files without a title of their own have this one.
bool isNamedAfterFile(const QString& title, const QString& path)
{
    return title == formats::titleFromFileName(QFileInfo(path));
}

} // namespace

/// One file being read, on a thread of the pool.
class FileIndex::Reading
{
public:
    explicit Reading(Stamp stamp) : entry{stamp} {}

    void run(const QString& path, std::stop_token stop)
    {
        const auto start = Clock::now();
        // Patience runs from here, not from queueing. Until then m_overdueAt is as late as can be,
        // so a file that waits for a free thread is not overdue.
        m_overdueAt = start + patience;
        try {
            // A reading that is stopped here has neither title nor refusal. The same stop makes
            // read throw before it records that.
            if (!stop.stop_requested()) {
                entry.title = titleOf(*formats::Publication::open(path), path, stop);
            }
        } catch (const std::exception& error) {
            qCWarning(serviceLog) << "Skipped" << path << "-" << error.what();
            const bool hadNoDecoder = dynamic_cast<const formats::DecoderUnavailable*>(&error);
            entry.refusal = error.what();
            // A refusal that is the file's own fault goes into the database. Any other stays in
            // memory, so that the file is read again after a restart.
            isFileAtFault = dynamic_cast<const formats::FormatError*>(&error) && !hadNoDecoder;
            wasHindered = hadNoDecoder || Clock::now() - start >= formats::Decoder::timeLimit.load();
        }
        // Comes last, because read uses the entry as soon as it has the semaphore. A failure
        // caught above gets here too, and so isn't mistaken for a slow file.
        m_end.release();
    }

    /// False if the file is taking too long.
    bool waitForEnd()
    {
        while (!m_end.tryAcquire(1, pollMilliseconds)) {
            if (Clock::now() > m_overdueAt.load())
                return false;
        }
        return true;
    }

    Entry entry;
    bool isFileAtFault = false;
    bool wasHindered = false; ///< A sound file may have failed like this.

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::milliseconds patience{1500};
    static constexpr int pollMilliseconds = 10;

    // Set on the pool's thread and read on the one that waits.
    std::atomic<Clock::time_point> m_overdueAt = Clock::time_point::max();
    QSemaphore m_end;
};

FileIndex::FileIndex(Store& store, std::stop_token stop)
    : m_store(store), m_stop(std::move(stop)), m_folders(store)
{}

QMap<QString, Title> FileIndex::scan(const QStringList& catalogues, TitleIds& titleIds)
{
    if (!m_entries)
        load();

    const auto present = m_folders.findFiles(catalogues);
    QStringList changed;
    for (const auto& [path, stamp] : present.asKeyValueRange()) {
        // Read if new or if the stamp differs. Entries of files that are gone stay in m_entries,
        // so that their ids can be passed on below.
        if (const auto known = m_entries->constFind(path);
            known == m_entries->cend() || known->stamp != stamp)
            changed.append(path);
    }
    m_isComplete = changed.isEmpty();
    if (!changed.isEmpty())
        read(changed, present);
    for (const QString& catalogue : catalogues) {
        // The stronger match, by bytes or identifier, goes first. It removes the old entries that
        // it settles, so the match by title and authors sees only those still without an heir.
        replaceGoneFiles(catalogue, present, titleIds);
        replaceGoneExports(catalogue, present, titleIds);
    }

    m_refusals.clear();
    for (const QString& path : m_folders.misnamed())
        m_refusals.insert(path, tr("Its name has letters that can't be read. Give it another name."));
    QMap<QString, Title> titles;
    for (const auto& [path, entry] : std::as_const(*m_entries).asKeyValueRange()) {
        if (!entry.refusal.isEmpty() && present.contains(path))
            m_refusals.insert(path, entry.refusal);
        if (!entry.title)
            continue;
        Title& title = *titles.insert(path, *entry.title);
        // A changed file without a verdict still has its old stamp in the entry. Its title is then
        // listed as it last was, but not as readable.
        title.isReadable = entry.refusal.isEmpty() && present.contains(path) && present[path] == entry.stamp;
        title.coverStamp = title.sha256.left(8);
    }
    return titles;
}

void FileIndex::load()
{
    m_entries = m_store.transaction([this](sqlite::Database& database) {
        QHash<QString, Entry> entries;
        for (const auto& row :
             database.query("SELECT id, path, size, modified, sha256, details, identifier FROM files")) {
            Title title{.id = row.text(0),
                        .path = m_store.located(row.text(1)),
                        .size = row.integer(2),
                        .sha256 = row.text(4)};
            title.metadata.identifier = row.text(6);
            // One without the identifier is read again for it.
            const Stamp stamp = row.isNull(6) ? Stamp() : Stamp{row.integer(2), row.integer(3)};
            // A row that can't be unpacked gives no entry, so its file counts as changed and is
            // read again. The row stays, and chooseId finds the id there by the path.
            if (unpackDetails(row.blob(5), title))
                entries.insert(title.path, {stamp, title});
        }
        for (const auto& row : database.query("SELECT path, size, modified, reason FROM unreadable_files")) {
            // After the loop above, so that a file that was once readable keeps its title and gets
            // the stamp and refusal of its present state. Any other gets an entry without a title.
            Entry& entry = entries[m_store.located(row.text(0))];
            entry.stamp = {row.integer(1), row.integer(2)};
            entry.refusal = row.text(3);
        }
        return entries;
    });
}

void FileIndex::read(const QStringList& paths, const QHash<QString, Stamp>& present)
{
    for (const QString& path : paths) {
        // Still here from an earlier scan, with the stamp of that time. If the file has changed
        // since, the next scan finds that the stamps differ and reads it again.
        if (m_readings.contains(path))
            continue;
        const auto reading = m_readings[path] = std::make_shared<Reading>(present.value(path));
        // The task has its own share of the reading, as this call may return before it ends.
        m_readers.start([reading, path, stop = m_stop] { reading->run(path, stop); });
    }

    Readings verdicts;
    int overdue = 0;
    for (const QString& path : paths) {
        if (!m_readings[path]->waitForEnd()) {
            // An overdue reading still occupies its thread, so the pool may have one more: where
            // the ideal count is 8, the limit is 9 after the first and 10 after the second. The
            // reading stays in m_readings.
            m_readers.setMaxThreadCount(QThread::idealThreadCount() + ++overdue);
            continue;
        }
        const auto reading = m_readings.take(path);
        // The first two hindered attempts give no verdict. The entry keeps its old stamp, so the
        // next scan starts the file anew. The third failure stands, as 3 is not below
        // mostAttempts.
        if (reading->wasHindered && ++m_hindrances[path] < mostAttempts)
            continue;
        m_hindrances.remove(path);
        verdicts.insert(path, reading);
    }
    m_isComplete = verdicts.size() == paths.size();
    // Must come before anything is recorded, since a reading that was cut short says nothing about
    // its file.
    if (m_stop.stop_requested())
        throw Refusal(Refusal::Internal, tr("The publisher's service is stopping."));

    m_store.transaction([&](sqlite::Database&) {
        // Comes first, because chooseId looks up ids by path and has to find the paths as they are
        // after the moves.
        followPassedOnNames(verdicts, present);
        for (const auto& [path, reading] : verdicts.asKeyValueRange()) {
            if (reading->entry.title || reading->isFileAtFault)
                store(path, reading->entry, present);
        }
    });
    for (const auto& [path, reading] : verdicts.asKeyValueRange()) {
        // After store, which has put the id into the reading's title. If the file can't be read
        // now, the title from its last good reading stays beside the refusal.
        Entry& entry = (*m_entries)[path];
        entry.stamp = reading->entry.stamp;
        entry.refusal = reading->entry.refusal;
        if (reading->entry.title) {
            entry.title = reading->entry.title;
            entry.title->size = entry.stamp.size;
        }
    }
}

/// Files that have passed on their names keep their ids, as when "1.pdf" and "2.pdf" make room for a new
/// first one. A name that only one file had belongs to whatever takes its place.
void FileIndex::followPassedOnNames(const Readings& readings, const QHash<QString, Stamp>& present)
{
    // Whether the path still has these bytes. A file with a verdict is judged by its new checksum;
    // one without is taken as unchanged if it is present or away.
    const auto hasKept = [&](const QString& path, const QString& sha256) {
        const auto reading = readings.value(path);
        return reading ? reading->entry.title && reading->entry.title->sha256 == sha256
                       : present.contains(path) || m_folders.isAway(path);
    };
    QHash<QString, QString> arrivals;
    for (const auto& [path, reading] : readings.asKeyValueRange()) {
        const std::optional<Title>& title = reading->entry.title;
        const std::optional<Title> known = m_entries->value(path).title;
        // Only contents that are new at their path count as arrivals.
        if (title && !(known && known->sha256 == title->sha256))
            arrivals.insert(title->sha256, path);
    }
    QHash<QString, QString> moves;
    for (const auto& [path, entry] : std::as_const(*m_entries).asKeyValueRange()) {
        // The arrival is taken out, so two former copies of the same bytes can't both claim one
        // new file.
        if (entry.title && arrivals.contains(entry.title->sha256) && !hasKept(path, entry.title->sha256))
            moves.insert(path, arrivals.take(entry.title->sha256));
    }
    const QStringList goals = moves.values();
    // Only moves that link up stay. If 1.pdf became 2.pdf and 2.pdf became 3.pdf, the goal of the
    // first has itself moved, and the second starts at the goal of another. A lone move from a.pdf
    // to b.pdf is dropped and left to chooseId. The test uses a copy, as the original shrinks
    // meanwhile.
    moves.removeIf([&, known = moves](const auto& move) {
        return !known.contains(move.value()) && !goals.contains(move.key());
    });

    m_store.transaction([&](sqlite::Database& database) {
        QHash<QString, Entry> moved;
        for (const auto& [from, to] : std::as_const(moves).asKeyValueRange()) {
            moved.insert(to, m_entries->take(from));
            // All rows are first parked under their ids. If 1.pdf went straight to 2.pdf, the
            // DELETE below would also remove the row that is to become 3.pdf.
            database.execute("UPDATE files SET path = id WHERE id = ?", moved[to].title->id);
        }
        for (const auto& [path, entry] : std::as_const(moved).asKeyValueRange()) {
            database.execute("DELETE FROM files WHERE path IN (?, ?)", m_store.portable(path), path);
            database.execute("UPDATE files SET path = ? WHERE id = ?", m_store.portable(path),
                             entry.title->id);
        }
        m_entries->insert(moved);
    });
}

void FileIndex::store(const QString& path, Entry& entry, const QHash<QString, Stamp>& present)
{
    m_store.transaction([&](sqlite::Database& database) {
        auto& [stamp, title, refusal] = entry;
        const QString place = m_store.portable(path);
        database.execute("DELETE FROM unreadable_files WHERE path IN (?, ?)", place, path);
        if (!title) {
            // The row in files is left alone, so the id and the last good details outlast a time
            // when the file can't be read.
            database.execute("INSERT INTO unreadable_files VALUES (?, ?, ?, ?)", place, stamp.size,
                             stamp.modified, refusal);
            return;
        }
        title->id = chooseId(*title, present);
        // The row is written anew as a whole, so this mark has to be carried over. An id without a
        // row starts as not taken.
        const bool isTaken =
            database.value<bool>("SELECT taken FROM files WHERE id = ?", title->id).value_or(false);
        database.execute("INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?, ?, ?, ?, ?)", title->id, place,
                         stamp.size, stamp.modified, title->sha256, packDetails(*title),
                         title->metadata.identifier, isTaken);
    });
}

/// Notes hang on the id, so it stays with a file that is replaced, and follows one that is renamed.
QString FileIndex::chooseId(const Title& title, const QHash<QString, Stamp>& present)
{
    return m_store.transaction([&](sqlite::Database& database) {
        // The second is how rows from before paths were portable have it.
        if (const auto id = database.value<QString>("SELECT id FROM files WHERE path IN (?, ?)",
                                                    m_store.portable(title.path), title.path))
            return *id;
        QString id;
        QString formerPath;
        for (const auto& row : database.query("SELECT id, path FROM files WHERE sha256 = ?", title.sha256)) {
            const QString path = m_store.located(row.text(1));
            // Of several copies, the one of the same name: the whole folder may have moved.
            const bool hasSameName = QFileInfo(path).fileName() == QFileInfo(title.path).fileName();
            // A file that is present or away keeps its id, and a copy of it gets another. If
            // a.epub and b.epub with the same bytes are gone and b.epub turns up elsewhere, the id
            // of b.epub wins, whichever row comes first.
            if (!present.contains(path) && !m_folders.isAway(path) && (id.isEmpty() || hasSameName)) {
                id = row.text(0);
                formerPath = path;
            }
        }
        if (!id.isEmpty()) {
            // Otherwise the scan would list one id under two paths.
            m_entries->remove(formerPath);
            return id;
        }
        id = title.sha256.left(idLength);
        // A second file with the same bytes gets the first 16 digits and "-2", a third "-3".
        for (int copy = 2; database.value<bool>("SELECT 1 FROM files WHERE id = ?", id); ++copy)
            id = title.sha256.left(idLength) + '-' + QString::number(copy);
        return id;
    });
}

/// A file with the bytes or the publication of one that is gone takes its id, unless a student may already
/// have notes under its own. An identifier that several files share tells nothing.
void FileIndex::replaceGoneFiles(const QString& catalogue, const QHash<QString, Stamp>& present,
                                 TitleIds& titles)
{
    QHash<QString, QString> copies;
    QMultiHash<QString, QString> editions;
    QMultiHash<QString, QString> goneEditions;
    for (const auto& [path, entry] : std::as_const(*m_entries).asKeyValueRange()) {
        // The slash keeps a catalogue "/books" from taking in "/books2/a.pdf".
        if (!entry.title || !path.startsWith(catalogue + '/'))
            continue;
        if (present.contains(path)) {
            copies.insert(entry.title->sha256, path);
            editions.insert(entry.title->metadata.identifier, path);
        } else if (!m_folders.isAway(path)) {
            goneEditions.insert(entry.title->metadata.identifier, path);
        }
    }
    // The pairs were gathered beforehand because replaceFile changes m_entries, which must not
    // happen while iterating over it.
    for (const auto& [identifier, oldPath] : std::as_const(goneEditions).asKeyValueRange()) {
        QString heir = copies.value(m_entries->value(oldPath).title->sha256);
        if (heir.isEmpty() && !identifier.isEmpty() && goneEditions.count(identifier) == 1
            && editions.count(identifier) == 1)
            heir = editions.value(identifier);
        // replaceFile marks the heir as taken, so of two gone files with the same bytes only the
        // first gets it.
        if (!heir.isEmpty() && !isTaken(heir))
            replaceFile(oldPath, heir, titles);
    }
}

/// Many programs make up a new identifier at each export. So where one file has just gone and one has just
/// come, it is enough that they have the same title and authors. Two that have long been side by side may be
/// two volumes.
void FileIndex::replaceGoneExports(const QString& catalogue, const QHash<QString, Stamp>& present,
                                   TitleIds& titles)
{
    QMultiHash<QStringList, QString> exports;
    QMultiHash<QStringList, QString> goneExports;
    for (const auto& [path, entry] : std::as_const(*m_entries).asKeyValueRange()) {
        if (!entry.title || !path.startsWith(catalogue + '/'))
            continue;
        // With the format in the key, a PDF can't succeed an EPUB. The title is at index 1, where
        // the test below looks for it.
        const QStringList name =
            QStringList{entry.title->format, entry.title->metadata.title} + entry.title->metadata.authors;
        if (present.contains(path))
            exports.insert(name, path);
        else if (!m_folders.isAway(path) && !titles.isWithdrawn(entry.title->id))
            goneExports.insert(name, path);
    }
    for (const auto& [name, oldPath] : std::as_const(goneExports).asKeyValueRange()) {
        const QString newPath = exports.value(name);
        // The counts must be checked first: without an export, newPath is empty and has no title
        // to take an id from. Titles that both come from file names show only that the names are
        // alike, so they are no match.
        if (goneExports.count(name) == 1 && exports.count(name) == 1
            && titles.isNewer(m_entries->value(newPath).title->id, m_entries->value(oldPath).title->id)
            && !(isNamedAfterFile(name[1], oldPath) && isNamedAfterFile(name[1], newPath)))
            replaceFile(oldPath, newPath, titles);
    }
}

bool FileIndex::isTaken(const QString& path) const
{
    const QString id = m_entries->value(path).title->id;
    return m_store.transaction([&](sqlite::Database& database) {
        // Without a row the id counts as taken, and replaceGoneFiles leaves the file alone.
        return database.value<bool>("SELECT taken FROM files WHERE id = ?", id).value_or(true);
    });
}

void FileIndex::replaceFile(const QString& oldPath, const QString& newPath, TitleIds& titles)
{
    const QString id = m_entries->value(oldPath).title->id;
    const QString newId = m_entries->value(newPath).title->id;
    m_store.transaction([&](sqlite::Database& database) {
        // The old row goes first, to free its id for the row of the new file.
        database.execute("DELETE FROM files WHERE id = ?", id);
        database.execute("UPDATE files SET id = ?, taken = 1 WHERE id = ?", id, newId);
    });
    (*m_entries)[newPath].title->id = id;
    m_entries->remove(oldPath);
    // By now newId is in neither the table nor m_entries, which is why it was read at the start.
    titles.mergeFile(newId, id);
}

QString sha256OfFile(const QString& path, std::stop_token stop)
{
    // No digest means a read error or a stop. Throwing keeps a title without a checksum from being
    // recorded.
    if (const auto digest = Sha256::ofFile(path, std::move(stop)))
        return QString::fromLatin1(digest->toHex());
    throw std::runtime_error("The file could not be read to its end");
}

} // namespace publisher
