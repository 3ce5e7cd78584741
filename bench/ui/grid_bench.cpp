/*
 * Times frames of a list panel whose grid type and controller are template parameters, both while
 * it scrolls and while it rests. ShowItems prepares the panel before timing starts. Running with
 * 100 and 100,000 items shows whether the cost depends on the length of the list.
 */
#include <benchmark/benchmark.h>

#include "tests/ui/grids/list_panel.h"
#include "ui/grids/grid_controller_to_fitter.h"
#include "ui/grids/ui_scroll_list.h"

namespace rail::ui {
namespace {

template <class Front, class Controller>
void ShowItems(ListPanel& bag, std::int64_t count) {
    bag.AddGrid<Front, Controller>();
    bag.Lua("function Handlers.Bag_List_SetGrid(cell, item) cell.item = item end");
    bag.Open();
    bag.Lua(Format("local grid = View.List.grid.self; grid:SetDataCount({0}); grid:RefreshAllElement()", count));
    bag.app.Frames(2);
}

// Up and down the list's last 2,000 units; a new line enters every third frame.
template <class Front, class Controller>
void ScrolledFrame(benchmark::State& state) {
    ListPanel bag;
    ShowItems<Front, Controller>(bag, state.range(0));
    const float end = bag.content->GetRect().height - 600;
    int travelled = 0;
    for (auto _ : state) {
        // The distance from `end` falls from 2,000 to 0 and rises again: 37 gives 1,963, and 2,035
        // gives 35. The view therefore turns round without a jump.
        travelled = (travelled + 37) % 4000;
        bag.ScrollTo(end - static_cast<float>(std::abs(travelled - 2000)));
    }
}
BENCHMARK(ScrolledFrame<UIScrollGrid, GridController>)->Arg(100)->Arg(100'000);
BENCHMARK(ScrolledFrame<UIScrollGridNew, GridControllerNew>)->Arg(100)->Arg(100'000);
BENCHMARK(ScrolledFrame<UIScrollGrid, GridControllerToFitter>)->Arg(100)->Arg(100'000);

void StillGridFrame(benchmark::State& state) {
    ListPanel bag;
    ShowItems<UIScrollGrid, GridController>(bag, state.range(0));
    int scrollEvents = 0;
    // Added after the panel has settled, so events from opening it aren't counted.
    bag.scroll->valueChanged.Add([&](engine::Vector2) { ++scrollEvents; });
    for (auto _ : state) bag.app.Frame();
    state.counters["scroll events"] = scrollEvents;
}
BENCHMARK(StillGridFrame)->Arg(100'000);

}  // namespace
}  // namespace rail::ui
