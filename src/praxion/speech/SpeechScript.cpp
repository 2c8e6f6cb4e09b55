/*
 * Moves cursors through a title by word, utterance and block. Steps inside a section share the one
 * the cursor already holds. Only a step across its edge, or a search for a place, goes to
 * `findSection`, which reads and words sections in the background until one has an utterance. A
 * failed read ends like the title's end, with no cursor.
 */
#include "praxion/speech/SpeechScript.h"

#include "formats/Epub.h"
#include "praxion/EngineLog.h"
#include "praxion/content/TitleContent.h"

namespace {

bool isInReadingOrder(const formats::Publication& publication, int section)
{
    // Only an EPUB's spine can mark a section as outside the order; in other publications each one
    // counts.
    const auto* epub = dynamic_cast<const formats::Epub*>(&publication);
    return !epub || epub->package().spine[section].isLinear;
}

/// The start of the nearest section with something to say, from `first` on. With a `step` of 0, only that
/// one is tried, whether it is in the reading order or not.
SpeechScript::Answer findSection(SpeechScript script, int first, int step)
{
    return inBackground([script, first, step]() -> std::optional<SpeechCursor> {
        try {
            const auto publication = script.content->publication();
            // A `first` beyond either end skips the loop, so callers may pass an index plus or
            // minus one unchecked.
            for (int index = first; index >= 0 && index < publication->sectionCount(); index += step) {
                if (step != 0 && !isInReadingOrder(*publication, index))
                    continue;
                formats::SectionText text = publication->readText(index);
                // Has to come before the section is made, since that leaves out blocks that are
                // folded.
                text.fold(script.folded);
                const auto section = std::make_shared<const SpokenSection>(std::move(text), script.filter);
                if (!section->utterances.isEmpty())
                    return SpeechCursor{section};
                // The index would stay the same for ever.
                if (step == 0)
                    break;
            }
        } catch (const std::exception& error) {
            qCWarning(engineLog) << "The text to speak could not be read:" << error.what();
        }
        return std::nullopt;
    });
}

SpeechCursor startOfBlock(const std::shared_ptr<const SpokenSection>& section, int index)
{
    // If utterances 0 to 2 are one block and 3 to 5 the next, index 5 goes back to 3.
    while (index > 0 && !section->utterances[index - 1].endsBlock())
        --index;
    return {section, index};
}

} // namespace

QString SpeechCursor::word() const
{
    const formats::TextExtent spoken = utterance().words[wordIndex].spoken;
    return utterance().text.mid(spoken.start, spoken.length());
}

SpeechScript::Answer SpeechScript::wordAt(formats::Cfi place) const
{
    // The code after the first wait works on this copy, so the script it was called on may be gone
    // by then.
    const SpeechScript script = *this;
    if (const auto start = co_await findSection(script, place.spineIndex(), 0)) {
        const auto& [text, utterances] = *start->section;
        const auto isReached = [offset = text.offsetOf(place)](const Utterance::Word& word) {
            // The second test is for words we have put in, whose source is empty: one at {40, 40}
            // is reached by offset 40, though its end is not past it.
            return word.source.end > offset || word.source.start >= offset;
        };
        for (int index = 0; index < utterances.size(); ++index) {
            const auto& words = utterances[index].words;
            // Words lie in order, so the last one tells whether the utterance holds a match, and
            // the search below then cannot fail.
            if (isReached(words.last()))
                co_return SpeechCursor{start->section, index,
                                       int(std::ranges::find_if(words, isReached) - words.begin())};
        }
    }
    // Nothing is said in this section from the place on.
    co_return co_await findSection(script, place.spineIndex() + 1, 1);
}

SpeechScript::Answer SpeechScript::nextUtterance(SpeechCursor from) const
{
    if (from.utteranceIndex + 1 < from.section->utterances.size())
        co_return SpeechCursor{from.section, from.utteranceIndex + 1};
    co_return co_await findSection(*this, from.section->text.spineIndex() + 1, 1);
}

SpeechScript::Answer SpeechScript::nextBlock(SpeechCursor from) const
{
    // Stops within the section, because the last utterance made from a block ends it.
    while (!from.utterance().endsBlock())
        ++from.utteranceIndex;
    return nextUtterance(from);
}

SpeechScript::Answer SpeechScript::previousBlock(SpeechCursor from) const
{
    const SpeechCursor start = startOfBlock(from.section, from.utteranceIndex);
    // The utterance ahead of a block's start is the last of the block before, from which its start
    // is found in turn.
    if (start.utteranceIndex > 0)
        co_return startOfBlock(from.section, start.utteranceIndex - 1);
    const auto before = co_await findSection(*this, from.section->text.spineIndex() - 1, -1);
    // Without an earlier section, or if it cannot be read, this is the start of the current block.
    co_return before ? startOfBlock(before->section, int(before->section->utterances.size()) - 1) : start;
}
