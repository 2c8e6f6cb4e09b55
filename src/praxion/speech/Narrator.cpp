/*
 * Reads a title aloud: a coroutine, `run`, fetches speech for one utterance after another and
 * queues it, while the output's reports move the cursor and free room for more. A change of place,
 * voice or text goes through `restart`, which drops the recordings and begins a new run at the
 * cursor, or at the place if there is none. Whatever alters the pause or the recordings calls
 * `wake`, so that a waiting run checks its condition again.
 */
#include "praxion/speech/Narrator.h"

namespace {

/// Enough to cover a heading, the next chapter's loading and a slow answer, at the highest speed.
constexpr std::size_t mostRecordings = 3;

} // namespace

Narrator::Narrator(std::shared_ptr<TitleContent> content, TitleVoices& voices)
    : m_script{std::move(content)}, m_voices(voices), m_output(AudioOutput::make())
{
    connect(m_output.get(), &AudioOutput::reached, this, &Narrator::follow);
    connect(m_output.get(), &AudioOutput::finished, this, &Narrator::finish);
    connect(m_output.get(), &AudioOutput::failed, this, &Narrator::outputFailed);
}

Narrator::~Narrator()
{
    silence();
}

void Narrator::cue(const formats::Cfi& start, const std::optional<formats::Cfi>& end)
{
    // A run prefers the cursor to the place, so an old one would hide `start`.
    m_cursor.reset();
    m_place = start;
    m_skips = 0;
    m_end = end;
    restart();
}

void Narrator::stop()
{
    silence();
    m_cursor.reset();
    m_place.reset();
    m_isPaused = true;
    wake();
}

void Narrator::skipBlocks(int count)
{
    // Added up, because a restart may cancel a run that hasn't skipped yet: two quick calls with 1
    // go two blocks on from the same cursor.
    m_skips += count;
    restart();
}

void Narrator::setPaused(bool isPaused)
{
    if (std::exchange(m_isPaused, isPaused) == isPaused)
        return;
    if (isPaused) {
        m_output->clear();
    } else if (!m_run.isRunning()) {
        // The last run has ended, as after `voiceFailed`, so nothing would fetch further speech.
        restart();
    } else {
        for (Recording& recording : m_recordings) {
            recording.clip.id = ++m_lastClip; // what was reported before the pause may still be on its way
            recording.startBetweenWords();
            m_output->enqueue(recording.clip);
        }
    }
    wake();
}

void Narrator::setFilter(const LXBookSpeechFilterOptions& filter)
{
    if (std::exchange(m_script.filter, filter) != filter)
        rereadText();
}

void Narrator::setFolded(const formats::FoldedText& folded)
{
    m_script.folded = folded;
    // Most chapters are shown as they were read.
    if (m_cursor && formats::SectionText(m_cursor->section->text).fold(folded))
        rereadText();
}

void Narrator::rereadText()
{
    // The cursor counts words in the text as it was, so it is turned into a place in the book
    // before the text changes.
    if (const auto cursor = std::exchange(m_cursor, std::nullopt))
        m_place = cursor->wordRange().start;
    restart();
}

void Narrator::takeNewVoice()
{
    restart();
}

void Narrator::restart()
{
    silence();
    if (m_place)
        m_run = run(m_stop.get_token());
    wake();
}

void Narrator::silence()
{
    m_run.cancel();
    // The old token tells the ended run and `moveTo` that they are out of date; the next run needs
    // a fresh source.
    std::exchange(m_stop, {}).request_stop();
    m_output->clear();
    m_recordings.clear();
}

Job<> Narrator::run(std::stop_token stop)
{
    co_await nextTurn(); // a new voice and a new place often come together
    std::optional<SpeechCursor> next = co_await findStart();
    // Only now, so that a run cancelled during the search leaves the skips to its successor.
    m_skips = 0;
    if (next && !moveTo(*next))
        co_return;

    const auto hasRoom = [this] {
        return m_recordings.size() < mostRecordings && (!m_isPaused || m_voices.mayWorkAhead());
    };
    while (next && !(m_end && next->wordRange().start >= *m_end)) {
        co_await until(hasRoom);
        const auto speech = co_await m_voices.speak(next->utterance().text, next->utterance().language, stop);
        if (!speech)
            break;
        m_recordings.emplace_back(++m_lastClip, *next, *speech);
        if (!m_isPaused)
            m_output->enqueue(m_recordings.back().clip);
        wake();
        next = co_await m_script.nextUtterance(*next);
    }

    // What is recorded is heard to its end first, and nothing is reported during a pause.
    co_await until([this] { return m_recordings.empty() && !m_isPaused; });
    if (!next || (m_end && next->wordRange().start >= *m_end))
        emit ended();
    else if (moveTo(*next))
        emit voiceFailed();
}

Job<std::optional<SpeechCursor>> Narrator::findStart()
{
    std::optional<SpeechCursor> start = m_cursor;
    if (!start)
        start = co_await m_script.wordAt(*m_place);
    for (int skip = 0; start && skip < std::abs(m_skips); ++skip)
        start = co_await (m_skips > 0 ? m_script.nextBlock(*start) : m_script.previousBlock(*start));
    co_return start;
}

Job<> Narrator::until(std::function<bool()> condition)
{
    while (!condition())
        co_await m_change.job();
}

void Narrator::wake()
{
    callSoon(this, [this] {
        reportWaiting();
        // A new one takes its place before the old is resolved, so that a waiter who resumes and
        // waits again doesn't get the one already resolved.
        std::exchange(m_change, {}).resolve();
    });
}

void Narrator::follow(int clip, qsizetype sample)
{
    if (m_recordings.empty() || m_recordings.front().clip.id != clip)
        return;
    Recording& recording = m_recordings.front();
    recording.clip.start = sample;

    // At speed, several short words may have gone by since the last report.
    const int heard = recording.wordAt(sample);
    // With the cursor at word 4 and word 6 heard, this reports 4, 5 and 6 in turn. Word 4 moves
    // nothing if the cursor is already there, but its `wordBegan` may still be due.
    for (SpeechCursor word = recording.cursor; word.wordIndex <= heard; ++word.wordIndex) {
        m_recordings.front().cursor = word;
        if (!moveTo(word))
            return;
        if (!std::exchange(m_hasWordBegun, true))
            emit wordBegan();
        // A listener may have paused or stopped the narrator, and `recording` may no longer exist.
        if (m_isPaused || m_recordings.empty())
            return;
    }
}

void Narrator::finish(int clip)
{
    if (m_recordings.empty() || m_recordings.front().clip.id != clip)
        return;
    m_recordings.pop_front();
    wake();
}

/// False if whoever heard of it has sent the narrator elsewhere.
bool Narrator::moveTo(const SpeechCursor& cursor)
{
    if (std::exchange(m_cursor, cursor) == cursor)
        return true;
    // Taken before the signal, because a listener that restarts or stops the narrator replaces
    // `m_stop`.
    const std::stop_token stop = m_stop.get_token();
    m_hasWordBegun = false;
    emit cursorMoved();
    return !stop.stop_requested();
}

void Narrator::reportWaiting()
{
    const bool isWaiting = !m_isPaused && m_recordings.empty();
    if (std::exchange(m_isWaiting, isWaiting) != isWaiting)
        emit waitingChanged(isWaiting);
}
