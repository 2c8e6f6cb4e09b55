#pragma once

#include "publisher/catalog/JsonFile.h"
#include "publisher/catalog/Listing.h"

namespace publisher {

class TitleIds;

/// The optional catalog.json of one folder, as docs/publisher.md describes it. Lives for one scan.
class CatalogFile
{
public:
    /// Reads the one in the folder, whose path is canonical.
    explicit CatalogFile(QString folder);
    /// Takes one that `resolved` made earlier. Its titles stay, even if their files are away.
    CatalogFile(QString folder, const QByteArray& resolved);

    bool isMissing() const { return m_file.isMissing(); }

    /// Adds the folder's titles, codes and settings, in place of those of the same name. `files` are those of
    /// all folders, by path.
    void addTo(Listing& listing, const QMap<QString, Title>& files, TitleIds& ids);
    void addSettings(CatalogSettings& settings);

    /// A line for each mistake, made by the calls so far.
    const QStringList& mistakes() const { return m_file.mistakes(); }
    /// Likewise for what was ignored, which leaves the catalogue in order.
    const QStringList& remarks() const { return m_file.remarks(); }

    /// The same catalogue with an entry for each title that was added, under the id that it has.
    QByteArray resolved() const;
    /// Whether one that `resolved` made keeps a title from anybody.
    static bool isRestrictive(const QByteArray& resolved) { return resolved.contains("\"access\":"); }

private:
    struct Scan
    {
        Listing& listing;
        const QMap<QString, Title>& files;
        TitleIds& ids;
        QSet<QString> reservedIds = {}; ///< of titles that have an entry or have been added
        QSet<QString> addedIds = {};
        QSet<QString> addedContents = {}; ///< checksums
    };

    QJsonObject settingsOf(const QJsonValue& value, const QString& place, const QStringList& keys);
    void ignoreKey(const QString& key, const QString& place);
    QString pathOf(const QJsonValue& name) const;
    void addTitles(Scan& scan);
    void addTitle(Title title, QJsonObject entry, Scan& scan);
    QString fileIdOf(const Title& title, const Scan& scan) const;
    bool isTitleListInDoubt();
    QJsonObject followFile(QJsonObject entry, const Scan& scan) const;
    Title readTitle(const QJsonObject& entry, const QString& place, const QMap<QString, Title>& files);
    Instructor readInstructor(const QJsonValue& value);

    QString m_folder;
    bool m_isResolved = false;
    JsonFile m_file;
    QJsonArray m_addedEntries;
};

} // namespace publisher
