/*
 * Measures speech by what reaches a sound server: the time to the first sound, the time to silence
 * after a pause, how closely the mark on the page keeps to its word, and the processor time that
 * speaking takes. Listening opens a long title with a speech controller and a server that notes
 * when sound was first and last heard. The timings use those notes and not the moment a poll sees
 * them. The server's notes must be forgotten before each new measurement, or an old sound would
 * answer for the new one.
 */
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/NullSoundServer.h"
#include "praxion/view/support/SpeechRecorder.h"
#include "praxion/view/support/TestEpubReader.h"

#include <QTest>
#include <benchmark/benchmark.h>

#include <unistd.h>

namespace {

using Clock = NullSoundServer::Clock;
using Seconds = std::chrono::duration<double>;

constexpr int tries = 5;

/// A title with its player open, and a real sound server.
struct Listening
{
    // The voice has to be among those listed, since the result of the search is dereferenced as it
    // is.
    explicit Listening(const QString& voiceId = "flite.awb")
    {
        const QList<LXSpeechVoice> voices = speech->listAvailableVoices();
        speech->setVoice(*std::ranges::find(voices, voiceId, &LXSpeechVoice::voiceId));
        speech->setDelegate(&heard);
        speech->setAutomaticallyScroll(true);
    }

    void playToFirstSound()
    {
        // Before playing, so that firstSound can only come from this start.
        server.forget();
        speech->playFromPageStart();
        TestReader::require([this] { return server.firstSound.has_value(); }, "a sound");
    }

    static EpubBuilder title()
    {
        const QString text =
            "<p>Every living thing depends on the energy that arrives from the sun each day. "
            "Plants catch a little of it, and pass that on to the animals that eat them.</p>";
        return EpubBuilder().chapter("All of the energy in a forest or a pond was once sunlight",
                                     text.repeated(200));
    }

    NullSoundServer server;
    TestEngine engine;
    TestEpubReader reader{engine.addDownloadedTitle("energy", title())};
    // Declared before the controller, which holds a pointer to it as its delegate and is destroyed
    // first.
    SpeechRecorder heard;
    std::unique_ptr<LXBookSpeechController> speech = reader.view->createSpeechController();
};

// With isPrepared false, the time includes whatever prepare() would have done ahead of it.
void playToFirstSound(benchmark::State& state, const char* voiceId, bool isPrepared, const char* label)
{
    Listening listening(voiceId);
    for (auto _ : state) {
        listening.speech->stopSpeaking();
        if (isPrepared)
            listening.speech->prepare();
        // Sound may still be on its way after the stop. Half a second of silence keeps it from
        // being taken for the new one.
        listening.server.awaitSilence(500ms);
        const auto start = Clock::now();
        listening.playToFirstSound();
        state.SetIterationTime(Seconds(*listening.server.firstSound - start).count());
    }
    state.SetLabel(label);
}

void pauseToSilence(benchmark::State& state)
{
    Listening listening;
    for (auto _ : state) {
        listening.playToFirstSound();
        QTest::qWait(500);
        const auto start = Clock::now();
        listening.speech->pauseSpeaking();
        listening.server.awaitSilence(300ms);
        // Counts up to the last sound, so the 300 ms needed to be sure of the silence are not
        // included. If the last sound came before the pause, the difference is negative and
        // becomes 0; 80 ms after it gives 0.08.
        state.SetIterationTime(std::max(0.0, Seconds(*listening.server.lastSound - start).count()));
    }
    state.SetLabel("target: 100 ms");
}

/// Of the word that ends a silence, since only its start can be told from the sound.
void markToItsWord(benchmark::State& state)
{
    Listening listening;
    const LXBookLocation start = listening.reader.view->currentLocation();
    for (auto _ : state) {
        listening.speech->stopSpeaking();
        listening.reader.go(start); // or else it would play on from where it stopped
        listening.playToFirstSound();
        // Waits for a gap in the speech. With the notes cleared right after it, the next first
        // sound is the start of the word that ends the gap.
        listening.server.awaitSilence(400ms);
        listening.server.forget();
        // Counted during the gap, so that one more word means the one about to be spoken.
        const qsizetype count = listening.heard.words.size();
        TestReader::require([&] { return listening.heard.words.size() > count; }, "the next word");
        listening.reader.evaluate("return 0"); // answered once the page has drawn the mark
        const auto marked = Clock::now();
        TestReader::require([&] { return listening.server.firstSound.has_value(); }, "its sound");
        // The mark may come before or after the sound, and 30 ms either way counts as 30 ms.
        state.SetIterationTime(std::abs(Seconds(marked - *listening.server.firstSound).count()));
    }
    state.SetLabel("target: 100 ms");
}

/// What a process and all below it have used, but for the sound server and its listener.
double processorSeconds(const QString& process)
{
    const auto read = [](const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    const QByteArray stat = read("/proc/" + process + "/stat");
    // Returning here leaves out the children of these processes as well.
    if (stat.contains("(pulseaudio)") || stat.contains("(parec)"))
        return 0;
    constexpr int userTime = 11, systemTime = 12;
    // A process name may contain spaces and brackets, so the split starts after the last closing
    // one. In "12 (my app) S 1" the state S is then field 0 and the parent's id field 1.
    const QByteArrayList fields = stat.mid(stat.lastIndexOf(')') + 2).split(' ');
    // The fields count clock ticks: at 100 a second, 250 ticks are 2.5 seconds. A process that has
    // ended gives empty fields, which count as 0.
    double seconds =
        (fields.value(userTime).toDouble() + fields.value(systemTime).toDouble()) / sysconf(_SC_CLK_TCK);
    for (const QString& other : QDir("/proc").entryList({"[0-9]*"})) {
        // The tab and the line break enclose the whole number, so parent 12 does not match 123.
        if (read("/proc/" + other + "/status").contains("PPid:\t" + process.toLatin1() + '\n'))
            seconds += processorSeconds(other);
    }
    return seconds;
}

void shareOfACoreWhileSpeaking(benchmark::State& state)
{
    constexpr auto length = 10s;
    // Runs an event loop and does not sleep, so the application goes on working while it speaks.
    const auto listenFor = [](std::chrono::milliseconds time) {
        QEventLoop loop;
        QTimer::singleShot(time, &loop, &QEventLoop::quit);
        loop.exec();
    };
    const QString self = QString::number(QCoreApplication::applicationPid());
    Listening listening;
    listening.playToFirstSound();
    listening.server.stopListening();
    // Lets the start of the speech pass, so the figure is for steady speaking.
    listenFor(2s);
    for (auto _ : state) {
        const double before = processorSeconds(self);
        listenFor(length);
        // Processor time over elapsed time: 0.8 seconds used in 10 is 8 %. Work on several cores
        // adds up and could pass 100.
        state.counters["%"] = 100 * (processorSeconds(self) - before) / Seconds(length).count();
    }
    state.SetLabel("target: 10 %");
}

void timed(benchmark::internal::Benchmark* benchmark)
{
    // Manual time, because the iterations also include stopping, waiting for silence and starting
    // again.
    benchmark->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(tries);
}

BENCHMARK_CAPTURE(playToFirstSound, deviceVoice, "flite.awb", true, "target: 150 ms")->Apply(timed);
BENCHMARK_CAPTURE(playToFirstSound, deviceVoiceAtANewPlace, "flite.awb", false, "target: 150 ms")
    ->Apply(timed);
BENCHMARK_CAPTURE(playToFirstSound, serviceVoiceAtANewPlace, "flite.rms", false, "target: 300 ms")
    ->Apply(timed);
BENCHMARK(pauseToSilence)->Apply(timed);
BENCHMARK(markToItsWord)->Apply(timed);
// Not given to timed(), as its result is the counter and not the length of the iteration.
BENCHMARK(shareOfACoreWhileSpeaking)->Iterations(1);

} // namespace
