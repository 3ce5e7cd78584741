/*
 * Measures a panel of 500 objects at three depths: copying its bare template, opening it after it
 * was destroyed, and opening and closing it repeatedly. All three use the sources from LargePanel.
 * Clean-up is kept out of the first two times by pausing the timer.
 */
#include <benchmark/benchmark.h>

#include "tests/ui/panel_game.h"

namespace rail::ui {
namespace {

// 500 objects: 100 rows of a picture, two texts and a button.
PackedGame::Sources LargePanel() {
    // A row is itself an object with four children, hence 100 * 5. The comma goes before each row
    // but the first.
    std::string rows;
    for (int i = 0; i < 100; ++i) {
        rows += (i == 0 ? "" : ", ") +
                Node(Format("Img_Row{0}", i), {"Engine.Image", "UIImg"},
                     {Node("Img_Icon", {"Engine.Image", "UIImg"}), Node("Txt_Name", {"Engine.Label", "UITxt"}),
                      Node("Txt_Count", {"Engine.Label", "UITxt"}),
                      Node("Btn_Use", {"Engine.Image", "ButtonExtension", "UIBtn"})});
    }
    // Both panels have the same rows; "Bare" turns IsHaveLua off and serves as the plain template
    // to copy.
    return {Panel("Large", "", {rows}), Panel("Bare", R"("IsHaveLua": false)", {rows})};
}

void CopyTemplateOf500(benchmark::State& state) {
    const PanelGame game(LargePanel());
    const auto& original = *game.resources().GetRes<engine::GameObject>("Bare", "bench");
    for (auto _ : state) {
        engine::GameObject& copy = engine::GameObject::Instantiate(original);
        state.PauseTiming();
        engine::GameObject::DestroyImmediate(&copy);
        state.ResumeTiming();
    }
}
BENCHMARK(CopyTemplateOf500)->Unit(benchmark::kMicrosecond);

// The same copy, and binding, default resources and sorting.
void OpenPanelOf500(benchmark::State& state) {
    PanelGame game(LargePanel());
    // The result is dropped: asking for the resource here keeps its first request out of the loop.
    game.resources().GetRes<engine::GameObject>("Large", "bench");
    for (auto _ : state) {
        game.Open("Large");
        state.PauseTiming();
        // Destroyed and not just closed, so that the next Open has to build the panel again.
        game.panels().DestroyPrefab("Large");
        game.app.Frames(1);
        game.TakeTrace();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenPanelOf500)->Unit(benchmark::kMicrosecond);

void ReopenPanelOf500(benchmark::State& state) {
    const PanelGame game(LargePanel());
    for (auto _ : state) {
        game.Open("Large");
        // Only closed, and inside the timed part, so a pass is one opening and one closing. The
        // first pass also includes the first opening.
        game.panels().CloseUI("Large");
        game.TakeTrace();
    }
}
BENCHMARK(ReopenPanelOf500)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace rail::ui
