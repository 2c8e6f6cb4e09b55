#pragma once

#include <QHash>
#include <QMap>
#include <QString>

#include <system_error>

namespace publisher {

class Store;

/// Finds the files of the titles. It remembers which folders held some, to tell one whose disk is away from
/// one that was emptied. Owned by the FileIndex.
class TitleFolders
{
public:
    /// Changes with the file.
    struct Stamp
    {
        qint64 size = 0;
        qint64 modified = 0;

        bool operator==(const Stamp&) const = default;
    };

    explicit TitleFolders(Store& store);

    /// Every EPUB and PDF in the catalogues and their subfolders. All paths are canonical.
    QHash<QString, Stamp> findFiles(const QStringList& catalogues);

    /// The folders that could not be looked into the last time, with the reasons. What they held is not gone.
    const QMap<QString, QString>& away() const { return m_away; }
    bool isAway(const QString& path) const;
    /// Likewise those that never held a title.
    const QMap<QString, QString>& ignored() const { return m_ignored; }
    /// Titles and folders with names that aren't in UTF-8, as those from an old archive. Qt can't open them.
    const QStringList& misnamed() const { return m_misnamed; }

private:
    bool look(const QString& folder, const QString& catalogue);
    std::error_code addFile(const QString& path);
    void remember(const QStringList& catalogues);

    Store& m_store;
    QHash<QString, qint64> m_inodes; ///< of the folders that held titles
    QHash<QString, qint64> m_inodesNow;
    QHash<QString, Stamp> m_files;
    QMap<QString, QString> m_away;
    QMap<QString, QString> m_ignored;
    QStringList m_misnamed;
};

/// The canonical form of `path` when it is a file inside the canonical `folder`, and empty otherwise.
QString confinedPath(const QString& path, const QString& folder);

} // namespace publisher
