/*
 * Times frames of a user interface that stands still, grows or is pointed at, and the layout of
 * one paragraph of rich text. Widgets builds the screen inside a headless app and runs a first
 * frame, so that the work of starting up falls outside the timing. The benchmarks then change
 * something, or nothing, and step the app by one frame per pass.
 */
#include <benchmark/benchmark.h>

#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/layout/layout_groups.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/text_layout.h"

namespace rail::engine {
namespace {

// A screen of panels with ten images each.
class Widgets {
public:
    explicit Widgets(std::int64_t count) {
        GameObject::Create("events").AddComponent<EventSystem>();
        RectTransform& canvas = Add("canvas", nullptr);
        canvas.Owner().AddComponent<Canvas>();
        // The argument counts pictures, so 1000 makes 100 panels. It should be a multiple of ten:
        // the division drops a remainder, but the item rate is computed from the full argument.
        for (std::int64_t i = 0; i < count / 10; ++i) {
            RectTransform& panel = Add("panel", &canvas);
            for (int j = 0; j < 10; ++j) Add("picture", &panel).Owner().AddComponent<Image>();
            panels.push_back(&panel);
        }
        app.Frame();
    }

    HeadlessApp app;
    // These point to components in the app's scene and own nothing.
    std::vector<RectTransform*> panels;

private:
    static RectTransform& Add(const char* name, Transform* parent) {
        GameObject& object = parent == nullptr ? GameObject::Create(name) : GameObject::Create(name, *parent);
        return object.AddComponent<RectTransform>();
    }
};

void FrameOfStillWidgets(benchmark::State& state) {
    Widgets widgets(state.range(0));
    for (auto _ : state) widgets.app.Frame();
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(FrameOfStillWidgets)->Arg(1000);

void FrameOfStillLayouts(benchmark::State& state) {
    Widgets widgets(state.range(0));
    for (RectTransform* panel : widgets.panels) panel->Owner().AddComponent<HorizontalLayoutGroup>();
    // The layout groups were added after the constructor's frame, so they get a frame of their own
    // before the rebuilds are counted.
    widgets.app.Frame();
    const std::int64_t before = Layouts::Get().RebuildCount();
    for (auto _ : state) widgets.app.Frame();
    // The total over all passes, not per frame: 0 means that no timed frame rebuilt a layout.
    state.counters["rebuilds"] = static_cast<double>(Layouts::Get().RebuildCount() - before);
}
BENCHMARK(FrameOfStillLayouts)->Arg(1000);

void LayOutParagraph(benchmark::State& state) {
    std::string text;
    // Mixes Chinese, Latin letters and a colour tag, so that the layout handles all three.
    for (int i = 0; i < 10; ++i) text += "列车即将到达<color=#ffcc00>Terminal 7</color>，请注意。";
    for (auto _ : state) benchmark::DoNotOptimize(LayOutText(text, {}, {0, 0, 300, 300}));
}
BENCHMARK(LayOutParagraph);

void FrameOfGrowingWidgets(benchmark::State& state) {
    Widgets widgets(state.range(0));
    float size = 100;
    for (auto _ : state) {
        // Runs from 100 up to 201 and starts over, so the size differs from that of the frame
        // before and no pass repeats a finished layout.
        size = size > 200 ? 100 : size + 1;
        for (RectTransform* panel : widgets.panels) panel->SetSizeDelta({size, size});
        widgets.app.Frame();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(FrameOfGrowingWidgets)->Arg(1000);

void MovePointerOverWidgets(benchmark::State& state) {
    Widgets widgets(state.range(0));
    float x = 0;
    for (auto _ : state) {
        x = x > 1000 ? 0 : x + 1;
        // Moved before the frame, which then sees the pointer at a new place each time; x runs
        // from 0 to 1001 and starts over.
        Input::Get().MovePointer({x, 500});
        widgets.app.Frame();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(MovePointerOverWidgets)->Arg(1000);

}  // namespace
}  // namespace rail::engine
