/*
 * Turns each finished run into one line of text and remembers whether one of them failed. A label
 * with a number and a unit is split into target and unit, the unit picks the figure, and the two
 * are compared; another label is printed as it is, after the counters. A run without the test
 * books counts as skipped, not failed.
 */
#include "support/FigureReporter.h"

#include "support/TestEnvironment.h"

#include <QRegularExpression>

namespace {

using Run = benchmark::BenchmarkReporter::Run;

constexpr auto noTestBooks = "PELLORA_TEST_BOOKS is not set";

QString amount(double value, const QString& unit)
{
    // Fewer decimals as the value grows: 0.42 stays 0.42, 4.26 becomes 4.3 and 42.6 becomes 43.
    return QString::number(value, 'f', value < 1 ? 2 : value < 10 ? 1 : 0) + ' ' + unit;
}

QString nameOf(const Run& run)
{
    return QString::fromStdString(run.run_name.function_name + ' ' + run.run_name.args);
}

// The counter named by except is left out, since resultOf already shows it as the main figure.
QString countersOf(const Run& run, const QString& except = {})
{
    QStringList counters;
    for (const auto& [name, counter] : run.counters) {
        if (name != except.toStdString())
            counters << QString("%1 %2").arg(name.c_str()).arg(std::round(counter.value * 10) / 10);
    }
    return counters.join(", ");
}

double figureOf(const Run& run, const QString& unit)
{
    // The accumulated time is in seconds over the whole run: 0.1 s for 20 iterations gives 0.005
    // s, shown as 5 ms.
    const double seconds = run.real_accumulated_time / double(run.iterations);
    if (unit == "ms" || unit == "s")
        return unit == "s" ? seconds : seconds * 1000;
    // Throws std::out_of_range if the benchmark set no counter named after the unit of its label.
    return run.counters.at(unit.toStdString()).value;
}

QString resultOf(const Run& run)
{
    const QString label = QString::fromStdString(run.report_label);
    const auto target = QRegularExpression(R"(^target: ([\d.]+) (\S+))").match(label);
    if (!target.hasMatch())
        return QString("%1 (%2)").arg(countersOf(run), label);

    const QString unit = target.captured(2);
    const double figure = figureOf(run, unit);
    return QString("%1   %2 %3 %4")
        .arg(amount(figure, unit), 8)
        .arg(label, -15)
        .arg(figure <= target.captured(1).toDouble() ? "met" : "MISSED", -7)
        .arg(countersOf(run, unit));
}

} // namespace

void FigureReporter::ReportRuns(const std::vector<Run>& runs)
{
    for (const Run& run : runs) {
        // Compares the text of the message, so a skip has to use exactly noTestBooks to be told
        // from a failure.
        const bool hasFailed = run.error_occurred && run.error_message != noTestBooks;
        m_hasFailures |= hasFailed;
        const QString result =
            run.error_occurred ? (hasFailed ? "FAILED: " : "skipped: ") + QString(run.error_message.c_str())
                               : resultOf(run);
        GetOutputStream() << QString("%1 %2").arg(nameOf(run), -36).arg(result).trimmed().toStdString()
                          << std::endl;
    }
}

bool skipWithoutTestBooks(benchmark::State& state)
{
    if (testBookPath().isEmpty())
        state.SkipWithError(noTestBooks);
    // Also true if the state was already marked with another error.
    return state.error_occurred();
}
