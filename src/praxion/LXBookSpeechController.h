#pragma once

#include "praxion/LXBookTextRange.h"
#include "praxion/LXSpeechVoice.h"

#include <QObject>

/// Hears what a speech controller does, on the main thread, with the controller's state up to date. It may
/// call the controller from any of these, but not destroy it. The controller holds it weakly.
class LXBookSpeechControllerDelegate : public QObject
{
public:
    using QObject::QObject;

    /// Also on resuming.
    virtual void speakingStarted() {}
    /// Also when a play call starts out paused.
    virtual void speakingPaused() {}
    virtual void speakingStopped(bool /*reachedEnd*/) {}
    /// There is no sound, or the device's voices don't work. Speech has been paused; show `message`.
    virtual void speakingFailed(const QString& /*message*/) {}

    /// A block is a paragraph, a heading, an item of a list, a row of a table or a picture.
    virtual void beginSpeakingTextBlock(const LXBookTextRange& /*block*/) {}
    /// As each word begins to sound. That of a formula or a picture has the range of the whole thing.
    virtual void willSpeakTextRangeOfBlock(const LXBookTextRange& /*range*/, const QString& /*word*/) {}
    virtual void endSpeakingTextBlock(const LXBookTextRange& /*block*/) {}

    virtual void automaticallyScrollChanged(bool /*scrolls*/) {}

    /// Speech has been waiting noticeably long for the service, or no longer is.
    virtual void cloudVoiceLoadingIndicator(bool /*isLoading*/) {}
    virtual void cloudSpeechStatusChanged(LXCloudSpeechStatusEnum) {}
    virtual void voiceListUpdated() {}
    /// The service's voice could not go on from here; the second is for `playTextRange`. Never sent while
    /// paused. Unless the delegate plays on with another voice before it returns, speech pauses.
    virtual void cloudVoiceFailedFromLocation(const LXBookLocation&) {}
    virtual void cloudVoiceFailedFromRange(const LXBookTextRange&) {}
};

/// Reads a title aloud, tints the sentence and marks the word on the page, and has the view follow without
/// adding to its history. Made by the reader view's `createSpeechController` and owned by the caller. It
/// stops for good when the view goes or the title expires.
///
/// Making one is cheap: no voice runs before `prepare` or a play call. No call waits.
class LXBookSpeechController
{
public:
    virtual ~LXBookSpeechController() = default;

    virtual void setDelegate(LXBookSpeechControllerDelegate* delegate) = 0;
    void clearDelegate() { setDelegate(nullptr); }

    // Playing

    /// For when a player opens: readies the page's first sentences unheard, so that Play sounds at once.
    virtual void prepare() = 0;

    /// While true, a play call only moves to its place, and leaves speech paused there. It is read at the
    /// call, so it may be set back straight after.
    virtual void playbackIsInitiallyPaused(bool isPaused) = 0;

    /// From the view's current location.
    virtual void playFromPageStart() = 0;
    /// From the first line in view, also in the middle of a PDF's page.
    virtual void playFromScrollLocation() = 0;
    /// From the word at `location`, to the title's end.
    virtual void playFromLocation(const LXBookLocation& location) = 0;
    virtual void playTextRange(const LXBookTextRange& range) = 0;

    virtual void pauseSpeaking() = 0;
    virtual void resumeSpeaking() = 0;
    virtual void stopSpeaking() = 0;
    /// To the start of the block before or after. Speech that is paused stays so.
    virtual void skipBack() = 0;
    virtual void skipForward() = 0;

    /// From a play call until speech stops, also while it is paused.
    virtual bool isSpeaking() const = 0;
    virtual bool isPaused() const = 0;

    // The view

    /// Whether the view moves on when the next word is out of sight. Off at first. The controller never
    /// turns it off by itself, whatever the reader does.
    virtual bool getAutomaticallyScroll() const = 0;
    virtual void setAutomaticallyScroll(bool scrolls) = 0;
    /// Brings the word that is marked into view.
    virtual void scrollToHighlight() = 0;
    /// Whether the view's latest move is the controller's, until that has been reported.
    virtual bool isTurningPage() const = 0;

    // What is said, and how. Changes hold at once.

    /// As the title gives it, such as "en" or "fr-CA"; "en" if it gives none.
    virtual QString getContentLanguage() const = 0;
    virtual void setFilterOptions(const LXBookSpeechFilterOptions& options) = 0;

    /// 1 is the voice's own pace. Kept within the limits.
    virtual void setSpeechRate(double rate) = 0;
    virtual double getMinimumSpeechRate() const { return 0.5; }
    virtual double getMaximumSpeechRate() const { return 4.0; }

    /// All of the device's from the start, and the service's if the title may use them.
    virtual QList<LXSpeechVoice> listAvailableVoices() const = 0;
    /// At first, the device's best for the title's language.
    virtual LXSpeechVoice getCurrentVoice() const = 0;
    /// Goes on from the word being spoken. The current voice, or an unknown one, changes nothing.
    virtual void setVoice(const LXSpeechVoice& voice) = 0;
    virtual LXCloudSpeechStatusEnum cloudSpeechStatus() const = 0;
};
