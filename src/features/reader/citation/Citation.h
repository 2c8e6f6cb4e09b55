#pragma once

#include <QStringList>

enum class CitationStyle { Mla, Apa, Chicago, Harvard, Abnt };

/// What is known of the book that is cited. Anything but the title may be missing.
struct CitedBook
{
    QStringList authors = {};
    QString title;
    int edition = 0;
    QString publisher = {};

    /// Any text with a year in it.
    QString date = {};
    QString page = {};

    /// The program that it was read in, for the styles that name an e-book's format.
    QString reader = {};

    /// As their file has them; `AuthorName` says what for.
    QStringList sortNames = {};
    /// Whether `authors` are its editors.
    bool isEdited = false;
};

/// An entry for a list of references, with the book's title set apart for italics.
struct Citation
{
    static Citation of(const CitedBook& book, CitationStyle style);

    QString html() const;

    QString before;
    QString title;
    QString after;
};
