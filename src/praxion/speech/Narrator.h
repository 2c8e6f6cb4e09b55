#pragma once

#include "praxion/speech/Recording.h"
#include "praxion/speech/TitleVoices.h"

#include <deque>

/// Carries a title's text through a voice to the loudspeaker, a few sentences ahead, and says which word is
/// heard. It knows nothing of the view. Its signals never come from within a call. Owned by the speech
/// controller.
class Narrator : public QObject
{
    Q_OBJECT

public:
    Narrator(std::shared_ptr<TitleContent> content, TitleVoices& voices);
    ~Narrator() override;

    /// Moves to the word at `start`, and from there reads up to `end` whenever it is not paused.
    void cue(const formats::Cfi& start, const std::optional<formats::Cfi>& end = std::nullopt);
    /// Forgets its place, and is paused.
    void stop();
    /// Backwards if negative.
    void skipBlocks(int count);

    bool isPaused() const { return m_isPaused; }
    void setPaused(bool isPaused);

    void setSpeed(double speed) { m_output->setSpeed(speed); }
    void setFilter(const LXBookSpeechFilterOptions& filter);
    void setFolded(const formats::FoldedText& folded);
    /// Goes on from the current word with what the voice now is.
    void takeNewVoice();

    /// None until the place that was cued has been found.
    const std::optional<SpeechCursor>& cursor() const { return m_cursor; }
    const std::optional<formats::Cfi>& end() const { return m_end; }

signals:
    void cursorMoved();
    /// Also comes after `cursorMoved`, unless that was in silence.
    void wordBegan();
    /// It should be heard, but has nothing to play yet; or it has again.
    void waitingChanged(bool isWaiting);
    void ended();
    /// All before the cursor has been heard, and the voice could not go on. Resuming tries again.
    void voiceFailed();
    void outputFailed();

private:
    void restart();
    void rereadText();
    void silence();
    Job<> run(std::stop_token stop);
    Job<std::optional<SpeechCursor>> findStart();
    Job<> until(std::function<bool()> condition);
    void wake();
    void follow(int clip, qsizetype sample);
    void finish(int clip);
    bool moveTo(const SpeechCursor& cursor);
    void reportWaiting();

    SpeechScript m_script;
    TitleVoices& m_voices;
    const std::unique_ptr<AudioOutput> m_output;

    /// Where a run starts: at the cursor, or without one at the place, and that many blocks further.
    std::optional<SpeechCursor> m_cursor;
    std::optional<formats::Cfi> m_place;
    int m_skips = 0;
    std::optional<formats::Cfi> m_end;

    bool m_isPaused = true;
    bool m_isWaiting = false;
    bool m_hasWordBegun = false;
    /// The first is the one being heard.
    std::deque<Recording> m_recordings;
    int m_lastClip = 0;
    Deferred<> m_change;
    std::stop_source m_stop;
    LatestJob<> m_run;
};
