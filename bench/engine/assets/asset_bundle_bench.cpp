/*
 * Times opening an asset bundle and loading single assets from it, with a plain file read as a
 * yardstick. Bundle writes a real bundle file into a temporary folder, with a prefab, a mesh and a
 * text for each number. OpenBundle opens and unloads that file; ReadAsset loads one asset from it,
 * either again from a bundle that stays open or from one opened afresh for each pass.
 */
#include <benchmark/benchmark.h>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/text_asset.h"
#include "engine/describe.h"
#include "engine/platform/files.h"
#include "engine/render/mesh.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// The lamp itself counts as an object too, so LampTree(10) describes 11.
std::string LampTree(int children) {
    std::string tree = R"({"name": "Lamp", "components": [{"class": "Transform", "localPosition": [1, 2, 3]}],
                           "children": [)";
    for (int i = 0; i < children; ++i) {
        tree += std::string(i == 0 ? "" : ",") + R"({"name": "Part", "layer": "UI", "components": [
            {"class": "Transform", "localPosition": [0.5, 1, 0], "localScale": [2, 2, 2]}]})";
    }
    return tree + "]}";
}

std::string MeshTree(int vertices) {
    std::string tree = R"({"vertices": [)";
    // Vertex i lies at (i, 0.25, -1.5), so no two are equal.
    for (int i = 0; i < vertices; ++i) tree += (i == 0 ? "[" : ",[") + std::to_string(i) + ", 0.25, -1.5]";
    return tree + "]}";
}

struct Bundle {
    explicit Bundle(int files) {
        ClassRegistry::Get().Include(DescribeEngine);
        BundleContent content{.name = "bench"};
        for (int i = 0; i < files; ++i) {
            const std::string name = "street/thing" + std::to_string(i);
            content.files.push_back({name + ".prefab", {"Engine.GameObject"}, LampTree(10)});
            content.files.push_back({name + ".mesh", {"Engine.Mesh"}, MeshTree(1000)});
            content.files.push_back({name + ".txt", {"Engine.TextAsset"}, std::string(10'000, 'x')});
        }
        WriteBundle(path, content);
    }

    // These members are ready before the constructor's body writes the file. folder must stay
    // declared before path, which is built from it.
    HeadlessApp app;
    TempFolder folder;
    const std::string path = folder / "bench";
};

void OpenBundle(benchmark::State& state) {
    const Bundle bundle(static_cast<int>(state.range(0)));
    for (auto _ : state) AssetBundle::LoadFromFile(bundle.path)->Unload(true);
}
// The argument counts groups of three, so the largest bundle holds 3000 files.
BENCHMARK(OpenBundle)->Arg(1)->Arg(10)->Arg(1000);

// The baseline for the assets below: reading from the disk cache.
void ReadPlainFile(benchmark::State& state) {
    const TempFolder folder;
    Files::Write(folder / "a.txt", std::string(10'000, 'x'));
    for (auto _ : state) benchmark::DoNotOptimize(Files::Read(folder / "a.txt"));
}
BENCHMARK(ReadPlainFile);

// A text of 10 KB, a template of 11 objects, a mesh of 1000 vertices.
template <class T>
void ReadAsset(benchmark::State& state) {
    const bool isWarm = state.range(0) != 0;
    const Bundle files(100);
    AssetBundle* bundle = AssetBundle::LoadFromFile(files.path);
    for (auto _ : state) {
        // The bundle holds thing50 as prefab, mesh and text, so the type T tells which of them is
        // meant.
        benchmark::DoNotOptimize(bundle->LoadAsset<T>("thing50"));
        // A warm pass keeps the bundle open, so later passes ask for an asset that was loaded
        // before.
        if (isWarm) continue;
        // A cold pass unloads the bundle with its assets and opens it again, off the clock, so
        // that the next load starts from the file.
        state.PauseTiming();
        bundle->Unload(true);
        bundle = AssetBundle::LoadFromFile(files.path);
        state.ResumeTiming();
    }
}
BENCHMARK_TEMPLATE(ReadAsset, TextAsset)->ArgName("warm")->Arg(0)->Arg(1);
BENCHMARK_TEMPLATE(ReadAsset, GameObject)->ArgName("warm")->Arg(0)->Arg(1);
BENCHMARK_TEMPLATE(ReadAsset, Mesh)->ArgName("warm")->Arg(0);

}  // namespace
}  // namespace rail::engine
