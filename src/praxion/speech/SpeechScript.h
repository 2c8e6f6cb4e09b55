#pragma once

#include "platform/Task.h"
#include "praxion/speech/SpokenSection.h"

class TitleContent;

/// One word of what is said of a title. A cheap value.
struct SpeechCursor
{
    std::shared_ptr<const SpokenSection> section;
    int utteranceIndex = 0;
    int wordIndex = 0;

    const Utterance& utterance() const { return section->utterances[utteranceIndex]; }
    QString word() const;

    formats::CfiRange wordRange() const { return section->text.rangeOf(utterance().words[wordIndex].source); }
    formats::CfiRange sentenceRange() const { return section->text.rangeOf(utterance().sentence); }
    formats::CfiRange blockRange() const { return section->text.rangeOf(utterance().block); }

    bool operator==(const SpeechCursor&) const = default;
};

/// Finds the way through what is said of a title, passing over sections with nothing to say and those
/// outside the reading order. A value. Each answer is none past the title's end, or if it cannot be read.
struct SpeechScript
{
    using Answer = Task<std::optional<SpeechCursor>>;

    /// The word at `place`, or else the first after it.
    Answer wordAt(formats::Cfi place) const;
    Answer nextUtterance(SpeechCursor from) const;
    Answer nextBlock(SpeechCursor from) const;
    /// The title's first block is its own predecessor.
    Answer previousBlock(SpeechCursor from) const;

    std::shared_ptr<TitleContent> content;
    LXBookSpeechFilterOptions filter;
    formats::FoldedText folded;
};
