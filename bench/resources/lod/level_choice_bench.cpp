/*
 * Measures how levels of detail are chosen for many groups while a camera flies past. SelectLevels
 * runs the job in parallel batches, PlainLoop makes the choice in one simple loop as a baseline,
 * and WholePass goes through the manager with real scene objects. All of them take their bounds
 * from Scenery and move the view with Next.
 */
#include <benchmark/benchmark.h>

#include <random>

#include "core/bus/cbus.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/headless_app.h"
#include "engine/time/jobs.h"
#include "resources/lod/lod_group.h"
#include "resources/lod/lod_group_manager.h"
#include "resources/lod/vjm_loader_group.h"

namespace rail::LODGroupIJob {
namespace {

constexpr std::size_t groupCount = 50'000;

JobValueMode Scenery() {
    std::mt19937 random(1);
    std::uniform_real_distribution<float> place(-3000, 3000), size(2, 60);
    JobValueMode values;
    for (std::size_t i = 0; i < groupCount; ++i) {
        // The groups lie on a square of 6000 x 6000 around the origin. The fixed seed makes the
        // scenery the same in each benchmark.
        values.bounds.emplace_back(engine::Vector3{place(random), 0, place(random)}, size(random));
        values.lodRelative.push_back({0.3f, 0.1f, 0.03f, 0.008f});
    }
    // One result per group, so an index means the same group in bounds, lodRelative and result.
    values.result.assign(groupCount, {});
    return values;
}

// The camera keeps moving, so some groups change level each time.
CameraView Next(CameraView camera) {
    // Moves from -2000 in steps of 10. At 2000 it still goes on to 2010 and only then jumps back,
    // so the path repeats after 402 views.
    camera.camPosition.x = camera.camPosition.x > 2000 ? -2000 : camera.camPosition.x + 10;
    return camera;
}
constexpr CameraView start{.preRelative = 0.94f, .camPosition = {-2000, 10, 0}};

void SelectLevels(benchmark::State& state) {
    engine::HeadlessApp app;
    JobValueMode values = Scenery();
    LODCalculateJob job{.camera = start, .values = values};
    const auto batch = static_cast<std::size_t>(state.range(0));
    for (auto _ : state) {
        job.camera = Next(job.camera);
        engine::Jobs::Get().ParallelFor(groupCount, batch,
                                        [&](std::size_t first, std::size_t end) { job.Execute(first, end); });
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(groupCount));
}
// Batches of 1000 split the groups into 50 parts, while a batch of groupCount leaves a single part
// to compare with. Real time counts, as the work can run on other threads.
BENCHMARK(SelectLevels)->Arg(1000)->Arg(groupCount)->UseRealTime();

void PlainLoop(benchmark::State& state) {
    const JobValueMode values = Scenery();
    // Kept between rounds, because the choice of a level depends on the level from the round
    // before.
    std::vector<JobResult> results(groupCount);
    CameraView camera = start;
    for (auto _ : state) {
        camera = Next(camera);
        for (std::size_t i = 0; i < groupCount; ++i) {
            const float distance = Distance(values.bounds[i].center, camera.camPosition);
            // A size of 30 at distance 100 gives 30 * 0.94 / 100 = 0.282. That is below 0.3, so a
            // group normally gets level 1. A group already at level 0 stays there, as its
            // threshold is lowered to 0.3 * 0.9 = 0.27. This keeps groups near a threshold from
            // flickering between levels.
            const float relative = values.bounds[i].size * camera.preRelative / distance;
            std::int32_t level = 0;
            while (level < 8) {
                const float height = values.lodRelative[i][level];
                // A zero height after level 0 ends the list. No level fits then, and the result
                // becomes -1.
                if (level > 0 && height == 0)
                    level = 8;
                else if (height * (results[i].lodLevel == level ? 0.9f : 1.0f) < relative)
                    break;
                else
                    ++level;
            }
            results[i] = {.distance = distance, .relative = relative, .lodLevel = level < 8 ? level : -1};
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(groupCount));
}
BENCHMARK(PlainLoop)->UseRealTime();

// Selection plus notification of the changed groups, after some groups are removed and re-added.
void WholePass(benchmark::State& state) {
    engine::HeadlessApp app;
    const JobValueMode scenery = Scenery();
    std::vector<LODGroup*> groups;
    for (const Bounds& bounds : scenery.bounds) {
        engine::GameObject& object = engine::GameObject::Create("house");
        object.GetTransform().SetPosition(bounds.center);
        auto& loader = object.AddComponent<VJMLoaderGroup>();
        loader.bounds.size = bounds.size;
        for (const float height : {0.3f, 0.1f, 0.03f, 0.008f})
            loader.data.push_back({.screenRelativeTransitionHeight = height});
        // Comes after the position, size and heights are set, and before lodGroup is read.
        loader.Execute(false);
        groups.push_back(loader.lodGroup.Get());
    }
    engine::GameObject& rig =
        engine::GameObject::Create("FreeCamera", engine::GameObject::Create("BigMap").GetTransform());
    auto& camera = engine::GameObject::Create("Main_Camera", rig.GetTransform()).AddComponent<engine::Camera>();
    LODGroupManager& manager = LODGroupManager::Instance();
    manager.cullInterval = 0;
    // The first pass, in which all groups are new, happens before the timing.
    manager.OnPreCull(camera);
    CameraView view = start;
    for (auto _ : state) {
        view = Next(view);
        camera.GetTransform().SetPosition(view.camPosition);
        // With 0 nothing is re-added, so the gap between the two results is the cost of 100
        // removals and insertions per pass.
        for (std::int64_t i = 0; i < state.range(0); ++i) {
            manager.RemoveLODGroup(*groups[i]);
            manager.SetLODGroup(*groups[i]);
        }
        manager.OnPreCull(camera);
    }
    state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(groupCount));
    // The bus is shared by the whole process, so it is destroyed here, while the app still exists.
    CBus::Instance().Destroy();
}
BENCHMARK(WholePass)->Arg(0)->Arg(100)->UseRealTime();

}  // namespace
}  // namespace rail::LODGroupIJob
