#include <benchmark/benchmark.h>

#include "bench/battle/allocations.h"
#include "core/settings/game_setting.h"
#include "tests/battle/view/staged_duel.h"

namespace rail::battle {
namespace {

// A frame with `range(0)` numbers of four digits in the air, of which a fiftieth appear and go. Wanted: a cost in step
// with their number, and no allocation once the pools are warm.
void FrameOfFloatingNumbers(benchmark::State& state) {
    StagedDuel duel;
    GameSetting::Instance().logSwitch_battle = false;
    const std::int32_t glyph = duel.Row("BattleTextBase", "resStr=UI/Battle/Glyphs/7 width=24");
    const std::int32_t style =
        duel.Row("伤害数字",
                 "num7Id={0} prefab=UI/Battle/Number duration=0.83 scaleStartTime=0.02 scaleDuration=0.15 "
                 "moveStartTime=0.2 moveDuration=0.6 moveDistanceY=80",
                 glyph);
    const auto frame = [&] {
        for (int i = 0; i < state.range(0) / 50; ++i) Peers().infos->CreateNumber(style)->SetNumber(7777);
        duel.Frames();
    };
    for (int warmUp = 0; warmUp < 200; ++warmUp) frame();
    const std::int64_t before = allocationCount;
    for (auto _ : state) frame();
    state.counters["allocations"] = {static_cast<double>(allocationCount - before), benchmark::Counter::kAvgIterations};
    state.SetComplexityN(state.range(0));
}
BENCHMARK(FrameOfFloatingNumbers)->Arg(50)->Arg(100)->Arg(400)->Complexity();

}  // namespace
}  // namespace rail::battle
