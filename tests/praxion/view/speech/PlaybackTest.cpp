/*
 * Checks what is said, in which order and by which voice, apart from how the page looks. A test
 * opens a title, starts it from a page, a range or a place, interferes at a given word, and
 * compares the words heard with those expected. The fixture's speaker takes the sound in place of
 * a real one and keeps its samples, so the amount of sound can be compared too. Voices run as
 * child processes, which are counted through /proc. The last tests drop that speaker and go
 * through sound servers.
 */
#include "fixtures/PdfBuilder.h"
#include "praxion/view/speech/SpeechTest.h"
#include "praxion/view/support/NullSoundServer.h"

#include <QLocalServer>

using testing::ElementsAre;

namespace {

using Playback = SpeechTest;

/// The voices' programs among this process's children.
int voiceProcesses()
{
    // The tab and the line break around the number make it match whole, so that 123 is not found
    // in 1234.
    const QByteArray parent = "PPid:\t" + QByteArray::number(QCoreApplication::applicationPid()) + '\n';
    return int(std::ranges::count_if(QDir("/proc").entryList({"[0-9]*"}), [&](const QString& process) {
        QFile file("/proc/" + process + "/status");
        // A process may end between the listing and the reading. Its status is then empty and it
        // is not counted.
        const QByteArray status = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
        return status.contains(parent)
               && (status.contains("pellora-flite") || status.contains("pellora-espeak"));
    }));
}

TEST_F(Playback, EveryWordIsSaidOnceWhateverComesBetween)
{
    open();
    speech->playFromPageStart();
    EXPECT_EQ(hearToEnd(), allOfTides);
    // Keeps the length of the undisturbed reading and empties the list, so that the second reading
    // can be measured against it.
    const qsizetype undisturbed = std::exchange(speaker->samples, {}).size();

    speech->playFromPageStart();
    // At each word the speech is paused, resumed, given a rate and given the voice it already has.
    // None of these may drop a word or say it twice.
    for (const char* word : {"pulls", "day", "Sun"}) {
        hear(word);
        speech->pauseSpeaking();
        // A paused speech still counts as speaking; only the sound has stopped.
        EXPECT_TRUE(speech->isSpeaking() && speech->isPaused() && !speaker->isSounding());
        speech->resumeSpeaking();
        speech->setSpeechRate(9);
        speech->setVoice(speech->getCurrentVoice());
    }
    EXPECT_EQ(hearToEnd(), allOfTides);
    EXPECT_NEAR(speaker->samples.size(), undisturbed, 1000) << "more than the moments before the pauses";
    // The rate of 9 asked for above arrives at the speaker as 4.
    EXPECT_EQ(speaker->speed, 4);
    EXPECT_EQ(heard.events.last(), "ended");
}

TEST_F(Playback, AnotherVoiceGoesOnFromTheSameWord)
{
    open();
    EXPECT_EQ(speech->getCurrentVoice().id(), "AVSpeechSynthesis.flite.awb");
    speech->playFromPageStart();
    hear("rises");
    // The change comes in the middle of a sentence, and the new voice has to take up the rest
    // without starting the sentence again.
    speech->setVoice(voice("espeak.gmw/en-US"));
    EXPECT_EQ(hearToEnd(), allOfTides);
}

TEST_F(Playback, SkipsGoByBlocksAcrossChaptersAlsoWhilePaused)
{
    open();
    // Set only around the first start, which then waits at the heading "Moon" without a sound.
    // Three skips from there pass the two paragraphs and reach the heading "Sun".
    speech->playbackIsInitiallyPaused(true);
    speech->playFromPageStart();
    speech->playbackIsInitiallyPaused(false);
    for (int skip = 0; skip < 3; ++skip)
        speech->skipForward();
    EXPECT_TRUE(speech->isPaused());

    speech->resumeSpeaking();
    hear("Sun");
    // A skip back goes to the block before, even from the middle of one: from "know" it leads to
    // "The moon pulls", not to "Sailors".
    speech->skipBack();
    hear("know");
    speech->skipBack();
    hear("Water");
    speech->skipForward();
    hear("Sailors");
    // Only two blocks lie before "Sailors", so the surplus skips have to stay at the first one.
    for (int skip = 0; skip < 5; ++skip)
        speech->skipBack();
    hear("Moon");
    speech->stopSpeaking();
    EXPECT_EQ(heard.text(), "Sun Sailors know The moon pulls the sea Water Sailors Moon");
    // Skipping raises no events of its own, neither while paused nor while speaking.
    EXPECT_THAT(heard.events, ElementsAre("paused", "started", "stopped"));
}

TEST_F(Playback, ItStartsAtTheWordThatWasChosenOrThePageNowInView)
{
    open();
    reader->select("twice", "Sailors know this.");
    const LXBookTextRange range = reader->heard.selection.value();
    // The range runs over a paragraph's end, and reading must stop where it stops, not at the end
    // of the chapter.
    speech->playTextRange(range);
    EXPECT_EQ(hearToEnd(), "twice a day Sailors know this");

    speech->playbackIsInitiallyPaused(true);
    speech->playFromLocation(reader->view->currentLocation());
    // The page is turned while the speech waits. As nothing has been said yet, it begins at the
    // page now shown and not at the place it was given.
    reader->nextPage();
    speech->resumeSpeaking();
    EXPECT_EQ(hearToEnd(), "Sun It helps a little too");
}

TEST_F(Playback, SimplifiedReadingLeavesOutWhatDetailedReadingPutsIntoWords)
{
    open(EpubBuilder()
             .resource("leaf.png", EpubBuilder::png())
             .chapter("Leaf",
                      R"(<p>So <math xmlns="http://www.w3.org/1998/Math/MathML"><msup><mi>x</mi><mn>2</mn>
                </msup></math> grows.<a role="doc-noteref" href="#n">7</a> See www.example.org/leaf now.</p>
                <figure><img src="leaf.png" alt="A green leaf"/><figcaption>Oak</figcaption></figure>
                <table><tr><th>Tree</th><th>Age</th></tr><tr><td>Yew</td><td>900</td></tr></table><p>Done.</p>)"));
    speech->playFromPageStart();
    // Formulas, notes, pictures and tables are put into words, and each cell follows the heading
    // of its column: "Tree Yew Age 900".
    EXPECT_EQ(hearToEnd(),
              "Leaf So x squared grows Note 7 See www example org leaf now Picture A green leaf Oak "
              "Table with 2 rows and 2 columns Tree Age Tree Yew Age 900 Done");

    speech->playFromPageStart();
    hear("So");
    // The filter is changed in mid-sentence and must hold for the rest at once. Reading goes on
    // from the current word, so "So" is heard again after the list is cleared.
    speech->setFilterOptions(LXBookSpeechFilterOptions::all(true));
    heard.words.clear();
    EXPECT_EQ(hearToEnd(), "So grows See now Done");
}

TEST_F(Playback, AClosedAnswerIsNotReadUntilItIsOpened)
{
    open(EpubBuilder().chapter("One", R"(<p>What pulls?</p><details><summary>Answer</summary>The moon.
        <details open=""><summary>More</summary><p>The sun.</p></details></details><p>Next.</p>)"));
    speech->playFromPageStart();
    // Only the summary of the closed answer is read. The inner one is marked open but is hidden
    // along with the outer.
    EXPECT_EQ(hearToEnd(), "One What pulls Answer Next");
    speech->playFromPageStart();
    hear("What");
    // Opened while the voice is still in the question, so the answer must be picked up although
    // reading began without it.
    reader->evaluate("doc.querySelector('details').open = true");
    ASSERT_TRUE(waitUntil([&] { return reader->shows("sun"); }));
    EXPECT_TRUE(hearToEnd().endsWith("What pulls Answer The moon More The sun Next"));
}

TEST_F(Playback, APdfsRunningHeadsAndFeetAreNotRead)
{
    const QTemporaryDir folder;
    PdfBuilder pdf;
    // Heads and feet differ between left and right pages and some carry the page number. The
    // sentences run on from page to page and must be joined, and the 4 in "know 4 moons." has to
    // stay although it is also the page's number.
    pdf.page("1", "Tides\nThe moon pulls the\nLow water 1")
        .page("2", "2 The Moon\nsea. Water rises\nLow water")
        .page("3", "Tides\ntwice a day. Sailors\nLow water 3")
        .page("4", "4 The Moon\nknow 4 moons.\nLow water");
    open(engine.addDownloadedFile("notes", pdf.write(folder.filePath("notes.pdf"))));
    speech->playFromPageStart();
    EXPECT_EQ(hearToEnd(), "The moon pulls the sea Water rises twice a day Sailors know 4 moons");
}

TEST_F(Playback, ATextInAnotherScriptIsHeardOrTheReaderIsToldThatNoVoiceKnowsIt)
{
    open(EpubBuilder().chapter("One", "<p>Привет мир</p><p>བོད་སྐད</p><p>Last words</p>"));
    speech->playFromPageStart();
    hear("мир");
    // The count of samples shows that the Russian words really sounded and were not just passed
    // over in silence.
    EXPECT_GT(speaker->samples.size(), 10'000);
    // The sound left over is played out within the condition, as the failure is only reported once
    // the reading gets to the Tibetan paragraph.
    ASSERT_TRUE(waitUntil([&] {
        if (speaker->isSounding())
            speaker->playUntil([&] { return !speaker->isSounding(); });
        return heard.events.contains("failed");
    }));
    EXPECT_TRUE(speech->isPaused());

    // The place is still at the paragraph that no voice can read, so it has to be skipped before
    // the speech can go on.
    speech->skipForward();
    speech->resumeSpeaking();
    EXPECT_THAT(hearToEnd().toStdString(), testing::EndsWith("Last words"));
}

TEST_F(Playback, APartInAnotherLanguageIsReadByAVoiceOfThat)
{
    // British English is left to the voice already running, so one process is enough. German needs
    // a second one beside it.
    for (const auto& [language, voices] : {std::pair("en-GB", 1), {"de", 2}}) {
        const QString part = QString("<div lang='%1'><p>Guten Tag</p></div><p>Bye</p>").arg(language);
        open(engine.addDownloadedTitle(language, EpubBuilder().chapter("One", part)));
        speech->playFromPageStart();
        EXPECT_EQ(hearToEnd(), "One Guten Tag Bye");
        EXPECT_EQ(voiceProcesses(), voices) << "flite knows no German";
    }
}

TEST_F(Playback, NoWordOfAVeryLongSentenceIsLost)
{
    const QString sentence = QString("and of the 1,200 tides ").repeated(20).trimmed();
    // Twenty repeats without a full stop make one sentence that is far longer than usual. The 400
    // dots after it must neither add a word nor swallow one, and "1,200" has to come back whole.
    open(EpubBuilder().chapter("Long", "<p>" + sentence + QString(400, '.') + "</p>"));
    speech->setVoice(voice("espeak.gmw/en-US"));
    speech->playFromPageStart();
    EXPECT_EQ(hearToEnd(), "Long " + sentence);
}

TEST_F(Playback, AVoiceRunsFromPreparingUntilTheControllerGoes)
{
    open();
    speech->setVoice(voice("espeak.gmw/en-US"));
    speech->setFilterOptions(LXBookSpeechFilterOptions::all(true));
    drainEvents();
    // Choosing a voice and a filter starts no process yet; that is left to prepare or to the first
    // reading.
    EXPECT_EQ(voiceProcesses(), 0);

    speech->prepare();
    ASSERT_TRUE(waitUntil([] { return voiceProcesses() > 0; }));
    EXPECT_FALSE(speech->isSpeaking() || speaker->isSounding());
    speech->playFromPageStart();
    hear("Moon");
    // The controller goes in the middle of a word. Its processes take a moment to end, hence the
    // wait.
    speech.reset();
    EXPECT_TRUE(waitUntil([] { return voiceProcesses() == 0; }));
}

TEST_F(Playback, ItStopsForGoodWhenTheTitleExpiresOrTheViewGoes)
{
    // Either the title expires under a living view, or the view goes while the controller lives
    // on. Both silence the speaker at once, and a later start must do nothing.
    const std::function<void()> endings[] = {[this] { reader->view->bookHasExpired(); },
                                             [this] { reader.reset(); }};
    for (const auto& end : endings) {
        open();
        speech->playFromPageStart();
        hear("moon");
        end();
        EXPECT_FALSE(speaker->isSounding());
        drainEvents();
        speech->playFromPageStart();
        EXPECT_FALSE(speech->isSpeaking());
    }
}

TEST_F(Playback, ItIsHeardThroughARealSoundServerOnceThereIsOne)
{
    // Without the fixture's speaker, the sound goes to a real server, whose address PulseAudio
    // takes from PULSE_SERVER. There is none at this path, so the first attempt fails and leaves
    // the speech paused.
    speaker.reset();
    qputenv("PULSE_SERVER", "unix:/nowhere");
    open();
    speech->setSpeechRate(3);
    speech->playFromPageStart();
    ASSERT_TRUE(waitUntil([&] { return heard.events.contains("failed"); }));
    EXPECT_TRUE(speech->isPaused());

    NullSoundServer server;
    // Goes on after the failure without a new start, now that a server is there.
    speech->resumeSpeaking();
    ASSERT_TRUE(waitUntil([&] { return heard.words.contains("rises") && server.firstSound; }));
    speech->pauseSpeaking();
    // Half a second of silence shows that the pause reached the server, and "Sun" must not have
    // been counted as heard in the meantime.
    server.awaitSilence(500ms);
    EXPECT_FALSE(heard.words.contains("Sun"));

    // Forgets the sound so far, so that firstSound can only be set again by the second voice.
    server.forget();
    speech->setVoice(voice("espeak.gmw/en-US")); // at another sample rate
    speech->resumeSpeaking();
    ASSERT_TRUE(waitUntil([&] { return !speech->isSpeaking(); }));
    EXPECT_TRUE(server.firstSound);
    // The text is complete and in order in spite of the failure, the pause and the change of
    // voice.
    EXPECT_EQ(heard.text(), allOfTides);
}

TEST_F(Playback, ASoundServerThatNeverAnswersIsGivenUp)
{
    speaker.reset();
    // It takes the connection but nothing here ever replies. Unlike a missing socket, this gives
    // no error at once, so only a time limit can end the attempt.
    QLocalServer mute;
    ASSERT_TRUE(mute.listen(QDir::home().filePath("mute")));
    qputenv("PULSE_SERVER", "unix:" + QFile::encodeName(mute.fullServerName()));
    open();
    speech->playFromPageStart();
    EXPECT_TRUE(waitUntil([&] { return heard.events.contains("failed"); }, 25s));
}

} // namespace
