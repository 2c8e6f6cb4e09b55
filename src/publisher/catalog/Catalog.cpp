/*
 * Builds the list of titles on offer from several folders and falls back on the last sound
 * catalogue of a folder that has mistakes. rescan() takes the files from the index, has
 * addFolder() merge one folder after another into a new Listing, settles the ids and publishes the
 * result. m_scanMutex admits one scan at a time and so guards the lists last reported;
 * m_latestMutex guards just the pointer to the published Listing, so that readers need not wait
 * for a scan. A published Listing is never changed, so a reader may hold on to an old one.
 */
#include "publisher/catalog/Catalog.h"

#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"
#include "publisher/Store.h"
#include "publisher/catalog/CatalogFile.h"

#include <thread>

namespace publisher {
namespace {

constexpr std::chrono::milliseconds pauseBetweenScans{200};
constexpr std::chrono::seconds patienceWithSlowFiles{10};

/// Of a missing folder too.
QString canonicalPath(const QString& folder)
{
    // The canonical path of something missing is empty, so this climbs to the nearest folder that
    // exists and appends the rest. If /srv/link leads to /data and has no folder "new",
    // /srv/link/new becomes /data/new. The test for the root ends the climb.
    const QFileInfo info(folder);
    const QString path = info.canonicalFilePath();
    return path.isEmpty() && !info.isRoot() ? canonicalPath(info.absolutePath()) + '/' + info.fileName()
                                            : path;
}

} // namespace

Catalog::Catalog(Store& store, const ServerOptions& options, std::stop_token stop)
    : m_store(store), m_folders(options.catalogFolders), m_files(store, std::move(stop)), m_titleIds(store),
      m_soundCatalogues(store)
{
    m_folders.removeAll(QString());
    for (const QString& folder : canonicalFolders()) {
        // One that had titles may be on a disk that is away.
        if (options.refusesUnknownFolders && !QFileInfo(folder).isDir()
            && m_soundCatalogues.of(folder).isNull())
            throw std::runtime_error("There is no catalogue folder " + folder.toStdString());
    }
}

std::shared_ptr<const Listing> Catalog::rescan()
{
    const std::scoped_lock scanning(m_scanMutex);
    // Resolved anew at each scan, as a link may lead elsewhere by now.
    const QStringList folders = canonicalFolders();
    const auto files = m_files.scan(folders, m_titleIds);

    auto listing = std::make_shared<Listing>();
    // Both start out the same, but addFolder() clears isComplete when it has to fall back on an
    // earlier catalogue.
    listing->hasReadAllFiles = listing->isComplete = m_files.isComplete();
    QStringList mistakes;
    QStringList remarks;
    for (const auto& [folder, reason] : m_files.folders().ignored().asKeyValueRange())
        remarks.append(folder + ": this folder " + reason);
    for (const QString& path : m_files.folders().misnamed())
        remarks.append(path + ": " + m_files.refusals()[path]);
    // The order counts: a code is checked against the titles added so far, so one in the second
    // folder may name a title of the first, but not the other way round.
    for (const QString& folder : folders) {
        mistakes += addFolder(folder, files, *listing, remarks);
        for (const auto& [path, reason] : m_files.refusals().asKeyValueRange()) {
            // The slash keeps /books from claiming what lies in /books2. What is stored is
            // relative: /books/a/b.pdf becomes a/b.pdf.
            if (path.startsWith(folder + '/'))
                listing->refusedFiles.insert(path.mid(folder.size() + 1), reason);
        }
    }
    m_titleIds.settle(*listing, folders);
    // An entry may only seem wrong because its file has not been read yet.
    if (listing->hasReadAllFiles)
        report(mistakes, remarks);

    // Taken only for the exchange of the pointer, after the slow work is done.
    const std::scoped_lock lock(m_latestMutex);
    return m_latest = std::move(listing);
}

/// Only what has changed since the last time.
void Catalog::report(const QStringList& mistakes, const QStringList& remarks)
{
    // Stores the new list and compares the old one in one step. If anything differs, the whole
    // list is logged again; two empty lists are equal, so a first scan without remarks logs
    // nothing.
    if (remarks != std::exchange(m_reportedRemarks, remarks)) {
        for (const QString& remark : remarks)
            qCWarning(serviceLog).noquote() << remark;
    }
    if (mistakes != std::exchange(m_reportedMistakes, mistakes)) {
        for (const QString& mistake : mistakes)
            qCWarning(serviceLog).noquote() << mistake;
        qCWarning(serviceLog) << (mistakes.isEmpty() ? "The catalogue is in order again"
                                                     : "Until this is mended, the rest stays as it last was");
    }
}

std::shared_ptr<const Listing> Catalog::latest()
{
    // The lock ends with this statement. rescan() takes the same mutex, which must not be locked
    // twice by one thread.
    if (const std::scoped_lock lock(m_latestMutex); m_latest)
        return m_latest;
    return rescan();
}

void Catalog::readAllFiles()
{
    // The time is looked at after a scan, so at least one takes place, and the last may run past
    // the end.
    const auto end = std::chrono::steady_clock::now() + patienceWithSlowFiles;
    while (!rescan()->hasReadAllFiles && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(pauseBetweenScans);
}

CatalogSettings Catalog::settings()
{
    QStringList mistakes;
    CatalogSettings settings;
    for (const QString& folder : canonicalFolders()) {
        CatalogFile file(folder);
        file.addSettings(settings);
        mistakes += file.mistakes();
    }
    const std::scoped_lock lock(m_latestMutex);
    // After an incomplete scan, or if a file has a mistake just now, the settings of the last
    // listing hold. Before the first scan there are none, so what could be read has to do.
    return m_latest && (!m_latest->isComplete || !mistakes.isEmpty()) ? m_latest->settings : settings;
}

void Catalog::noteDownload(const Title& title)
{
    try {
        m_store.transaction([&](sqlite::Database& database) {
            // Once the file is marked, the condition matches no row, and further downloads change
            // nothing.
            database.execute("UPDATE files SET taken = 1 WHERE path = ? AND NOT taken",
                             m_store.portable(title.path));
        });
    } catch (const sqlite::Error& error) { // no reason to refuse the title
        qCWarning(serviceLog) << "Could not note a download:" << error.what();
    }
}

/// Answers the mistakes. While there are any, the last catalogue without one shows through.
QStringList Catalog::addFolder(const QString& folder, const QMap<QString, Title>& files, Listing& listing,
                               QStringList& remarks)
{
    QStringList mistakes;
    for (const auto& [away, reason] : m_files.folders().away().asKeyValueRange()) {
        if (away == folder || away.startsWith(folder + '/'))
            mistakes.append(away + ": this folder " + reason);
    }
    const bool isAway = m_files.folders().isAway(folder);
    const QByteArray last = m_soundCatalogues.of(folder);
    // The attempt works on a copy, so that a catalogue with mistakes leaves no half of itself in
    // the listing.
    Listing extended = listing;
    CatalogFile file(folder);
    file.addTo(extended, files, m_titleIds);
    remarks += file.remarks();
    // Without its catalog.json a folder would offer its files unrestricted. If the last sound one
    // had restrictions, its absence therefore counts as a mistake.
    const bool freesTitles = file.isMissing() && CatalogFile::isRestrictive(last);
    if (mistakes.isEmpty() && !freesTitles && file.mistakes().isEmpty()) {
        m_soundCatalogues.keep(folder, file.resolved());
        listing = extended;
        return {};
    }

    listing.isComplete = false;
    // The last sound catalogue goes in first, so that its titles are there for whatever the
    // current one gets wrong.
    CatalogFile(folder, last).addTo(listing, files, m_titleIds);
    if (isAway)
        return mistakes;
    if (freesTitles)
        return {folder
                + ": catalog.json is gone. If it is to restrict no title any more, write {} into a new one"};
    // The current file goes on top, so that its sound entries count at once. If the entry for a
    // title is faulty, a code for that title now finds the earlier one, and only the entry is
    // reported. If nothing fails this way, as when a code names a title that was taken out, the
    // mistakes of the first reading are answered.
    CatalogFile overLast(folder);
    overLast.addTo(listing, files, m_titleIds);
    // A code for a title with a mistake is no mistake of its own.
    return mistakes + (overLast.mistakes().isEmpty() ? file.mistakes() : overLast.mistakes());
}

QStringList Catalog::canonicalFolders() const
{
    QStringList folders;
    for (const QString& folder : m_folders)
        folders.append(canonicalPath(folder));
    return folders;
}

} // namespace publisher
