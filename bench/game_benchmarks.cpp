/*
 * Runs the registered benchmarks with console logging silenced and the classes described first,
 * and returns 1 without running them when an argument isn't recognized.
 */
#include <benchmark/benchmark.h>

#include "app/describe_all.h"
#include "base/registry/class_registry.h"
#include "engine/log/console.h"

// The main function of the game rooms' benchmarks.
int main(int count, char** arguments) {
    rail::engine::SetConsoleLog(rail::engine::ConsoleLog::Nothing);
    rail::ClassRegistry::Get().Include(rail::DescribeAll);
    benchmark::Initialize(&count, arguments);
    if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 1;
    benchmark::RunSpecifiedBenchmarks();
    return 0;
}
