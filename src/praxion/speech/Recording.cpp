/*
 * Turns a voice's speech into a clip whose words can be found by sample. The marks are first
 * fitted to the utterance's words, then the pause is appended, and only then are the landmarks
 * taken, since the last word's range runs to the clip's end. Later lookups rest on the same list
 * of word starts, which is searched as a sorted one.
 */
#include "praxion/speech/Recording.h"

using voices::Speech;

namespace {

/// The end of a word that can be done without.
constexpr int tailMilliseconds = 150;

int pauseMilliseconds(Utterance::Ending ending)
{
    switch (ending) {
    // A page's end pauses no longer than a clause, because the sentence goes on overleaf.
    case Utterance::Ending::Clause:
    case Utterance::Ending::Page:
        return 100;
    case Utterance::Ending::Sentence:
        return 350;
    case Utterance::Ending::Block:
        return 600;
    }
    Q_UNREACHABLE();
}

/// A word takes the first mark between the word before and its own end. One without any lies between its
/// marked neighbours as it does in the text.
QList<int> wordStartsOf(const Utterance& utterance, const Speech& speech)
{
    // Stands in once the marks run out, so that the remaining words are spread up to the last
    // sample.
    const Speech::Mark end{int(utterance.text.size()), int(speech.samples.size())};
    QList<int> starts;
    Speech::Mark before;
    auto next = speech.marks.begin();
    for (const Utterance::Word& word : utterance.words) {
        const Speech::Mark after = next == speech.marks.end() ? end : *next;
        if (next != speech.marks.end() && after.character < word.spoken.end) {
            starts.append(after.sample);
        } else {
            // With marks at character 10, sample 8000 and character 20, sample 16000, an unmarked
            // word at character 15 starts at 8000 + 5 * 8000 / 10 = 12000. The product is taken in
            // 64 bits, as it can outgrow an int.
            const qint64 distance = std::max(0, word.spoken.start - before.character);
            starts.append(
                before.sample
                + int(distance * (after.sample - before.sample) / (after.character - before.character)));
        }
        // Uses up all marks inside this word, so that a second one is not taken for the next
        // word's.
        for (; next != speech.marks.end() && next->character < word.spoken.end; ++next)
            before = *next;
    }
    // Sound ahead of the first mark belongs to the first word, so `wordAt` finds a word for sample
    // 0 too. This needs at least one word.
    starts.first() = 0;
    return starts;
}

} // namespace

Recording::Recording(int clipId, SpeechCursor start, const Speech& speech)
    : cursor(std::move(start)), clip{clipId, speech.sampleRate, speech.samples},
      wordStarts(wordStartsOf(cursor.utterance(), speech))
{
    clip.start = wordStarts[cursor.wordIndex];
    // At 24000 samples a second, a sentence's 350 ms add 8400 samples.
    clip.samples.resize(clip.samples.size()
                        + clip.sampleRate * pauseMilliseconds(cursor.utterance().ending) / 1000);
    for (int word = 0; word < wordStarts.size(); ++word) {
        const WordSound sound = soundOf(word);
        clip.landmarks << sound.start << sound.tail;
    }
}

int Recording::wordAt(qsizetype sample) const
{
    // With starts 0, 4000 and 9000, sample 4000 gives an upper bound of 2 and so word 1.
    return int(std::ranges::upper_bound(wordStarts, sample) - wordStarts.begin()) - 1;
}

Recording::WordSound Recording::soundOf(int word) const
{
    const qsizetype start = wordStarts[word];
    qsizetype end = word + 1 < wordStarts.size() ? wordStarts[word + 1] : clip.samples.size();
    while (end > start && !Speech::isSound(clip.samples.at(end - 1)))
        --end;
    // A sound of 600 ms has its tail at 450 ms, but one of 200 ms at 100 ms, so a short word must
    // be half heard. For a silent word, all three values are its start.
    return {start, end - std::min<qsizetype>((end - start) / 2, clip.sampleRate * tailMilliseconds / 1000),
            end};
}

void Recording::startBetweenWords()
{
    const WordSound cut = soundOf(wordAt(clip.start));
    // A start that already lies in the silence behind the word stays where it is.
    clip.start = clip.start < cut.tail ? cut.start : std::max(clip.start, cut.end);
}
