#pragma once

#include <QHash>
#include <QSet>

#include <optional>

namespace publisher {

class Store;
struct Listing;

/// Remembers every title that was ever offered. Its id never changes, for the students' notes hang on it: not
/// when its file does (see FileIndex), nor when the catalogue gives it another id, or none. Owned by the
/// Catalog, which uses it from one thread at a time.
class TitleIds
{
public:
    explicit TitleIds(Store& store);

    /// The id of the title that goes by `name`, its id or its alias. Empty when there is none.
    QString find(const QString& name) const { return m_ids.value(name); }
    QString findByFile(const QString& fileId) const { return m_idsOfFiles.value(fileId); }
    QString aliasOf(const QString& id) const { return m_titles.value(id).alias; }

    /// Whether the file's title is new, and came after the other's. A file without a title has only just
    /// come.
    bool isNewer(const QString& fileId, const QString& otherFileId) const;
    /// Whether the file's title is gone for good, and not only while it is being replaced.
    bool isWithdrawn(const QString& fileId) const;
    /// The file has taken the place and the id of another one. It may have had a title of its own until now.
    void mergeFile(const QString& fileId, const QString& replacedFileId);

    /// The id of the title that the catalogue in `folder` calls `name`, or else had this file; a new one if
    /// need be. Either may be empty. `reserved` are the ids of the titles that the catalogue names anywhere.
    QString identify(const QString& name, const QString& fileId, const QSet<QString>& reserved,
                     const QString& folder);

    /// Stores what is new, and notes in the listing which titles have been withdrawn from these folders, are
    /// awaited back, or are offered under another id now.
    void settle(Listing& listing, const QStringList& folders);

private:
    struct Entry
    {
        QString alias;
        QString folder;
        std::optional<qint64> missingSince;
        QString successor;              ///< the title that its file became
        std::optional<qint64> newSince; ///< when it came, for as long as it is new

        bool operator==(const Entry&) const = default;
    };

    void adoptFormerFiles(const Listing& listing);
    QString unusedId(const QString& wanted) const;
    QString newIdFor(const QString& fileId) const;
    void assignFile(const QString& fileId, const QString& id);
    void setSuccessor(const QString& formerId, const QString& id);

    Store& m_store;
    QHash<QString, Entry> m_titles;
    QHash<QString, QString> m_ids; ///< by id and by alias
    QHash<QString, QString> m_idsOfFiles;
    QHash<QString, QString> m_folders;     ///< by id, as of the last scan
    QHash<QString, QString> m_formerFiles; ///< paths by id, as they were before titles were remembered
    QHash<QString, Entry> m_storedTitles;
    QHash<QString, QString> m_storedFiles;
};

} // namespace publisher
