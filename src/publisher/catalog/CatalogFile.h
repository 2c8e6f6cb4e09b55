#pragma once

#include "publisher/catalog/Listing.h"

namespace publisher {

/// The optional catalog.json of one folder, as docs/publisher.md describes it. Lives for one scan.
class CatalogFile
{
public:
    /// `folder` is canonical.
    explicit CatalogFile(QString folder);

    /// Adds the folder's titles, codes and settings. `files` are those of all folders, by path.
    void addTo(Listing& listing, const QMap<QString, Title>& files);
    void addSettings(CatalogSettings& settings);

    /// A line for each entry that was skipped.
    const QStringList& problems() const { return m_problems; }

private:
    void attempt(const QString& what, const std::function<void()>& read);
    QJsonObject readContents() const;
    QString pathOf(const QJsonValue& name) const;
    Title readTitle(const QJsonObject& entry, const QMap<QString, Title>& files) const;
    void attachQuestions(const QJsonValue& questions, Title& title);
    void addTitles(Listing& listing, const QMap<QString, Title>& files);

    QString m_folder;
    std::optional<QJsonObject> m_contents; ///< none when the file is there but unreadable
    QStringList m_problems;
};

} // namespace publisher
