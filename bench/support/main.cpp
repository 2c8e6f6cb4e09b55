#include "support/TestEnvironment.h"

#include <QApplication>
#include <benchmark/benchmark.h>

int main(int argc, char** argv)
{
    benchmark::Initialize(&argc, argv);
    const TestEnvironment environment;
    const QApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
