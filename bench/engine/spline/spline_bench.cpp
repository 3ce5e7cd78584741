#include <benchmark/benchmark.h>

#include "engine/scene/game_object.h"
#include "engine/spline/spline.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// By number of control points. The distances jump about, so no cache or branch predictor helps.
void SplinePointByDistance(benchmark::State& state) {
    const HeadlessApp app;
    std::vector<Vector3> points;
    for (int i = 0; i < state.range(0); ++i) points.push_back({i * 10.0f, 0, 5 * Sin(static_cast<float>(i))});
    auto& spline = GameObject::Create("track").AddComponent<Spline>();
    spline.SetPoints(points);
    float distance = 0;
    for (auto _ : state) {
        distance = Repeat(distance + spline.Length() * 0.618f, spline.Length());
        benchmark::DoNotOptimize(spline.PointAt(distance));
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(SplinePointByDistance)->RangeMultiplier(16)->Range(4, 16'384)->Complexity(benchmark::oLogN);

}  // namespace
}  // namespace rail::engine
