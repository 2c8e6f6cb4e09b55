#pragma once

#include "publisher/catalog/Title.h"
#include "publisher/sharing/SharedHighlighter.h"

#include <QMap>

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
    QMap<QString, AccessCode> codes; ///< by normalised code
    CatalogSettings settings;
    bool isComplete = true; ///< false if files were left for a later scan

    /// Throws a Refusal when there is none.
    const Title& title(const QString& id) const;
    /// The titles in Explore that match the query, by name.
    QList<const Title*> explore(const QString& query = {}) const;
};

} // namespace publisher
