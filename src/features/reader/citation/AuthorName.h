#pragma once

#include <QString>

/// An author's name in the parts that citation styles rearrange. An organisation, or a person with one
/// name, has only `family`.
struct AuthorName
{
    /// Takes "Ada Lovelace" as well as "Lovelace, Ada".
    static AuthorName parse(const QString& name);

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
