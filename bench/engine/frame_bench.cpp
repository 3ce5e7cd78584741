/*
 * Times the engine's frame loop and the objects that live in it. Some benchmarks fill a headless
 * app with behaviours or routines and then step it frame by frame. The others create, copy,
 * destroy or search game objects and run no frames. Where a frame handles many items, the item
 * count turns its time into a rate per item.
 */
#include <benchmark/benchmark.h>

#include "base/registry/class_registry.h"
#include "engine/describe.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/time/routine.h"

namespace rail::engine {
namespace {

// Does next to nothing in its update, so that the time measured is the engine's cost of reaching
// it. It also serves as the host that routines are started on.
class Wheel : public Behaviour {
public:
    long turns = 0;

private:
    void Update() override { ++turns; }
};

void FrameWithBehaviours(benchmark::State& state) {
    HeadlessApp app;
    for (int i = 0; i < state.range(0); ++i) GameObject::Create("wheel").AddComponent<Wheel>();
    for (auto _ : state) app.Frame();
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
// With no objects the result is the cost of an empty frame, to be subtracted from the run with
// 10,000.
BENCHMARK(FrameWithBehaviours)->Arg(0)->Arg(10'000);

// Runs until its owner drops it, one turn per resume. It holds the counter by reference, so the
// counter must live as long as the routine can be resumed.
Routine Turn(long& turns) {
    for (;;) {
        ++turns;
        co_await NextFrame();
    }
}

void ResumeRoutines(benchmark::State& state) {
    HeadlessApp app;
    long turns = 0;
    auto& host = GameObject::Create("host").AddComponent<Wheel>();
    for (int i = 0; i < state.range(0); ++i) RoutineScheduler::Get().Start(host, Turn(turns));
    for (auto _ : state) app.Frame();
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(ResumeRoutines)->Arg(10'000);

void StartAndEndRoutine(benchmark::State& state) {
    HeadlessApp app;
    auto& host = GameObject::Create("host").AddComponent<Wheel>();
    // The lambda captures nothing, so its coroutines don't depend on the closure.
    const auto nothing = []() -> Routine { co_return; };
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i) RoutineScheduler::Get().Start(host, nothing());
        // The frame is timed with the batch, so its cost is spread over 100 routines.
        app.Frame(0);
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(StartAndEndRoutine);

void CreateAndDestroyObject(benchmark::State& state) {
    HeadlessApp app;
    for (auto _ : state) {
        GameObject& object = GameObject::Create("wheel");
        object.AddComponent<Wheel>();
        // No frame runs in this loop, so the object is destroyed on the spot instead of being left
        // for a later one.
        GameObject::DestroyImmediate(&object);
    }
}
BENCHMARK(CreateAndDestroyObject);

// A template of ten objects with two components each, besides their transforms.
void InstantiateTemplate(benchmark::State& state) {
    ClassRegistry::Get().Include(DescribeEngine);
    HeadlessApp app;
    GameObject& original = GameObject::Create("crane");
    for (int i = 0; i < 10; ++i) {
        // The first pass takes the original itself and the other nine add children to it, which
        // makes ten objects.
        GameObject& part = i == 0 ? original : GameObject::Create("part", original.GetTransform());
        part.AddComponent<MeshFilter>();
        part.AddComponent<MeshRenderer>();
    }
    // Each copy is destroyed at once, so the scene doesn't grow from pass to pass.
    for (auto _ : state) GameObject::DestroyImmediate(&GameObject::Instantiate(original));
}
BENCHMARK(InstantiateTemplate);

void FindComponent(benchmark::State& state) {
    ClassRegistry::Get().Include(DescribeEngine);
    HeadlessApp app;
    GameObject& object = GameObject::Create("crane");
    object.AddComponent<MeshFilter>();
    object.AddComponent<MeshRenderer>();
    for (auto _ : state) benchmark::DoNotOptimize(object.GetComponent<MeshRenderer>());
}
BENCHMARK(FindComponent);

}  // namespace
}  // namespace rail::engine
