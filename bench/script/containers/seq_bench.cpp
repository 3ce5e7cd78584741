#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>
#include <unordered_map>
#include <vector>

#include "script/containers/event_map.h"
#include "script/containers/seq.h"

namespace rail {

namespace {

constexpr int count = 100'000;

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

// Here and there, as a script machine reads its variables.
template <class List>
void Index(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    const List list(numbers);
    for (auto _ : state) {
        int at = 0, sum = 0;
        for (int i = 0; i < count; ++i) {
            at = (at + 4999) % 1000;
            sum += list[at];
        }
        benchmark::DoNotOptimize(sum);
    }
    Finish(state);
}

int Compare(int a, int b) { return (a > b) - (a < b); }

void SortSeq(benchmark::State& state) {
    const as3r::Seq<int> numbers = Numbers();
    for (auto _ : state) benchmark::DoNotOptimize(numbers.SortBy([](int a, int b) { return Compare(a, b); }).First());
    Finish(state);
}
void SortSeqStable(benchmark::State& state) {
    const as3r::Seq<int> numbers = Numbers();
    for (auto _ : state) {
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
    for (auto _ : state) {
        vj::Map<int, int> map;
        for (const int number : numbers) map.SetItem(number, number);
        std::int64_t sum = 0;
        for (const int number : numbers) sum += map[number];
        benchmark::DoNotOptimize(sum);
    }
    Finish(state);
}
void FillAndReadUnorderedMap(benchmark::State& state) {
    const std::vector<int> numbers = Numbers();
    for (auto _ : state) {
        std::unordered_map<int, int> map;
        for (const int number : numbers) map[number] = number;
        std::int64_t sum = 0;
        for (const int number : numbers) sum += map.find(number)->second;
        benchmark::DoNotOptimize(sum);
    }
    Finish(state);
}

BENCHMARK(PushSeq);
BENCHMARK(PushVector);
BENCHMARK(Index<as3r::Seq<int>>);
BENCHMARK(Index<std::vector<int>>);
BENCHMARK(SortSeq);
BENCHMARK(SortVector);
BENCHMARK(SortSeqStable);
BENCHMARK(SortVectorStable);
BENCHMARK(FillAndReadMap);
BENCHMARK(FillAndReadUnorderedMap);

}  // namespace

}  // namespace rail
