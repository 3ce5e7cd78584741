#include <benchmark/benchmark.h>

#include "base/registry/class_registry.h"
#include "core/describe.h"
#include "engine/assets/text_asset.h"
#include "resources/describe.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using engine::TextAsset;

std::string PathOf(int bundle, const char* file) { return "Place/" + std::to_string(bundle) + "/" + file; }

// Each bundle holds a text asset and depends on three of the first hundred.
PackedGame::Sources Bundles(int count) {
    ClassRegistry::Get().Include(DescribeCore);
    ClassRegistry::Get().Include(DescribeResources);
    PackedGame::Sources sources;
    for (int i = 0; i < count; ++i) {
        sources[PathOf(i, "Text.txt")] = "text";
        if (i < 100) {
            sources[PathOf(i, "Icon.asset")] = R"({"class": "Engine.Sprite"})";
        } else {
            std::string links;
            for (int k = 0; k < 3; ++k) {
                links +=
                    (k > 0 ? ", " : "") + (R"({"asset": "/)" + PathOf((i * 7 + k * 31) % 100, "Icon.asset")) + "\"}";
            }
            sources[PathOf(i, "Icons.spriteatlas")] = R"({"sprites": [)" + links + "]}";
        }
    }
    return sources;
}

// Loads an asset by path, from an open bundle or with its dependencies still to be opened.
void GetRes(benchmark::State& state) {
    const bool isWarm = state.range(0) != 0;
    const PackedGame game("", Bundles(1000));
    const Object key;
    std::vector<std::string> paths;
    for (int i = 100; i < 1000; ++i) paths.push_back(PathOf(i, "Text"));
    for (const std::string& path : paths) game.resources().GetRes<TextAsset>(path, key);
    ResManager& resources = game.resources();
    std::size_t next = 0;
    for (auto _ : state) {
        if (!isWarm) {
            state.PauseTiming();
            game.bundles().BatchRelease(true, false, "");
            state.ResumeTiming();
        }
        benchmark::DoNotOptimize(resources.GetRes<TextAsset>(paths[next], key));
        next = (next + 1) % paths.size();
    }
}
BENCHMARK(GetRes)->ArgName("warm")->Arg(0)->Arg(1);

// The collection that runs every ten seconds, with 5,000 open bundles held by 20,000 objects.
void Collect(benchmark::State& state) {
    constexpr int bundles = 5000;
    const PackedGame game("", Bundles(bundles));
    const std::vector<Object> holders(20'000);
    for (std::size_t i = 0; i < holders.size(); ++i) {
        game.resources().GetRes<TextAsset>(PathOf(static_cast<int>(i) % bundles, "Text"), holders[i]);
    }
    for (auto _ : state) game.Collect();
}
BENCHMARK(Collect)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace rail
