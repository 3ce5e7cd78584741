/*
 * Measures one frame of a headless app with a single camera and a growing set of effects on it.
 * The effects are added before the loop, so the difference between two results is the frame cost
 * of the effects that were added.
 */
#include <benchmark/benchmark.h>

#include "base/registry/class_registry.h"
#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "resources/describe.h"
#include "resources/effects/bloom.h"
#include "resources/effects/color_grading_effect.h"
#include "resources/effects/vignette.h"
#include "resources/effects/vj_uber.h"

namespace rail {
namespace {

// The order matters, since the values are compared with >=. Everything is 2 and passes both
// checks, so it gets the uber effect as well as the three standalone ones.
enum Effects : std::int64_t { None, Uber, Everything };

// One frame without effects, with the uber effect, and with the standalone effects added.
void FrameWithEffects(benchmark::State& state) {
    ClassRegistry::Get().Include(DescribeResources);
    engine::HeadlessApp app;
    GameSetting::Instance().isAntialiasingOn = true;
    engine::GameObject& object = engine::GameObject::Create("camera");
    object.AddComponent<engine::Camera>();
    if (state.range(0) >= Uber) object.AddComponent<VJUBer>().indexAntialiasing = 2;
    if (state.range(0) >= Everything) {
        object.AddComponent<Bloom>();
        object.AddComponent<ColorGradingEffect>();
        object.AddComponent<Vignette>();
    }
    for (auto _ : state) app.Frame();
}
BENCHMARK(FrameWithEffects)->Arg(None)->Arg(Uber)->Arg(Everything);

}  // namespace
}  // namespace rail
