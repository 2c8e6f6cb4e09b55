#pragma once

#include <benchmark/benchmark.h>

/// Prints one line for each benchmark: its figure beside the target that its label names. A label such as
/// "target: 50 ms" is held against the time; one with another unit, such as "target: 150 MB", against the
/// counter named after that unit. Owned by `main`.
class FigureReporter : public benchmark::BenchmarkReporter
{
public:
    bool ReportContext(const Context&) override { return true; }
    void ReportRuns(const std::vector<Run>& runs) override;

    /// Whether a benchmark broke off. A missed target is only shown, since it depends on the machine.
    bool hasFailures() const { return m_hasFailures; }

private:
    bool m_hasFailures = false;
};

/// Marks the benchmark as skipped, and answers true, unless PELLORA_TEST_BOOKS is set.
bool skipWithoutTestBooks(benchmark::State& state);
