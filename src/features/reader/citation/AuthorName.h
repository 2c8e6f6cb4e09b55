#pragma once

#include <QList>
#include <QString>

/// An author's name in the parts that citation styles rearrange. An organisation, or a person with one
/// name, has only `family`.
struct AuthorName
{
    /// Takes "Ada Lovelace" as well as "Lovelace, Ada".
    static AuthorName parse(const QString& name);

    /// Many files name all their authors in one field: "Ada Lovelace, Bo Li and Cy Ng". `sortNames` may tell
    /// which part of a name comes first in a list.
    static QList<AuthorName> parseAll(const QString& names, const QStringList& sortNames = {});

    /// "Ada Lovelace".
    QString natural() const;

    /// "Lovelace, Ada".
    QString inverted() const;

    /// "Lovelace, A. K.", with `gap` between the initials.
    QString withInitials(const QString& gap) const;

    QString family;
    QString given = {};
    QString suffix = {};
};
