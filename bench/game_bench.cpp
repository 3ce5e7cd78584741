#include <benchmark/benchmark.h>

#include "app/describe_all.h"
#include "base/registry/class_registry.h"

// The frame of the benchmarks of all game rooms.
int main(int count, char** arguments) {
    rail::ClassRegistry::Get().Include(rail::DescribeAll);
    benchmark::Initialize(&count, arguments);
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
    return 0;
}
