/*
 * Times lookup, filling and iteration for OrderedMap against std::unordered_map, over 100,000
 * keys. Ids and Names generate the keys, and fixed shuffle seeds repeat their order in each run.
 * Lookup and iteration build their map before the timed loop, while filling builds a new one in
 * each iteration.
 */
#include <benchmark/benchmark.h>

#include <numeric>
#include <random>
#include <string>
#include <unordered_map>

#include "base/containers/ordered_map.h"

namespace rail {

namespace {

constexpr int count = 100'000;

// Record ids: the table's prefix, then a running number.
std::vector<int> Ids() {
    std::vector<int> ids(count);
    // The ids are distinct and cycle through twenty prefixes: i = 45 gives (100 + 5) * 100,000 + 2
    // = 10,500,002. The largest, 11,904,999, fits an int.
    for (int i = 0; i < count; ++i) ids[i] = (100 + i % 20) * 100'000 + i / 20;
    std::shuffle(ids.begin(), ids.end(), std::mt19937(1));
    return ids;
}

std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const int id : Ids()) names.push_back("Train/Station/" + std::to_string(id));
    return names;
}

// A map with Find has its result dereferenced; other maps go through the iterator of find. Neither
// branch checks for a miss, so the key must be present.
template <class Map, class Key>
int At(const Map& map, const Key& key) {
    if constexpr (requires { map.Find(key); }) {
        return *map.Find(key);
    } else {
        return map.find(key)->second;
    }
}

template <class Map, auto keysOf>
void LookUp(benchmark::State& state) {
    auto keys = keysOf();
    Map map;
    for (const auto& key : keys) map[key] = 1;
    // Another seed keeps the lookups from following the order of insertion.
    std::shuffle(keys.begin(), keys.end(), std::mt19937(2));
    for (auto _ : state) {
        int sum = 0;
        for (const auto& key : keys) sum += At(map, key);
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * count);
}

template <class Map>
void Fill(benchmark::State& state) {
    const std::vector<int> ids = Ids();
    for (auto _ : state) {
        // Nothing is reserved, so the time includes growing the map, and destroying it too.
        Map map;
        for (const int id : ids) map[id] = id;
        benchmark::DoNotOptimize(map);
    }
    state.SetItemsProcessed(state.iterations() * count);
}

template <class Map>
void Walk(benchmark::State& state) {
    Map map;
    for (const int id : Ids()) map[id] = id;
    for (auto _ : state) {
        std::int64_t sum = 0;
        for (const auto& [key, value] : map) sum += value;
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * count);
}

using Ours = OrderedMap<int, int>;
using OursByName = OrderedMap<std::string, int>;
using Standard = std::unordered_map<int, int>;
using StandardByName = std::unordered_map<std::string, int>;
BENCHMARK(LookUp<Ours, Ids>);
BENCHMARK(LookUp<Standard, Ids>);
BENCHMARK(LookUp<OursByName, Names>);
BENCHMARK(LookUp<StandardByName, Names>);
BENCHMARK(Fill<Ours>);
BENCHMARK(Fill<Standard>);
BENCHMARK(Walk<Ours>);
BENCHMARK(Walk<Standard>);

}  // namespace

}  // namespace rail
