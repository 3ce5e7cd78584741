// What buffs cost: carried, dealt as a hit, and listening to an event.

#include <benchmark/benchmark.h>

#include "battle/buffs/buff_factory.h"
#include "battle/events.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "tests/battle/duel.h"

namespace rail::battle {
namespace {

// `count` buffs of that kind on the foe, which outlast the benchmark.
void CarryBuffs(Duel& duel, const char* kind, std::int64_t count) {
    for (std::int64_t i = 0; i < count; ++i)
        duel.Cast(duel.Row(kind, "durationFrame=2000000000"), *duel.hero, *duel.foe);
}

void StepWithLastingBuffs(benchmark::State& state) {
    Duel duel;
    CarryBuffs(duel, "BuffSustain", state.range(0));
    for (auto _ : state) duel.Step();
}
BENCHMARK(StepWithLastingBuffs)->Arg(0)->Arg(20)->Arg(200);

void EventWithListeningBuffs(benchmark::State& state) {
    Duel duel;
    CarryBuffs(duel, "BuffSelfTriggerUnitKilled", state.range(0));
    for (auto _ : state) Peers().events->Broadcast(Events::UnitKilled, duel.hero);
}
BENCHMARK(EventWithListeningBuffs)->Arg(200);

// Each trigger fires, and its instant buff is produced, started and recycled.
void EventWithFiringTriggers(benchmark::State& state) {
    Duel duel;
    const std::int32_t child = duel.Row("BuffAddToOwnSummon");
    for (std::int64_t i = 0; i < state.range(0); ++i) {
        duel.Cast(duel.Row("BuffTriggrtCardShuffle", "bForever=true cooldownFrame=0 buffId={0}", child), *duel.hero,
                  *duel.foe);
    }
    for (auto _ : state) {
        Peers().events->Broadcast(Events::CardShuffle);
        OEF::Instance().RecycleProducts();
        ++OEF::Instance().synFrame;  // a step admits only so many buffs
    }
}
BENCHMARK(EventWithFiringTriggers)->Arg(200);

// From production to recycling, with the Lua formula.
void ApplyRepeatedly(benchmark::State& state, Duel& duel, std::int32_t buffId) {
    for (Attribute hp : {Attribute::HpMax, Attribute::CurrentHp}) {
        duel.foe->property().SetAttributeBase(SafeMath::IntToSafeNumber(2'000'000'000), hp, NumType::Number);
    }
    const BuffOrigin origin{.owner = duel.hero,
                            .snapshot = &Peers().snapshotFactory->NewSnapshotOf(duel.hero->property().snapshot())};
    for (auto _ : state) {
        Peers().buffFactory->Apply(buffId, origin, duel.foe);
        OEF::Instance().RecycleProducts();
        ++OEF::Instance().synFrame;  // a step admits only so many buffs
    }
}

void HitThroughThePipeline(benchmark::State& state) {
    Duel duel;
    ApplyRepeatedly(state, duel, duel.Damage("type=Fire skillRateTag=A"));
}
BENCHMARK(HitThroughThePipeline);

void TreeOfAHitAndAStack(benchmark::State& state) {
    Duel duel;
    const std::int32_t stack = duel.Row("BuffSustain", "levelMax=5 overlayType=NotChange");
    ApplyRepeatedly(state, duel,
                    duel.Row("BuffTree", "treeRoot=[{0}; {1}; end; end]", duel.Damage("type=Fire"), stack));
}
BENCHMARK(TreeOfAHitAndAStack);

}  // namespace
}  // namespace rail::battle
