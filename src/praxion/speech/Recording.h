#pragma once

#include "platform/audio/AudioOutput.h"
#include "praxion/speech/SpeechScript.h"
#include "voices/values/Speech.h"

/// An utterance as sound, with the pause after it, and with the voice's marks fitted to our own words.
struct Recording
{
    /// The clip begins at the cursor's word. Its landmarks are where each word begins, and where enough of it
    /// has been heard.
    Recording(int clipId, SpeechCursor cursor, const voices::Speech& speech);

    int wordAt(qsizetype sample) const;
    /// Moves the clip's start out of a word, half of which would not be understood after a pause: past its
    /// end if it has all but been heard, and else back to its beginning.
    void startBetweenWords();

    SpeechCursor cursor;
    AudioClip clip;
    /// The first sample of each of the utterance's words.
    QList<int> wordStarts;

private:
    struct WordSound
    {
        qsizetype start = 0;
        /// Once heard up to here, the word has been understood.
        qsizetype tail = 0;
        qsizetype end = 0;
    };

    WordSound soundOf(int word) const;
};
