/*
 * Throws and catches an exception in each iteration, so the time covers unwinding as well as the
 * call of Trace.
 */
#include <benchmark/benchmark.h>

#include "base/error/exception.h"

namespace rail {
namespace {

// What logging an error costs.
void DescribeException(benchmark::State& state) {
    for (auto _ : state) {
        try {
            throw FormatException("a damaged line");
        } catch (const Exception& error) {
            benchmark::DoNotOptimize(error.Trace());
        }
    }
}
BENCHMARK(DescribeException);

}  // namespace
}  // namespace rail
