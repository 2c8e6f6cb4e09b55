/*
 * Starts the built executable on a virtual screen as a signed-in student would, and reports how
 * soon it paints, how much memory it holds and how busy it is at rest. Student prepares the
 * folders and the library through a TestEngine; launch() then runs the program inside
 * engine.restart() and calls back while it is up. Times run from just before the process is
 * created until the watched pixels match. Memory and load are read from the running program within
 * the callback, after a wait for it to settle.
 */
#include "app/DefaultViewerOffer.h"
#include "app/RunningProgram.h"
#include "app/VirtualScreen.h"
#include "core/JSONAppConfiguration.h"
#include "platform/AppFolders.h"
#include "platform/UserDefaults.h"
#include "praxion/support/TestEngine.h"
#include "support/FigureReporter.h"
#include "support/TestEnvironment.h"

#include <QElapsedTimer>
#include <QTest>

// These figures are taken from the executable itself, from outside.

namespace {

/// Long enough for the waits of start-up, the covers, and the delayed work of a title that has just opened.
constexpr int settlingMilliseconds = 5'000;
// The span over which the load is averaged.
constexpr int restMilliseconds = 20'000;

/// The home folder of a student who is signed in and has the sample titles.
struct Student
{
    Student()
    {
        // The folders are emptied and set while the engine is down, so that signing in and
        // refreshing below already work on the ones that the executable will open.
        engine.restart([this] {
            QDir(AppFolders::data()).removeRecursively();
            engine.config().dataFolder = AppFolders::data();
            engine.config().cacheFolder = AppFolders::cache();
        });
        // Set before any launch, so that the program finds the offer already answered.
        UserDefaults::set(DefaultViewerOffer::answeredKey, true);
        engine.signIn();
        await(PraxionLibraryService().refresh());
    }

    /// Leaves the folders to the executable until `use` returns.
    void launch(const QStringList& arguments, const std::function<void(const RunningProgram&)>& use)
    {
        engine.restart([&] {
            // A window left from the launch before would satisfy showsAnything() at once and give
            // a time near zero, so the screen has to be blank first.
            require([&] { return !screen.showsAnything(); });
            // Started before the RunningProgram is constructed, so that creating the process
            // counts. That temporary lives to the end of the next statement: the program quits
            // once `use` has returned, and before this callback does.
            sinceLaunch.start();
            use(RunningProgram(screen.display(), engine.publisher().url(), arguments));
        });
    }

    /// The large textbook's first page has a magenta block.
    void readLargeTextbook(const std::function<void(const RunningProgram&)>& use)
    {
        const QString file = testBookPath("large-textbook.epub");
        await(TestEngine::download(engine.addTitleFile("large", file))
                  ->search("photosynthesis", LXSearchOptionEnum::Content)); // so that indexing is over
        launch({"pellora://books/large"}, [&](const RunningProgram& program) {
            // Any window would satisfy showsAnything(); this colour shows that the page itself has
            // been drawn.
            require([&] { return screen.shows(qRgb(255, 0, 255)); });
            QTest::qWait(settlingMilliseconds);
            use(program);
        });
    }

    static void require(const std::function<bool()>& condition)
    {
        // waitUntil() returns false when it gives up. Throwing keeps a failed start from being
        // recorded as a time.
        if (!waitUntil(condition))
            throw std::runtime_error("The screen did not show what was awaited");
    }

    VirtualScreen screen;
    TestEngine engine{{.signedIn = false,
                       .samples = TestPublisher::Samples::Included,
                       .appConfig = std::make_shared<JSONAppConfiguration>()}};
    QElapsedTimer sinceLaunch;
};

void launchToFirstWindow(benchmark::State& state)
{
    state.SetLabel("target: 400 ms");
    Student student;
    // Launches and quits the program once. A reading of 385 ms is returned as 0.385, because
    // SetIterationTime() takes seconds.
    const auto secondsToFirstWindow = [&] {
        double seconds = 0;
        student.launch({}, [&](const RunningProgram&) {
            Student::require([&] { return student.screen.showsAnything(); });
            seconds = double(student.sinceLaunch.elapsed()) / 1000;
        });
        return seconds;
    };
    state.counters["first launch in ms"] = 1000 * secondsToFirstWindow(); // fills the caches
    for (auto _ : state)
        state.SetIterationTime(secondsToFirstWindow());
}

void launchToReopenedPage(benchmark::State& state)
{
    state.SetLabel("target: 2250 ms");
    if (skipWithoutTestBooks(state))
        return;
    Student student;
    // An untimed launch that opens the title and quits. The launches below pass no arguments, so
    // the page they show is the one that the program reopens by itself.
    student.readLargeTextbook([](const RunningProgram&) {});
    for (auto _ : state) {
        student.launch({}, [&](const RunningProgram&) {
            Student::require([&] { return student.screen.shows(qRgb(255, 0, 255)); });
            state.SetIterationTime(double(student.sinceLaunch.elapsed()) / 1000);
        });
    }
}

void memoryOfTheLibrary(benchmark::State& state)
{
    state.SetLabel("target: 150 MB");
    for (auto _ : state) {
        // The temporary Student lasts until launch() has returned, so each iteration starts with a
        // newly prepared home folder.
        Student().launch({}, [&](const RunningProgram& program) {
            QTest::qWait(settlingMilliseconds);
            // The decoders of covers that were not in the cache end once they have been idle for a while.
            if (!waitUntil([&] { return program.processes().size() == 1; }))
                state.SkipWithError(qPrintable("it keeps running " + program.processes().join(", ")));
            state.counters["MB"] = program.megabytes();
        });
    }
}

void memoryWithATitleOpen(benchmark::State& state)
{
    state.SetLabel("target: 300 MB");
    if (skipWithoutTestBooks(state))
        return;
    for (auto _ : state) {
        Student().readLargeTextbook([&](const RunningProgram& program) {
            state.counters["MB"] = program.megabytes();
            state.counters["processes"] = double(program.processes().size());
        });
    }
}

void loadAtRestWithATitleOpen(benchmark::State& state)
{
    state.SetLabel("target: 1 %");
    if (skipWithoutTestBooks(state))
        return;
    for (auto _ : state) {
        Student().readLargeTextbook([&](const RunningProgram& program) {
            // readLargeTextbook() has waited once already, so ten seconds pass between the first
            // sight of the page and the first reading.
            QTest::qWait(settlingMilliseconds);
            const double before = program.cpuSeconds();
            QTest::qWait(restMilliseconds);
            // The difference leaves out the work of start-up: 0.2 s of processor time within 20 s
            // gives 1 %. The seconds are summed over processes, so several busy cores can give
            // more than 100.
            state.counters["%"] = 100 * (program.cpuSeconds() - before) / (restMilliseconds / 1000.0);
        });
    }
}

} // namespace

// With manual time only the values passed to SetIterationTime() count, which leaves out preparing
// the student and quitting the program.
BENCHMARK(launchToFirstWindow)->UseManualTime()->Iterations(8);
BENCHMARK(launchToReopenedPage)->UseManualTime()->Iterations(4);
// The counters are assigned, not added up, so a further iteration would replace the figure of the
// one before.
BENCHMARK(memoryOfTheLibrary)->Iterations(1);
BENCHMARK(memoryWithATitleOpen)->Iterations(1);
BENCHMARK(loadAtRestWithATitleOpen)->Iterations(1);
