/*
 * Gives titles ids that outlast changes of file and name, and notes when titles came and went. For
 * each scan, identify is called for the entries and files first and collects their folders; settle
 * then compares the finished listing with the known titles, sorts the absent ones into awaited and
 * withdrawn, and stores what changed. A title that gave way to another points to it as its
 * successor, so that notes made under the old id still find a file.
 */
#include "publisher/catalog/TitleIds.h"

#include "publisher/Store.h"
#include "publisher/catalog/Listing.h"

namespace publisher {
namespace {

/// A title that is gone for less was not withdrawn: its file is being replaced, perhaps by one that came
/// beside it.
constexpr qint64 secondsToReplace = 10 * 60;

} // namespace

TitleIds::TitleIds(Store& store) : m_store(store)
{
    m_store.transaction([this](sqlite::Database& database) {
        for (const auto& row :
             database.query("SELECT id, alias, folder, missing_since, successor, new_since FROM titles")) {
            const auto time = [&](int column) {
                return row.isNull(column) ? std::nullopt : std::optional(row.integer(column));
            };
            m_titles.insert(row.text(0),
                            {row.text(1), m_store.located(row.text(2)), time(3), row.text(4), time(5)});
            for (const int name : {1, 0})
                m_ids.insert(row.text(name), row.text(0));
        }
        for (const auto& row : database.query("SELECT file, title FROM titles_of_files"))
            m_idsOfFiles.insert(row.text(0), row.text(1));
        for (const auto& row : database.query("SELECT id, path FROM files WHERE identifier IS NULL"))
            m_formerFiles.insert(row.text(0), m_store.located(row.text(1)));
    });
    // The empty name stands for an entry without a name, so it must not lead to a title.
    m_ids.remove(QString());
    // settle compares with these copies to write just the rows that differ.
    m_storedTitles = m_titles;
    m_storedFiles = m_idsOfFiles;
}

bool TitleIds::isNewer(const QString& fileId, const QString& otherFileId) const
{
    const auto title = m_titles.constFind(findByFile(fileId));
    // A title not yet known counts as newer. Otherwise the optionals decide, where none is less
    // than any time: new since 500 is newer than a settled title, but not than one new since 700.
    return title == m_titles.cend() || title->newSince > m_titles.value(findByFile(otherFileId)).newSince;
}

bool TitleIds::isWithdrawn(const QString& fileId) const
{
    // A file without a recorded title is looked up under its own id.
    const auto missingSince = m_titles.value(m_idsOfFiles.value(fileId, fileId)).missingSince;
    return missingSince && m_store.now() - *missingSince >= secondsToReplace;
}

void TitleIds::mergeFile(const QString& fileId, const QString& replacedFileId)
{
    // The replaced file's title lives on, and the other one's id becomes a former id of it.
    setSuccessor(findByFile(fileId), findByFile(replacedFileId));
}

QString TitleIds::identify(const QString& name, const QString& fileId, const QSet<QString>& reserved,
                           const QString& folder)
{
    // A known name decides at once. Otherwise the file keeps the id it has, and the name becomes
    // its alias: if file "f1" has the id "f1" and an entry now calls it "algebra", the id stays
    // "f1". If the file has no id, or a reserved one, the name itself becomes the id, or a new one
    // is made from the file's.
    QString id = find(name);
    if (id.isEmpty()) {
        id = m_idsOfFiles.value(fileId);
        if (id.isEmpty() || reserved.contains(id)) {
            id = name;
            if (name.isEmpty())
                id = m_idsOfFiles[fileId] = newIdFor(fileId);
        } else if (!name.isEmpty()) {
            // The former alias stops leading to this title once the catalogue gives it another.
            m_ids.remove(std::exchange(m_titles[id].alias, name));
            m_ids.insert(name, id);
        }
        m_ids.insert(id, id);
    }
    // Searched for, not created: settle recognises a new title by its absence from m_titles.
    if (const auto title = m_titles.find(id); title != m_titles.end())
        title->successor.clear();
    m_folders.insert(id, folder);
    // A file whose present id is reserved stays with it.
    if (!fileId.isEmpty() && !reserved.contains(m_idsOfFiles.value(fileId)))
        assignFile(fileId, id);
    return id;
}

void TitleIds::settle(Listing& listing, const QStringList& folders)
{
    const qint64 now = m_store.now();
    for (const QString& id : listing.titles.keys()) {
        if (!m_titles.contains(id))
            m_titles[id].newSince = now;
        Entry& title = m_titles[id];
        title.folder = m_folders.value(id);
        title.missingSince.reset();
        if (title.newSince && now - *title.newSince >= secondsToReplace)
            title.newSince.reset();
    }
    // Stands between the two loops: it copies folders that the first has set, and the second dates
    // the titles it adds. It uses up its list, so it waits for a complete scan.
    if (listing.isComplete)
        adoptFormerFiles(listing);
    for (const auto& [id, title] : m_titles.asKeyValueRange()) {
        if (listing.titles.contains(id))
            continue;
        // A folder that is no longer looked into says nothing about its titles.
        const bool isMissing = listing.isComplete && folders.contains(title.folder);
        if (isMissing && !title.missingSince)
            title.missingSince = now;
        // A title missed since 1000 is still awaited at 1599 and withdrawn at 1600.
        if (isMissing && now - *title.missingSince >= secondsToReplace)
            listing.withdrawn.insert(id);
        else
            listing.awaited.append(id);
    }
    // Such a title may be among the withdrawn too, but Listing::title looks for former titles
    // first and so still finds it.
    for (const auto& [id, title] : std::as_const(m_titles).asKeyValueRange()) {
        if (listing.titles.contains(title.successor) && !listing.titles.contains(id))
            listing.addFormer(id, listing.titles[title.successor]);
    }
    if (m_titles == m_storedTitles && m_idsOfFiles == m_storedFiles)
        return;

    m_store.transaction([this](sqlite::Database& database) {
        // Rows are added or replaced but not deleted, so the id of a title that is gone stays
        // taken.
        for (const auto& [id, title] : std::as_const(m_titles).asKeyValueRange()) {
            if (const auto stored = m_storedTitles.constFind(id);
                stored == m_storedTitles.cend() || *stored != title)
                database.execute(
                    "INSERT OR REPLACE INTO titles VALUES (?, nullif(?, ''), ?, ?, nullif(?, ''), ?)", id,
                    title.alias, m_store.portable(title.folder), title.missingSince, title.successor,
                    title.newSince);
        }
        for (const auto& [file, id] : std::as_const(m_idsOfFiles).asKeyValueRange()) {
            if (m_storedFiles.value(file) != id)
                database.execute("INSERT OR REPLACE INTO titles_of_files VALUES (?, ?)", file, id);
        }
    });
    // Not before the transaction is through: if it throws, the differences remain to be written
    // the next time.
    m_storedTitles = m_titles;
    m_storedFiles = m_idsOfFiles;
}

/// One that is gone was a title too, unless all others are gone from its folder, which may lack its disk.
void TitleIds::adoptFormerFiles(const Listing& listing)
{
    const auto formerFiles = std::exchange(m_formerFiles, {});
    for (const auto& [id, path] : formerFiles.asKeyValueRange()) {
        const QString folder = QFileInfo(path).path();
        // Another listed title in the same folder shows that the folder's disk is there.
        const auto other = std::ranges::find_if(
            listing.titles, [&](const Title& title) { return QFileInfo(title.path).path() == folder; });
        if (other != listing.titles.cend() && !m_idsOfFiles.contains(id) && !m_ids.contains(id))
            m_titles[id].folder = m_titles[other->id].folder;
    }
}

/// The one that the file had until an entry took it, if any.
QString TitleIds::newIdFor(const QString& fileId) const
{
    // If an entry took file "f1" from title "f1", that title has a successor. When the file needs
    // an id of its own again it gets "f1" back, not "f1-2", and identify then clears the
    // successor.
    return m_titles.value(fileId).successor.isEmpty() ? unusedId(fileId) : fileId;
}

void TitleIds::assignFile(const QString& fileId, const QString& id)
{
    setSuccessor(std::exchange(m_idsOfFiles[fileId], id), id);
}

/// Students may have notes under the id that the file had until now.
void TitleIds::setSuccessor(const QString& formerId, const QString& id)
{
    if (formerId == id || !m_titles.contains(formerId))
        return;
    m_titles[formerId].successor = id;
    // Keeps every path one step long, as settle follows no more: if A points to B and B now gives
    // way to C, A must point to C as well.
    for (Entry& title : m_titles) {
        if (title.successor == formerId)
            title.successor = id;
    }
}

QString TitleIds::unusedId(const QString& wanted) const
{
    QString id = wanted;
    // Aliases are in m_ids too, so they are avoided like ids: "x" is followed by "x-2", then
    // "x-3".
    for (int copy = 2; m_ids.contains(id); ++copy)
        id = wanted + '-' + QString::number(copy);
    return id;
}

} // namespace publisher
