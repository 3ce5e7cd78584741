/*
 * Compares Seq and vj::Map with the standard containers, and with Lua tables, on the same jobs:
 * appending, indexing, sorting, and filling and reading a map. Each iteration handles 100,000
 * items, and Finish reports the rate from that number. The C++ runs take their input from Numbers
 * where they need one, built before timing starts. LuaTable instead loads a script that makes its
 * own numbers, then times calls to one of its global functions.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <unordered_map>
#include <vector>

#include "engine/lua/call.h"
#include "engine/lua/environment.h"
#include "script/containers/event_map.h"
#include "script/containers/seq.h"

namespace rail {

namespace {

// The Lua script below has its own 100000, which must change together with this, because Finish
// uses this one for both.
constexpr int count = 100'000;

// The fixed seed gives each benchmark the same numbers. The generator yields 32 bits, and the
// shift by one leaves 0 to 2^31 - 1, which fits a non-negative int.
std::vector<int> Numbers() {
    std::vector<int> numbers(count);
    std::mt19937 random(1);
    for (int& number : numbers) number = static_cast<int>(random() >> 1);
    return numbers;
}

void Finish(benchmark::State& state) { state.SetItemsProcessed(state.iterations() * count); }

void PushSeq(benchmark::State& state) {
    for (auto _ : state) {
        as3r::Seq<int> seq;
        for (int i = 0; i < count; ++i) seq.push(i);
        benchmark::DoNotOptimize(seq.Last());
    }
    Finish(state);
}
void PushVector(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<int> list;
        for (int i = 0; i < count; ++i) list.push_back(i);
        benchmark::DoNotOptimize(list.back());
    }
    Finish(state);
}

// Random access, as the script machine reads its variables.
template <class List>
void Index(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    const List list(numbers);
    for (auto _ : state) {
        int at = 0, sum = 0;
        for (int i = 0; i < count; ++i) {
            // Since 4999 is 999 modulo 1000, this steps back by one and wraps: 999, 998, 997 and
            // so on. Only the first 1,000 items are read, and each index depends on the one
            // before.
            at = (at + 4999) % 1000;
            sum += list[at];
        }
        benchmark::DoNotOptimize(sum);
    }
    Finish(state);
}

// Gives -1, 0 or 1: Compare(2, 5) is 0 - 1 = -1. The Seq sorts take this result as it is, while
// the standard ones need a yes or no and test it for being below 0.
int Compare(int a, int b) { return (a > b) - (a < b); }

void SortSeq(benchmark::State& state) {
    const as3r::Seq<int> numbers = Numbers();
    // The source is const, so the sorted result is a separate value and the next iteration starts
    // from unsorted numbers again.
    for (auto _ : state) benchmark::DoNotOptimize(numbers.SortBy([](int a, int b) { return Compare(a, b); }).First());
    Finish(state);
}
void SortSeqStable(benchmark::State& state) {
    const as3r::Seq<int> numbers = Numbers();
    for (auto _ : state) {
        // The sort works in place, so it needs a new copy each time; otherwise all iterations but
        // the first would sort a sorted list. The copy is timed, as it is in the vector versions.
        as3r::Seq<int> sorted = numbers;
        sorted.sort([](int a, int b) { return Compare(a, b); });
        benchmark::DoNotOptimize(sorted.First());
    }
    Finish(state);
}
void SortVector(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    for (auto _ : state) {
        std::vector<int> sorted = numbers;
        std::sort(sorted.begin(), sorted.end(), [](int a, int b) { return Compare(a, b) < 0; });
        benchmark::DoNotOptimize(sorted.front());
    }
    Finish(state);
}
void SortVectorStable(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    for (auto _ : state) {
        std::vector<int> sorted = numbers;
        std::stable_sort(sorted.begin(), sorted.end(), [](int a, int b) { return Compare(a, b) < 0; });
        benchmark::DoNotOptimize(sorted.front());
    }
    Finish(state);
}

void FillAndReadMap(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    vj::Map<int, int> map;  // reused, since allocation would dominate
    for (auto _ : state) {
        // Emptied first, so that the fill inserts keys again and doesn't merely overwrite them.
        map.Clear();
        for (const int number : numbers) map.SetItem(number, number);
        // 64 bits, since 100,000 values of up to 2^31 can add up to about 2 * 10^14.
        std::int64_t sum = 0;
        for (const int number : numbers) sum += map[number];
        benchmark::DoNotOptimize(sum);
    }
    Finish(state);
}
void FillAndReadUnorderedMap(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    std::unordered_map<int, int> map;
    for (auto _ : state) {
        map.clear();
        for (const int number : numbers) map[number] = number;
        std::int64_t sum = 0;
        // The lookup can't miss, because the loop above has just stored each number. A duplicate
        // is harmless too, as it maps to the same value.
        for (const int number : numbers) sum += map.find(number)->second;
        benchmark::DoNotOptimize(sum);
    }
    Finish(state);
}

// The same work in Lua, with tables as lists.
constexpr const char* script = R"(
    local count, numbers = 100000, {}
    for i = 1, count do numbers[i] = math.random(0, 0x7FFFFFFF) end
    function Push() local list = {}; for i = 1, count do list[i] = i end; return #list end
    function Index()
        local at, sum = 0, 0
        for i = 1, count do at = (at + 4999) % 1000; sum = sum + numbers[at + 1] end
        return sum
    end
    function Sort() local list = table.move(numbers, 1, count, 1, {}); table.sort(list); return list[1] end
)";

// Loading the script and finding the function happen before the loop. An iteration is a single
// call from C++, whose cost is spread over the 100,000 items handled inside Lua.
void LuaTable(benchmark::State& state, const char* name) {
    engine::LuaEnvironment lua;
    lua.DoString(script);
    engine::LuaCall<std::int64_t()> call(name);
    call.Bind(lua.Global()->GetFunction(name));
    for (auto _ : state) benchmark::DoNotOptimize(call());
    Finish(state);
}

// Rivals for the same job are registered next to each other, so their rows can be read together.
BENCHMARK(PushSeq);
BENCHMARK(PushVector);
BENCHMARK_CAPTURE(LuaTable, push, "Push");
BENCHMARK(Index<as3r::Seq<int>>);
BENCHMARK(Index<std::vector<int>>);
BENCHMARK_CAPTURE(LuaTable, index, "Index");
BENCHMARK(SortSeq);
BENCHMARK(SortVector);
BENCHMARK_CAPTURE(LuaTable, sort, "Sort");
BENCHMARK(SortSeqStable);
BENCHMARK(SortVectorStable);
BENCHMARK(FillAndReadMap);
BENCHMARK(FillAndReadUnorderedMap);

}  // namespace

}  // namespace rail
