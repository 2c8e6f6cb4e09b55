/*
 * Sets up a title, its view and a speech controller whose sound goes to a `TestSpeaker`, and
 * records what the controller reports. A test calls `open` first, since `voice`, `hear` and
 * `hearToEnd` use the controller made there. The two hearing methods drive the speaker until a
 * condition on the recorded words or the controller holds. Members are destroyed in reverse order,
 * so the controller goes before the view, the recorder, the speaker and the engine.
 */
#pragma once

#include "praxion/support/TestEngine.h"
#include "praxion/view/support/SpeechRecorder.h"
#include "praxion/view/support/TestEpubReader.h"
#include "praxion/view/support/TestSpeaker.h"

#include <gmock/gmock.h>

/// A title in a view, with a speech controller that plays to a `TestSpeaker`.
struct SpeechTest : testing::Test
{
    static EpubBuilder tides()
    {
        return EpubBuilder()
            .chapter("Moon",
                     "<p>The moon pulls the sea. Water rises twice a day.</p><p>Sailors know this.</p>")
            .chapter("Notes", "<p>Never read.</p>", R"(linear="no")")
            .chapter("Sun", "<p>It helps <em>a little</em> too.</p>");
    }

    // The words as the recorder joins them, without punctuation. "Never read" is missing because
    // its chapter is marked as not linear.
    static constexpr auto allOfTides =
        "Moon The moon pulls the sea Water rises twice a day Sailors know this Sun It helps a little too";

    void open(const BookPtr& book)
    {
        // The old controller must go before `emplace` destroys the reader whose view made it.
        speech.reset();
        reader.emplace(book);
        speech = reader->view->createSpeechController();
        speech->setDelegate(&heard);
    }

    void open(const EpubBuilder& epub = tides(), const QJsonObject& entry = {})
    {
        open(engine.addDownloadedTitle("tides", epub, entry));
    }

    LXSpeechVoice voice(const QString& voiceId) const
    {
        const QList<LXSpeechVoice> voices = speech->listAvailableVoices();
        // If no voice has this id, the index equals the size of the list, and `value` then gives a
        // default voice.
        return voices.value(std::ranges::find(voices, voiceId, &LXSpeechVoice::voiceId) - voices.begin());
    }

    void hear(const QString& word)
    {
        // The search starts behind the words heard so far, so an earlier occurrence of the same
        // word does not end the wait.
        speaker->playUntil([&, count = heard.words.size()] { return heard.words.indexOf(word, count) >= 0; });
    }

    QString hearToEnd()
    {
        speaker->playUntil([this] { return !speech->isSpeaking(); });
        // Takes the words out of the recorder, so the next call returns what was spoken since this
        // one.
        return std::exchange(heard.words, {}).join(' ');
    }

    TestEngine engine;
    std::optional<TestSpeaker> speaker{std::in_place};
    SpeechRecorder heard;
    std::optional<TestEpubReader> reader;
    std::unique_ptr<LXBookSpeechController> speech;
};
