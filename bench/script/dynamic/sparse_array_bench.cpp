/*
 * Runs pushing, indexing and sorting on AS3Array and on std::vector<Value>, with 10,000 integers
 * each. Indexing and sorting begin with the same shuffled values, prepared before the timed loop.
 * The array is also indexed in its sparse form and sorted under two different options, selected by
 * the benchmark argument.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <vector>

#include "base/value/conversion.h"
#include "script/dynamic/sparse_array.h"

// The script array compared with a vector of the same values.
namespace rail::as3r {
namespace {

constexpr std::int32_t count = 10'000;

void PushVectorOfValues(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<Value> vector;
        for (std::int32_t i = 0; i < count; ++i) vector.emplace_back(i);
        benchmark::DoNotOptimize(vector.data());
    }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(PushVectorOfValues);

void PushArray(benchmark::State& state) {
    for (auto _ : state) {
        AS3Array array;
        for (std::int32_t i = 0; i < count; ++i) array.Add(i);
        benchmark::DoNotOptimize(array.Length());
    }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(PushArray);

// A permutation of 0 to 9,999 without duplicates. The constant seed gives the vector and the array
// the same order, so their sums agree as well: 9,999 * 10,000 / 2 = 49,995,000.
std::vector<Value> Shuffled() {
    std::vector<Value> values;
    for (std::int32_t i = 0; i < count; ++i) values.emplace_back(i);
    std::shuffle(values.begin(), values.end(), std::mt19937(1));
    return values;
}

void IndexVectorOfValues(benchmark::State& state) {
    const std::vector<Value> vector = Shuffled();
    for (auto _ : state) {
        std::int64_t sum = 0;
        for (std::int32_t i = 0; i < count; ++i) sum += vector[i].Integer();
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(IndexVectorOfValues);

void IndexArray(benchmark::State& state) {
    AS3Array array(Shuffled());
    // Index -1 lies outside the 0 to 9,999 that the loop reads, so both forms do the same reads
    // and reach the same sum.
    if (state.range(0) != 0) array.SetAt(-1, 0);  // forces the sparse representation
    for (auto _ : state) {
        std::int64_t sum = 0;
        for (std::int32_t i = 0; i < count; ++i) sum += array[i].Integer();
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(IndexArray)->ArgName("sparse")->Arg(0)->Arg(1);

void SortVectorOfValues(benchmark::State& state) {
    const std::vector<Value> values = Shuffled();
    for (auto _ : state) {
        // Sorting is in place, so each iteration copies the shuffled values first. SortArray
        // likewise builds its array inside the loop, so both times include a copy.
        std::vector<Value> vector = values;
        // The empty braces choose the default less-than, and the lambda is the projection: values
        // are compared by their ToReal result, which is worked out again for each comparison.
        std::ranges::sort(vector, {}, [](const Value& value) { return ToReal(value); });
        benchmark::DoNotOptimize(vector.data());
    }
}
BENCHMARK(SortVectorOfValues)->Unit(benchmark::kMillisecond);

void SortArray(benchmark::State& state) {
    const std::vector<Value> values = Shuffled();
    for (auto _ : state) {
        AS3Array array(values);
        array.sort(static_cast<std::int32_t>(state.range(0)));
        benchmark::DoNotOptimize(array.Length());
    }
}
// The options are tried singly, not combined. NUMERIC is the one to set beside the vector, which
// is ordered by number.
BENCHMARK(SortArray)
    ->ArgName("options")
    ->Arg(AS3Array::NUMERIC)
    ->Arg(AS3Array::DESCENDING)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::as3r
