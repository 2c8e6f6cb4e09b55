/*
 * Runs the registered benchmarks under one QApplication and ends with a failure code if one of
 * them broke off.
 */
#include "support/FigureReporter.h"
#include "support/TestEnvironment.h"

#include <QApplication>

int main(int argc, char** argv)
{
    // Takes the benchmark flags out of argv, so QApplication sees only what is left.
    benchmark::Initialize(&argc, argv);
    const TestEnvironment environment;

    // Nothing but the figures is printed.
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + " --log-level=3");
    // Drops Qt messages of each type but the fatal one.
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext&, const QString& message) {
        if (type == QtFatalMsg)
            std::fprintf(stderr, "%s\n", qPrintable(message));
    });

    const QApplication application(argc, argv);
    FigureReporter reporter;
    benchmark::RunSpecifiedBenchmarks(&reporter);
    return reporter.hasFailures() ? EXIT_FAILURE : EXIT_SUCCESS;
}
