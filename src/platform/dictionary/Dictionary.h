#pragma once

#include <QStringList>

/// The meanings of English words, from WordNet's files. It holds nothing but their folder, and reads only the
/// lines that a word needs; that still touches the disk, so ask it off the main thread.
class Dictionary
{
public:
    enum class PartOfSpeech { Noun, Verb, Adjective, Adverb };

    struct Meaning
    {
        QString definition;
        QStringList examples;
        QStringList synonyms;
    };

    struct Entry
    {
        QString word; ///< In its base form: "mouse" for "mice".
        PartOfSpeech partOfSpeech;
        QList<Meaning> meanings; ///< The commonest first.
    };

    /// The one that the system's package installs.
    Dictionary();
    explicit Dictionary(QString folder) : m_folder(std::move(folder)) {}

    bool isInstalled() const;

    /// Takes a word as it stands in running text: inflected, capitalised or with punctuation around it.
    /// Nouns come first and rare entries last, and there is none for a word that is not known.
    QList<Entry> lookUp(const QString& word) const;
    /// Whether `lookUp` finds anything; quicker.
    bool knows(const QString& word) const;

private:
    QString m_folder;
};
