#pragma once

#include "formats/SectionText.h"
#include "praxion/LXSpeechVoice.h"

/// What a voice says in one go: a sentence, or a part of a very long one. It has at least one word.
struct Utterance
{
    struct Word
    {
        formats::TextExtent spoken;
        /// In the section's text. Empty for a word that we have put in, such as a cell's column heading.
        formats::TextExtent source;
    };

    /// What follows it, and so how long the pause is.
    enum class Ending {
        Clause,
        Sentence,
        Page, ///< of a block that goes on overleaf in the same sentence
        Block
    };

    QString text;
    QString language; ///< if it isn't the page's
    QList<Word> words;
    /// These two lie in the section's text.
    formats::TextExtent sentence;
    formats::TextExtent block;
    Ending ending = Ending::Sentence;

    bool endsBlock() const { return ending >= Ending::Page; }
};

/// All that is said of one spine item or page, in order. An immutable value, slow to make.
struct SpokenSection
{
    SpokenSection(formats::SectionText text, const LXBookSpeechFilterOptions& filter);

    formats::SectionText text;
    QList<Utterance> utterances;
};
