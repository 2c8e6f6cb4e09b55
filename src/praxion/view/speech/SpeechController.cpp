/*
 * Turns requests to speak into orders for the narrator, and the narrator's signals into calls to
 * the delegate and marks in the view. Speech begins in `play` and ends in `stop`; in between it
 * may be paused, which still counts as speaking. Both raise `m_plays`, by which code that has
 * waited, or has just called the delegate, notices that its own playback is no longer the current
 * one. The view may close or go at any time, so the follower is checked before it is used.
 */
#include "praxion/view/speech/SpeechController.h"

#include "praxion/view/speech/SpeechFollower.h"

namespace {

/// A shorter wait would only make the player flicker.
constexpr auto noticeableWait = 400ms;

} // namespace

SpeechController::SpeechController(const BookPtr& book, SpeechFollower* follower)
    : m_bookId(book->id()), m_follower(follower), m_voices(book), m_narrator(book->content(), m_voices)
{
    follower->follows = false;
    connect(follower, &SpeechFollower::closed, this, &SpeechController::stopSpeaking);
    // The narrator falls silent at once, while the delegate hears of the stop only later. By then
    // `m_follower` is null, so `stop` leaves the marks alone.
    connect(follower, &QObject::destroyed, this, [this] {
        m_narrator.stop();
        // Not at once, for the delegate could turn to a view that is half gone.
        callSoon(this, [this] { stopSpeaking(); });
    });

    // Called once below for the text as it is folded now, and again after each change.
    const auto fold = [=, this] { m_narrator.setFolded(follower->folded()); };
    connect(follower, &SpeechFollower::foldedChanged, this, fold);
    fold();

    connect(&m_narrator, &Narrator::cursorMoved, this, &SpeechController::markCursor);
    connect(&m_narrator, &Narrator::wordBegan, this, &SpeechController::reportWord);
    connect(&m_narrator, &Narrator::waitingChanged, this, &SpeechController::followWaiting);
    connect(&m_narrator, &Narrator::ended, this, [this] { stop(true); });
    connect(&m_narrator, &Narrator::voiceFailed, this, &SpeechController::reportVoiceFailure);
    connect(&m_narrator, &Narrator::outputFailed, this, [this] {
        fail(QCoreApplication::translate(
            "Speech", "No sound can be played. Check your computer’s sound settings and try again."));
    });

    // Queued, since the status may change in the midst of a sentence being fetched.
    const Stream<LXCloudSpeechStatusEnum>& status = m_voices.serviceStatus();
    // Several statuses may give the same answer to whether the service may be used, and the voice
    // list is reported only when that answer changes. The first value is dropped because it is the
    // state at the start, not a change.
    status.map([this](auto) { return m_voices.mayUseService(); })
        .removeDuplicates()
        .dropFirst()
        .queued()
        .subscribe(this, [this] { delegate().voiceListUpdated(); });
    status.dropFirst().queued().subscribe(
        this, [this](LXCloudSpeechStatusEnum now) { delegate().cloudSpeechStatusChanged(now); });
}

SpeechController::~SpeechController()
{
    // Speech that is still under way leaves marks in a view that may outlive this controller. The
    // delegate isn't told.
    if (m_follower && m_isSpeaking)
        m_follower->mark(std::nullopt);
}

void SpeechController::prepare()
{
    if (m_isSpeaking || !hasView())
        return;
    // Remembered so that `play` needn't cue the narrator a second time if it starts from this very
    // place.
    m_prepared = m_follower->viewLocation();
    m_narrator.cue(m_prepared.cfi());
}

void SpeechController::playFromPageStart()
{
    if (hasView())
        play(m_follower->viewLocation(), {});
}

void SpeechController::playFromScrollLocation()
{
    if (hasView())
        playFromFirstLineInSight();
}

Job<> SpeechController::playFromFirstLineInSight()
{
    // The number is taken before the wait. If it becomes 6 here and a stop makes it 7 before the
    // line is found, the two differ and nothing begins.
    const int plays = ++m_plays;
    const auto line = co_await m_follower->firstLineInSight();
    if (m_plays == plays && hasView())
        play(line ? LXBookLocation(m_bookId, *line) : m_follower->viewLocation(), {});
}

void SpeechController::play(const LXBookLocation& start, const LXBookLocation& end)
{
    if (!hasView() || start.isEmpty() || start.bookId() != m_bookId)
        return;
    const bool startsPaused = m_startsPaused;
    ++m_plays;
    m_isSpeaking = true;
    // Only a paused start at the view's own location is tied to the view. A start anywhere else
    // keeps its place, even if the reader turns the page before resuming.
    m_waitsAtView = startsPaused && start == m_follower->viewLocation() ? start : LXBookLocation();
    // What was prepared is used up in either case. It spares a new cue only if the start is the
    // same and there is no end, since `prepare` cues without one.
    if (std::exchange(m_prepared, {}) != start || !end.isEmpty())
        m_narrator.cue(start.cfi(), end.isEmpty() ? std::nullopt : std::optional(end.cfi()));
    m_narrator.setPaused(startsPaused);
    markCursor();
    if (startsPaused)
        delegate().speakingPaused();
    else
        delegate().speakingStarted();
}

void SpeechController::pauseSpeaking()
{
    if (!m_isSpeaking || isPaused())
        return;
    // Comes before the delegate is told, so that `isPaused` is already true if it asks.
    m_narrator.setPaused(true);
    if (m_follower)
        m_follower->settle();
    delegate().speakingPaused();
}

void SpeechController::resumeSpeaking()
{
    if (!isPaused() || !hasView())
        return;
    // The student may press Play sooner after turning the page than the player passes the new place on.
    const LXBookLocation view = m_follower->viewLocation();
    // Taken out on the first resume, so later ones go on from where the voice paused. If the view
    // still shows the same location, the narrator already stands there and isn't cued again.
    if (const LXBookLocation waited = std::exchange(m_waitsAtView, {}); !waited.isEmpty() && waited != view)
        m_narrator.cue(view.cfi());
    m_narrator.setPaused(false);
    delegate().speakingStarted();
}

void SpeechController::skip(int blocks)
{
    if (!m_isSpeaking)
        return;
    // After a skip the narrator has a place of its own, and resuming must not take it back to the
    // view.
    m_waitsAtView = {};
    m_narrator.skipBlocks(blocks);
}

void SpeechController::stop(bool reachedEnd)
{
    m_narrator.stop();
    ++m_plays; // one that still looks for its place must not begin
    m_prepared = {};
    // Speech that wasn't under way has nothing to report, so calling this twice tells the delegate
    // once. The lines above still count then, as they call off a start that was prepared or is
    // being looked for.
    if (!std::exchange(m_isSpeaking, false))
        return;
    if (m_follower) {
        // Must come before the marks are taken away. It settles the place on the last page, where
        // `mark` would otherwise settle it on the last spoken word.
        if (reachedEnd)
            m_follower->returnToPage();
        m_follower->mark(std::nullopt);
    }
    leaveBlock();
    delegate().speakingStopped(reachedEnd);
}

void SpeechController::fail(const QString& message)
{
    // The delegate hears of the pause before the failure, and speech stays resumable. If it was
    // paused already, only the failure is reported.
    pauseSpeaking();
    delegate().speakingFailed(message);
}

bool SpeechController::getAutomaticallyScroll() const
{
    return m_follower && m_follower->follows;
}

void SpeechController::setAutomaticallyScroll(bool scrolls)
{
    if (!m_follower || std::exchange(m_follower->follows, scrolls) == scrolls)
        return;
    // During a pause no new sentence comes to carry the reader's place along, so it is moved here.
    // While speech still waits at the view for its first start, the view's place stands.
    if (scrolls && isPaused() && m_waitsAtView.isEmpty())
        m_follower->settle();
    delegate().automaticallyScrollChanged(scrolls);
}

void SpeechController::scrollToHighlight()
{
    if (hasView())
        m_follower->bringIntoSight();
}

bool SpeechController::isTurningPage() const
{
    return m_follower && m_follower->isMoving();
}

void SpeechController::setSpeechRate(double rate)
{
    m_narrator.setSpeed(qBound(getMinimumSpeechRate(), rate, getMaximumSpeechRate()));
}

void SpeechController::setVoice(const LXSpeechVoice& voice)
{
    if (m_voices.choose(voice))
        m_narrator.takeNewVoice();
}

LXBookTextRange SpeechController::textRange(const formats::CfiRange& range) const
{
    return {{m_bookId, range.start}, {m_bookId, range.end}};
}

bool SpeechController::hasView() const
{
    return m_follower && !m_follower->isClosed();
}

void SpeechController::markCursor()
{
    // Nothing is marked while the narrator is merely cued by `prepare`, as `m_isSpeaking` is still
    // false.
    if (const auto& cursor = m_narrator.cursor(); cursor && m_isSpeaking && m_follower)
        m_follower->mark(SpokenText{cursor->sentenceRange(), cursor->wordRange()});
}

void SpeechController::reportWord()
{
    // A copy, so that both calls below speak of the same word even if the delegate moves the
    // narrator in the first.
    const SpeechCursor cursor = *m_narrator.cursor();
    // Blocks are told apart by their words: two words in one block and a third in the next give a
    // begin, an end and another begin. The old block is ended before the new one begins.
    if (const LXBookTextRange block = textRange(cursor.blockRange()); m_block != block) {
        leaveBlock();
        m_block = block;
        delegate().beginSpeakingTextBlock(block);
    }
    delegate().willSpeakTextRangeOfBlock(textRange(cursor.wordRange()), cursor.word());
}

void SpeechController::leaveBlock()
{
    // Cleared before the call, so that a delegate that stops speech from within it doesn't get the
    // same end twice.
    if (const auto block = std::exchange(m_block, std::nullopt))
        delegate().endSpeakingTextBlock(*block);
}

void SpeechController::followWaiting(bool isWaiting)
{
    const auto setLoading = [this](bool isLoading) {
        if (std::exchange(m_isLoading, isLoading) != isLoading)
            delegate().cloudVoiceLoadingIndicator(isLoading);
    };
    // A wait of 300 ms ends before the timer fires and the delegate hears nothing. One of 700 ms
    // is reported at 400 ms and taken back at 700.
    m_loadingDelay.stop();
    // The voice is looked up when the timer fires, not when the wait begins, and one on the device
    // shows no loading.
    if (isWaiting)
        m_loadingDelay.start(noticeableWait, [=, this] { setLoading(!m_voices.current().isOnDevice()); });
    else
        setLoading(false);
}

void SpeechController::reportVoiceFailure()
{
    // Three cases, in this order: no voice can read the text, a voice on the device failed, or a
    // cloud voice did. The first two end in a message, while the third leaves the choice to the
    // delegate.
    if (!m_voices.canSay(m_narrator.cursor()->utterance().text))
        return fail(QCoreApplication::translate(
            "Speech", "No voice on this computer can read this script. Skip ahead to go on."));
    const LXSpeechVoice voice = m_voices.current();
    if (voice.isOnDevice())
        return fail(QCoreApplication::translate(
            "Speech", "This voice could not read the text. Skip ahead, or choose another voice."));

    // Place and count are read before the delegate is called, since it may choose another voice or
    // start afresh in answer. Speech is paused below only if it did neither.
    const formats::Cfi place = m_narrator.cursor()->wordRange().start;
    const int plays = m_plays;
    if (const auto end = m_narrator.end())
        delegate().cloudVoiceFailedFromRange(textRange({place, *end}));
    else
        delegate().cloudVoiceFailedFromLocation({m_bookId, place});
    if (m_plays == plays && m_voices.current() == voice)
        pauseSpeaking();
}
