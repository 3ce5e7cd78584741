// How the cost of a step grows with the number of units and of their buffs.

#include <benchmark/benchmark.h>

#include "core/settings/game_setting.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {
namespace {

// Two armies in pairs along the line. Each unit strikes its opposite once a second, and none ever dies.
class Crowd : public BattleFixture {
public:
    explicit Crowd(std::int64_t size) {
        GameSetting::Instance().logSwitch_battle = false;
        const std::string columns =
            Format("hp_SN=1000000000 atk_SN=1 controllerId={0}", AttacksWith(Damage("type=Physic")));
        const std::int32_t soldier = Enemy("{0}", columns);
        StartFight({Hero("{0}", columns)}, {soldier});
        units = {&Ally(), &Foe()};
        for (int pair = 1; pair < size / 2; ++pair) {
            units.push_back(&Spawn(soldier, 1, 10.0 * pair + 10));
            units.push_back(&Spawn(soldier, 2, 10.0 * pair + 12));
            if (pair % 8 == 0) Step();  // so that they don't all strike at once
        }
    }

    void Measure(benchmark::State& state) {
        Step(120);
        for (auto _ : state) Step();
        if (!errors.empty()) state.SkipWithError(errors.c_str());
        state.counters["perUnit"] = {static_cast<double>(units.size()),
                                     benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
    }

    std::vector<Unit*> units;
};

// Each search for a target and each strike looks at all units of the other side, so the cost per unit grows too.
void StepByUnitCount(benchmark::State& state) { Crowd(state.range(0)).Measure(state); }
BENCHMARK(StepByUnitCount)->Arg(10)->Arg(100)->Arg(1000);

// Ten units, each with that many different timed buffs that change an attribute.
void StepByBuffCount(benchmark::State& state) {
    Crowd crowd(10);
    for (int i = 0; i < state.range(0); ++i) {
        const std::int32_t buff =
            crowd.Row("BuffSustain",
                      "durationFrame=2000000000 attributeChangeList=[attributeType=Def numberType=Number value_SN=1]");
        for (Unit* unit : crowd.units) crowd.Cast(buff, *unit, *unit);
    }
    crowd.Measure(state);
}
BENCHMARK(StepByBuffCount)->Arg(0)->Arg(10)->Arg(50)->Arg(200);

}  // namespace
}  // namespace rail::battle
