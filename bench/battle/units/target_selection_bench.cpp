/*
 * Times the choice of three targets under two conditions, in crowds of growing size. Fetching the
 * candidates is part of the measured time.
 */
#include <benchmark/benchmark.h>

#include "battle/units/unit_manager.h"
#include "tests/battle/duel.h"

namespace rail::battle {
namespace {

// Three targets among so many candidates, which stand in no order.
void SelectTargets(benchmark::State& state, Enum_Buff::Condition condition) {
    Duel duel;
    // The remainders scatter the values without a random generator: i = 3 gets 111 % 101 = 10 and
    // an atk_SN of 1 + 159 % 97 = 63.
    for (int i = 1; i < state.range(0); ++i) duel.AddUnit(2, i * 37 % 101, Format("atk_SN={0}", 1 + i * 53 % 97));
    const TargetFilter filter{.condition = condition, .attType = Attribute::Atk, .targetCount = 3};
    UnitList candidates, chosen;
    for (auto _ : state) {
        candidates = Peers().units->GetUnitList(2);
        Peers().units->GetTargetList(candidates, chosen, filter, 0, duel.hero);
        benchmark::DoNotOptimize(chosen.data());
    }
}
BENCHMARK_CAPTURE(SelectTargets, Nearest, Enum_Buff::Condition::All)->Arg(10)->Arg(100)->Arg(1000);
BENCHMARK_CAPTURE(SelectTargets, Strongest, Enum_Buff::Condition::Max)->Arg(10)->Arg(100)->Arg(1000);

}  // namespace
}  // namespace rail::battle
