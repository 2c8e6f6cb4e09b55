#include "publisher/catalog/FileIndex.h"

#include "formats/Decoder.h"
#include "formats/Publication.h"
#include "platform/digest/Sha256.h"
#include "publisher/Refusal.h"
#include "publisher/Store.h"

#include <QDataStream>
#include <QDirIterator>
#include <QSemaphore>

#include <sys/stat.h>

namespace publisher {
namespace {

constexpr int idLength = 16;

/// Of a file that each time found no decoder or no time, as happens on a busy computer.
constexpr int mostAttempts = 3;

/// What is kept of a file beside its own columns. A change here needs a migration that empties `details`.
auto storedDetails(auto& title)
{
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
    return stream.status() == QDataStream::Ok;
}

Title titleOf(const formats::Publication& publication, const QString& path, std::stop_token stop)
{
    const bool isPdf = publication.format() == formats::Publication::Format::Pdf;
    Title title{.metadata = publication.metadata(),
                .path = path,
                .format = isPdf ? "pdf" : "epub",
                .sha256 = sha256OfFile(path, stop),
                .hasPageLabels = isPdf || publication.readNavigation().hasOwnPageLabels};
    if (title.metadata.title.isEmpty())
        title.metadata.title = QFileInfo(path).completeBaseName();
    return title;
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
        m_overdueAt = start + patience;
        try {
            if (!stop.stop_requested()) {
                entry.title = titleOf(*formats::Publication::open(path), path, stop);
            }
        } catch (const std::exception& error) {
            qCWarning(serviceLog) << "Skipped" << path << "-" << error.what();
            const bool hadNoDecoder = dynamic_cast<const formats::DecoderUnavailable*>(&error);
            isFileAtFault = dynamic_cast<const formats::FormatError*>(&error) && !hadNoDecoder;
            wasHindered = hadNoDecoder || Clock::now() - start >= formats::Decoder::timeLimit.load();
        }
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

    std::atomic<Clock::time_point> m_overdueAt = Clock::time_point::max();
    QSemaphore m_end;
};

FileIndex::FileIndex(Store& store, std::stop_token stop) : m_store(store), m_stop(std::move(stop)) {}

QMap<QString, Title> FileIndex::scan(const QStringList& folders)
{
    if (!m_entries)
        load();

    const auto present = findFiles(folders);
    QStringList changed;
    for (const auto& [path, stamp] : present.asKeyValueRange()) {
        if (const auto known = m_entries->constFind(path);
            known == m_entries->cend() || known->stamp != stamp)
            changed.append(path);
    }
    m_isComplete = changed.isEmpty();
    if (!changed.isEmpty())
        read(changed, present);

    QMap<QString, Title> titles;
    for (const auto& [path, entry] : std::as_const(*m_entries).asKeyValueRange()) {
        if (!entry.title || !present.contains(path))
            continue;
        Title& title = *titles.insert(path, *entry.title);
        title.size = entry.stamp.size;
        title.coverStamp = title.sha256.left(8);
    }
    return titles;
}

QHash<QString, FileIndex::Stamp> FileIndex::findFiles(const QStringList& folders)
{
    QHash<QString, Stamp> files;
    for (const QString& folder : folders) {
        for (QDirIterator entry(folder, QDir::Files, QDirIterator::Subdirectories); entry.hasNext();) {
            QString path = entry.next();
            if (!path.endsWith(u".epub", Qt::CaseInsensitive) && !path.endsWith(u".pdf", Qt::CaseInsensitive))
                continue;
            if (entry.fileInfo().isSymLink())
                path = confinedPath(path, folder);
            // Not QFileInfo, whose times go through the local time zone and stop at milliseconds.
            if (struct stat status; ::stat(QFile::encodeName(path).constData(), &status) == 0)
                files.insert(
                    path, {status.st_size, status.st_ctim.tv_sec * 1'000'000'000 + status.st_ctim.tv_nsec});
        }
    }
    return files;
}

void FileIndex::load()
{
    m_entries = m_store.transaction([](sqlite::Database& database) {
        QHash<QString, Entry> entries;
        for (const auto& row :
             database.query("SELECT id, path, size, modified, sha256, details FROM files")) {
            Title title{.id = row.text(0), .path = row.text(1), .sha256 = row.text(4)};
            if (unpackDetails(row.blob(5), title))
                entries.insert(title.path, {{row.integer(2), row.integer(3)}, title});
        }
        for (const auto& row : database.query("SELECT path, size, modified FROM unreadable_files"))
            entries.insert(row.text(0), {{row.integer(1), row.integer(2)}, std::nullopt});
        return entries;
    });
}

void FileIndex::read(const QStringList& paths, const QHash<QString, Stamp>& present)
{
    for (const QString& path : paths) {
        if (m_readings.contains(path))
            continue;
        const auto reading = m_readings[path] = std::make_shared<Reading>(present.value(path));
        m_readers.start([reading, path, stop = m_stop] { reading->run(path, stop); });
    }

    QHash<QString, std::shared_ptr<Reading>> verdicts;
    int overdue = 0;
    for (const QString& path : paths) {
        if (!m_readings[path]->waitForEnd()) {
            m_readers.setMaxThreadCount(QThread::idealThreadCount() + ++overdue);
            continue;
        }
        const auto reading = m_readings.take(path);
        if (reading->wasHindered && ++m_hindrances[path] < mostAttempts)
            continue;
        m_hindrances.remove(path);
        verdicts.insert(path, reading);
    }
    m_isComplete = verdicts.size() == paths.size();
    if (m_stop.stop_requested())
        throw Refusal(Refusal::Internal, tr("The publisher's service is stopping."));

    m_store.transaction([&](sqlite::Database&) {
        for (const auto& [path, reading] : verdicts.asKeyValueRange()) {
            if (reading->entry.title || reading->isFileAtFault)
                store(path, reading->entry, present);
        }
    });
    for (const auto& [path, reading] : verdicts.asKeyValueRange())
        m_entries->insert(path, reading->entry);
}

void FileIndex::store(const QString& path, Entry& entry, const QHash<QString, Stamp>& present)
{
    m_store.transaction([&](sqlite::Database& database) {
        auto& [stamp, title] = entry;
        database.execute("DELETE FROM unreadable_files WHERE path = ?", path);
        if (!title) {
            database.execute("INSERT INTO unreadable_files VALUES (?, ?, ?)", path, stamp.size,
                             stamp.modified);
            return;
        }
        title->id = chooseId(*title, present);
        database.execute("INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?, ?, ?)", title->id, path,
                         stamp.size, stamp.modified, title->sha256, packDetails(*title));
    });
}

/// Notes hang on the id, so it stays with a file that is replaced, and follows one that is renamed.
QString FileIndex::chooseId(const Title& title, const QHash<QString, Stamp>& present)
{
    return m_store.transaction([&](sqlite::Database& database) {
        if (const auto id = database.value<QString>("SELECT id FROM files WHERE path = ?", title.path))
            return *id;
        for (const auto& row : database.query("SELECT id, path FROM files WHERE sha256 = ?", title.sha256)) {
            if (!present.contains(row.text(1)))
                return row.text(0);
        }
        QString id = title.sha256.left(idLength);
        for (int copy = 2; database.value<bool>("SELECT 1 FROM files WHERE id = ?", id); ++copy)
            id = title.sha256.left(idLength) + '-' + QString::number(copy);
        return id;
    });
}

QString confinedPath(const QString& path, const QString& folder)
{
    const QFileInfo file(QDir(folder).filePath(path));
    const QString canonical = file.canonicalFilePath();
    return file.isFile() && canonical.startsWith(folder + '/') ? canonical : QString();
}

QString sha256OfFile(const QString& path, std::stop_token stop)
{
    if (const auto digest = Sha256::ofFile(path, std::move(stop)))
        return QString::fromLatin1(digest->toHex());
    throw std::runtime_error("The file could not be read to its end");
}

} // namespace publisher
