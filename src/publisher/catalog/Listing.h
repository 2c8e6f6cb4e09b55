#pragma once

#include "publisher/catalog/Title.h"
#include "publisher/sharing/SharedHighlighter.h"

#include <QMap>
#include <QSet>

namespace publisher {

struct AccessCode
{
    QStringList titles;
    int accounts = 1;

    /// Without what a reader may type differently: case, blanks and hyphens.
    static QString normalized(QString code);
};

struct Release
{
    QString version;
    QString notes;
    QString path;
};

struct CatalogSettings
{
    int borrowLimit = noLimit;
    std::optional<Release> release;
    std::optional<Instructor> instructor;
    QString supportEmail;
    bool practiceQuestions = true;
};

/// The whole catalogue at one moment. Shared, and never changed once the Catalog has made it.
struct Listing
{
    QMap<QString, Title> titles;
    /// Titles whose file is offered under another id now. They are for those who have them, with their notes.
    QMap<QString, Title> formerTitles;
    QHash<QString, QString> aliases; ///< the ids by them
    QMap<QString, AccessCode> codes; ///< by normalised code
    CatalogSettings settings;
    bool hasReadAllFiles = true;         ///< false if some were left for a later scan
    bool isComplete = true;              ///< false also if a folder is away or its catalogue has a mistake
    QSet<QString> withdrawn;             ///< ids
    QStringList awaited;                 ///< ids of titles that are gone, but may come back
    QMap<QString, QString> refusedFiles; ///< the reasons, by the path in the catalogue

    void add(const Title& title);
    void addFormer(const QString& id, const Title& successor);
    /// By id or alias. Null when there is none.
    const Title* find(const QString& name) const;
    /// Throws a Refusal when there is none.
    const Title& title(const QString& name) const;
    /// The titles in Explore that match the query, by name.
    QList<const Title*> explore(const QString& query = {}) const;
};

} // namespace publisher
