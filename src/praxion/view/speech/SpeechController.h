/*
 * Declares the controller that a host drives through `LXBookSpeechController`, and the state it
 * keeps between calls. Requests to play meet in `play`, skips in `skip` and stops in `stop`, so
 * that the flags and the counter below change in few places. The simple getters pass straight on
 * to the voices or the narrator.
 */
#pragma once

#include "praxion/LXBookSpeechController.h"
#include "praxion/speech/Narrator.h"

class SpeechFollower;

/// Puts a narrator, the title's voices and a view's follower together, and tells the delegate.
class SpeechController : public QObject, public LXBookSpeechController
{
public:
    // The follower may go before the controller does, but must exist here, as its signals are
    // connected at once.
    SpeechController(const BookPtr& book, SpeechFollower* follower);
    ~SpeechController() override;

    // Not owned. If it is null, or destroyed later, calls go to `m_silentDelegate` instead.
    void setDelegate(LXBookSpeechControllerDelegate* delegate) override { m_delegate = delegate; }

    void prepare() override;
    // Counts from the next start on; speech that is under way isn't paused by it.
    void playbackIsInitiallyPaused(bool isPaused) override { m_startsPaused = isPaused; }
    void playFromPageStart() override;
    void playFromScrollLocation() override;
    // An empty end means that speech has no set end.
    void playFromLocation(const LXBookLocation& location) override { play(location, {}); }
    void playTextRange(const LXBookTextRange& range) override
    {
        play(range.startLocation, range.endLocation);
    }
    void pauseSpeaking() override;
    void resumeSpeaking() override;
    void stopSpeaking() override { stop(false); }
    void skipBack() override { skip(-1); }
    void skipForward() override { skip(1); }
    bool isSpeaking() const override { return m_isSpeaking; }
    // False once speech has stopped, whatever state the narrator is left in.
    bool isPaused() const override { return m_isSpeaking && m_narrator.isPaused(); }

    bool getAutomaticallyScroll() const override;
    void setAutomaticallyScroll(bool scrolls) override;
    void scrollToHighlight() override;
    bool isTurningPage() const override;

    QString getContentLanguage() const override { return m_voices.contentLanguage(); }
    void setFilterOptions(const LXBookSpeechFilterOptions& options) override
    {
        m_narrator.setFilter(options);
    }
    void setSpeechRate(double rate) override;
    QList<LXSpeechVoice> listAvailableVoices() const override { return m_voices.available(); }
    LXSpeechVoice getCurrentVoice() const override { return m_voices.current(); }
    void setVoice(const LXSpeechVoice& voice) override;
    LXCloudSpeechStatusEnum cloudSpeechStatus() const override { return m_voices.serviceStatus().value(); }

private:
    // Callers needn't check for null. Ask anew for each call, since a delegate may be replaced or
    // destroyed during the one before.
    LXBookSpeechControllerDelegate& delegate() { return m_delegate ? *m_delegate : m_silentDelegate; }
    LXBookTextRange textRange(const formats::CfiRange& range) const;
    bool hasView() const;

    // Does nothing without an open view, or if `start` is empty or belongs to another title.
    void play(const LXBookLocation& start, const LXBookLocation& end);
    Job<> playFromFirstLineInSight();
    void skip(int blocks);
    // `reachedEnd` tells the end of the text from a stop that was asked for, and is passed on to
    // the delegate.
    void stop(bool reachedEnd);
    void fail(const QString& message);
    void markCursor();
    void reportWord();
    void leaveBlock();
    void followWaiting(bool isWaiting);
    void reportVoiceFailure();

    const QString m_bookId;
    const QPointer<SpeechFollower> m_follower;
    QPointer<LXBookSpeechControllerDelegate> m_delegate;
    LXBookSpeechControllerDelegate m_silentDelegate;
    // Must stay before the narrator, which is built with it and has to be destroyed first.
    TitleVoices m_voices;
    Narrator m_narrator;

    bool m_startsPaused = false;
    // Stays true during a pause.
    bool m_isSpeaking = false;
    /// Counts the calls to play and to stop.
    int m_plays = 0;
    /// Where `prepare` has left the narrator, until speech starts.
    LXBookLocation m_prepared;
    /// The view's location, while speech waits there for its first start.
    LXBookLocation m_waitsAtView;
    // The block whose beginning the delegate has been told of, but not yet its end.
    std::optional<LXBookTextRange> m_block;
    Timer m_loadingDelay;
    // What the delegate was last told, so that it hears of changes only.
    bool m_isLoading = false;
};
