/*
 * Records a speech controller's reports in three lists: spoken words, changes of state, and
 * statuses of the service. They are separate, so the order of a word and an event cannot be told
 * from them. A failing service voice is not recorded but handed to a function that a test can
 * replace.
 */
#pragma once

#include "praxion/LXBookSpeechController.h"

/// A speech controller's delegate that writes down what it hears.
class SpeechRecorder : public LXBookSpeechControllerDelegate
{
public:
    // `SpeechTest::hearToEnd` empties this list, while `text` leaves it as it is.
    QStringList words;
    QStringList events;
    QList<LXCloudSpeechStatusEnum> statuses;
    // Does nothing by default, so that a failure can be reported even if a test sets no function;
    // calling an empty `std::function` would throw.
    std::function<void(const LXBookLocation&)> onCloudFailure = [](const LXBookLocation&) {};

    QString text() const { return words.join(' '); }

    void speakingStarted() override { events << "started"; }
    void speakingPaused() override { events << "paused"; }
    void speakingStopped(bool reachedEnd) override { events << (reachedEnd ? "ended" : "stopped"); }
    void speakingFailed(const QString&) override { events << "failed"; }
    void willSpeakTextRangeOfBlock(const LXBookTextRange&, const QString& word) override { words << word; }
    void cloudVoiceLoadingIndicator(bool isLoading) override { events << (isLoading ? "loading" : "loaded"); }
    void cloudSpeechStatusChanged(LXCloudSpeechStatusEnum status) override { statuses << status; }
    void voiceListUpdated() override { events << "voices"; }
    void cloudVoiceFailedFromLocation(const LXBookLocation& location) override { onCloudFailure(location); }
};
