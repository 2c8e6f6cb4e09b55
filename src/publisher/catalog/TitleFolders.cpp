/*
 * Walks the catalogue folders for titles and decides which folders can't be judged at present. For
 * that it compares each with the inode remembered from earlier runs, so m_inodes stays as it was
 * until the whole walk is done. Then remember carries over what was away and stores the result if
 * it differs.
 */
#include "publisher/catalog/TitleFolders.h"

#include "publisher/Store.h"

#include <QFileInfo>

#include <filesystem>
#include <sys/stat.h>

namespace publisher {
namespace {

bool isIn(const QString& path, const QString& folder)
{
    // The slash keeps "/books2" from counting as part of "/books".
    return path == folder || path.startsWith(folder + '/');
}

bool isTitle(const QString& name)
{
    return name.endsWith(u".epub", Qt::CaseInsensitive) || name.endsWith(u".pdf", Qt::CaseInsensitive);
}

/// 0 when the folder is missing.
qint64 inodeOf(const QString& folder)
{
    struct stat status;
    return ::stat(QFile::encodeName(folder).constData(), &status) == 0 ? qint64(status.st_ino) : 0;
}

} // namespace

TitleFolders::TitleFolders(Store& store) : m_store(store)
{
    m_store.transaction([this](sqlite::Database& database) {
        for (const auto& row : database.query("SELECT path, inode FROM title_folders"))
            m_inodes.insert(m_store.located(row.text(0)), row.integer(1));
    });
}

QHash<QString, TitleFolders::Stamp> TitleFolders::findFiles(const QStringList& catalogues)
{
    m_files.clear();
    m_inodesNow.clear();
    m_away.clear();
    m_ignored.clear();
    m_misnamed.clear();
    for (const QString& catalogue : catalogues)
        look(catalogue, catalogue);
    // Needs the complete m_away, so it follows the walk.
    remember(catalogues);
    return m_files;
}

bool TitleFolders::isAway(const QString& path) const
{
    return std::any_of(m_away.keyBegin(), m_away.keyEnd(),
                       [&](const QString& folder) { return isIn(path, folder); });
}

/// Answers whether it has titles. QDirIterator won't do: it passes over what it can't read.
bool TitleFolders::look(const QString& folder, const QString& catalogue)
{
    namespace fs = std::filesystem;
    bool isEmpty = true;
    bool hasTitles = false;
    std::error_code failure;
    fs::directory_iterator entry(QFile::encodeName(folder).toStdString(), failure);
    for (; !failure && entry != fs::directory_iterator(); entry.increment(failure)) {
        // Set before hidden names are passed over: a folder that holds just those isn't empty.
        isEmpty = false;
        const QByteArray storedName(entry->path().filename().c_str());
        const QString name = QFile::decodeName(storedName);
        const QString path = folder + '/' + name;
        std::error_code unknown;
        // A link to a folder is not followed, which rules out endless loops. Errors about a single
        // entry go to `unknown`, so they don't count against the folder.
        const bool isLink = entry->is_symlink(unknown);
        const bool isFolder = !isLink && entry->is_directory(unknown);
        if (name.startsWith('.'))
            continue;
        // Bytes that aren't valid in the encoding don't survive the way to QString and back.
        if ((isFolder || isTitle(name)) && QFile::encodeName(name) != storedName) {
            m_misnamed.append(path);
        } else if (isFolder) {
            // Unlike ||, this looks into the subfolder even when a title has been found already.
            hasTitles |= look(path, catalogue);
        } else if (isTitle(name)) {
            hasTitles = true;
            // A link that leads out of the catalogue yields an empty path, which addFile passes
            // over. One that stays inside yields its target's path, so the file is entered once.
            failure = addFile(isLink ? confinedPath(path, catalogue) : path);
            // Going on would let the loop's increment overwrite the failure.
            if (failure)
                break;
        }
    }

    const qint64 inode = inodeOf(folder);
    const qint64 formerInode = m_inodes.value(folder);
    // An empty folder with another inode is probably the bare mount point of an absent disk. If
    // 812 was remembered and the folder is now empty with inode 2, it is away; if it still has
    // 812, it was really emptied and is forgotten. Unreadable folders count as away if they are
    // known or are catalogues themselves.
    if (failure)
        (formerInode != 0 || folder == catalogue ? m_away : m_ignored)
            .insert(folder, "can't be read: " + QString::fromStdString(failure.message()));
    else if (isEmpty && formerInode != 0 && formerInode != inode)
        m_away.insert(folder, "is empty, unlike before. Is its disk there?");
    else if (hasTitles || (folder == catalogue && !isEmpty))
        m_inodesNow.insert(folder, inode);
    return hasTitles;
}

/// Fails only if the file's folder is at fault.
std::error_code TitleFolders::addFile(const QString& path)
{
    // Not QFileInfo, whose times go through the local time zone and stop at milliseconds.
    struct stat status;
    // A file may vanish between the listing and this call, which is no fault of the folder.
    if (::stat(QFile::encodeName(path).constData(), &status) != 0)
        return errno == ENOENT ? std::error_code() : std::error_code(errno, std::generic_category());
    // The change time moves even when a copying tool restores the modification time. It is kept in
    // nanoseconds: 5 s and 20 ns give 5000000020.
    if (S_ISREG(status.st_mode))
        m_files.insert(path,
                       {status.st_size, status.st_ctim.tv_sec * 1'000'000'000 + status.st_ctim.tv_nsec});
    return {};
}

/// What is away stays as it was.
void TitleFolders::remember(const QStringList& catalogues)
{
    for (const auto& [folder, inode] : std::as_const(m_inodes).asKeyValueRange()) {
        // Folders outside the present catalogues are kept too, so that they are still known if
        // their catalogue returns.
        const bool wasLookedFor = std::ranges::any_of(
            catalogues, [&](const QString& catalogue) { return isIn(folder, catalogue); });
        if (!wasLookedFor || isAway(folder))
            m_inodesNow.insert(folder, inode);
    }
    if (m_inodes == m_inodesNow)
        return;
    m_store.transaction([this](sqlite::Database& database) {
        database.execute("DELETE FROM title_folders");
        for (const auto& [folder, inode] : std::as_const(m_inodesNow).asKeyValueRange())
            database.execute("INSERT INTO title_folders VALUES (?, ?)", m_store.portable(folder), inode);
    });
    m_inodes = m_inodesNow;
}

QString confinedPath(const QString& path, const QString& folder)
{
    const QFileInfo file(QDir(folder).filePath(path));
    // Resolves links and "..", so the comparison is about where the file really lies. `folder`
    // must be canonical as well, or nothing would match.
    const QString canonical = file.canonicalFilePath();
    return file.isFile() && canonical.startsWith(folder + '/') ? canonical : QString();
}

} // namespace publisher
