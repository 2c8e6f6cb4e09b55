#pragma once

#include <QStringList>

namespace formats {

/// What a publisher claims about a title's accessibility, in schema.org's vocabulary.
struct Accessibility
{
    QStringList modes;
    QStringList sufficientModes;
    QStringList features;
    QStringList hazards;
    QStringList conformsTo;
    QString summary;
    QString certifiedBy;
};

/// What a file says about itself. All of it is plain, untrusted text, and any of it may be empty.
struct Metadata
{
    QString identifier;
    QString isbn; ///< without hyphens
    QString title;
    QString subtitle;
    QStringList authors;
    /// The names by which the title is to be sorted, such as "García Márquez, Gabriel" and "World Bank". One
    /// may hold several authors.
    QStringList sortNames;
    /// Whether `authors` are those who put others' work together.
    bool isEdited = false;
    QString publisher;
    QString language;
    QString date;
    QString description;
    Accessibility accessibility;
};

/// Whether a program put it in where nobody had told it the title or who wrote it.
bool isStandIn(const QString& text);

} // namespace formats
