#pragma once

#include "core/AnalyticsEvent.h"
#include "features/reader/model/BookReaderDelegate.h"
#include "features/reader/readaloud/NetworkWarning.h"
#include "features/reader/readaloud/VoiceChoice.h"
#include "platform/Job.h"
#include "praxion/LXBookSpeechController.h"

class ReaderViewModel;

/// Such as "1.0x".
QString formatReadingSpeed(double speed);

/// The read-aloud state of one open title, over the engine's speech controller. Its settings can be changed
/// at any time; it plays only between `turnOn` and `tearDown`. Owned by the title's read-aloud coordinator.
class ReadAloudViewModel : public LXBookSpeechControllerDelegate
{
public:
    static constexpr double stepsPerUnit = 10;
    static constexpr double speedStep = 1 / stepsPerUnit;

    explicit ReadAloudViewModel(ReaderViewModel& reader);
    ~ReadAloudViewModel() override;

    // Settings

    /// Change it with `setReadingSpeed`.
    Published<double> readingSpeed{1.0};
    /// Setting it applies and stores it.
    Published<bool> simplifiedContentFiltering;
    bool hasContentModes() const;

    /// Rounds it to a step, within the limits.
    void setReadingSpeed(double speed);
    double minimumSpeed() const { return m_speechController->getMinimumSpeechRate(); }
    double maximumSpeed() const { return m_speechController->getMaximumSpeechRate(); }

    // Voices

    Published<LXCloudSpeechStatusEnum> cloudSpeechStatus;
    const VoiceChoice& voices() const { return m_voices; }
    LXSpeechVoice currentVoice() const { return m_speechController->getCurrentVoice(); }
    bool canUseAIVoices() const;
    bool usesAIVoice() const { return canUseAIVoices() && m_voices.prefersAIVoice(); }

    /// At once, and then whenever the voices, the choice among them or the status may have changed.
    Stream<> voicesChanged() const { return merge(Stream<>::just({}), m_voicesChanged); }

    void selectLanguage(const LanguageItem& language);
    void setReadingVoice(const QString& id);
    /// May leave the choice to an `alert`.
    void selectAIVoice(const QString& id);

    /// For the owner to ask, and to answer with `handleAlertAction`.
    Published<std::optional<NetworkWarning>> alert;
    void handleAlertAction(bool isAccepted);

    // Playing

    /// Speaking, and not paused.
    Published<bool> isReading;
    Published<bool> showCloudVoiceLoadingIndicator;
    /// The student has moved the page away, and it no longer follows the speech.
    Published<bool> needsRecenter;
    /// Why speech has paused by itself.
    EventStream<QString> errorMessages;

    /// Readies the voice. Until the first play, speech waits at whatever page the student turns to.
    void turnOn();
    /// Stops speech, and ends the voices' processes.
    void tearDown();

    void playPauseButtonTapHandler();
    void pauseSpeaking();
    void skipBack() { m_speechController->skipBack(); }
    void skipForward() { m_speechController->skipForward(); }
    void playFromLocation(const LXBookLocation& location);
    void playFromScrollLocation();
    void recenter();

private:
    struct Drag
    {
        QPointF start;
        bool wasFollowing = false;
    };

    void attachNewController();
    void restoreSettings();
    void applyContentMode();
    void applyVoice();
    void followReader();

    /// False if there is nothing to ask.
    bool warnBeforePlaying();
    void startSpeaking();
    Job<> explainSilence();
    void prepareToPlay();
    void fallBackToDeviceVoice(const std::function<void()>& play);
    void logForTitle(AnalyticsEvent event) const;

    void followReaderLocation(const LXBookLocation& location);
    void readerWillBeginDragging(const QPointF& offset);
    void readerDidEndDragging(const BookReaderDelegate::DragEnd& end);
    void stopReadAloudAutoScroll();
    void publishState();

    void speakingStarted() override { publishState(); }
    void speakingPaused() override { publishState(); }
    void speakingStopped(bool) override { publishState(); }
    void speakingFailed(const QString& message) override { errorMessages.send(message); }
    void automaticallyScrollChanged(bool) override { publishState(); }
    void cloudVoiceLoadingIndicator(bool isLoading) override
    {
        showCloudVoiceLoadingIndicator.set(isLoading);
    }
    void cloudSpeechStatusChanged(LXCloudSpeechStatusEnum status) override;
    void voiceListUpdated() override;
    void cloudVoiceFailedFromLocation(const LXBookLocation& location) override;
    void cloudVoiceFailedFromRange(const LXBookTextRange& range) override;

    ReaderViewModel& m_reader;
    std::unique_ptr<LXBookSpeechController> m_speechController;
    VoiceChoice m_voices;
    EventStream<> m_voicesChanged;
    Timer m_speedLogging;

    /// Owns the subscriptions to the reader while read aloud is on.
    std::unique_ptr<QObject> m_whileOn;
    bool m_initialBehavior = true;
    std::optional<Drag> m_scrollingState;
};
