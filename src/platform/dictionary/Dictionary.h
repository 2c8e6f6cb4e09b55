#pragma once

#include <QStringList>

#include <deque>
#include <memory>

/// The meanings of English words, from WordNet's files. It keeps them open, and reads only the lines that a
/// word needs; that still touches the disk, so ask it off the main thread. Several threads may ask the same.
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
    explicit Dictionary(const QString& folder);

    bool isInstalled() const;

    /// Takes a word as it stands in running text: inflected, capitalised or with punctuation around it.
    /// Nouns come first and rare entries last, and there is none for a word that is not known.
    QList<Entry> lookUp(const QString& word) const;
    /// Whether `lookUp` finds anything; quicker.
    bool knows(const QString& word) const;

private:
    class WordFiles;

    QString m_folder;
    std::shared_ptr<const std::deque<WordFiles>> m_classes;
};
