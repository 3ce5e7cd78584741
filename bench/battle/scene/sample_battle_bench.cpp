// The sample battle without views, from its start to its result. Wanted: more than 120,000 steps a second, and no
// allocation in a step that makes nothing.

#include <benchmark/benchmark.h>

#include "bench/allocations.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "tests/battle/sample_battle.h"

namespace rail::battle {
namespace {

// Reads the bus's count of this step's products, after the battle's step and before the bus resets it.
struct ProductCounter : Object {
    ProductCounter() {
        OEF::Instance().AddUnscalable(*this, {"Count", [this] { count = CBus::Instance().produceIndex; }});
    }
    std::int32_t count = 0;
};

// The time includes setting up each battle and clearing the one before.
void SampleBattleByTheCardAI(benchmark::State& state) {
    SampleBattle battle;
    std::int64_t steps = 0, allocations = 0, quietSteps = 0, quietAllocations = 0;
    ProductCounter products;
    for (auto _ : state) {
        battle.StartAutomatic();
        while (!battle.IsOver()) {
            const std::int64_t before = allocationCount;
            battle.Step();
            ++steps;
            allocations += allocationCount - before;
            if (products.count > 0 || battle.IsOver()) continue;
            ++quietSteps;
            quietAllocations += allocationCount - before;
        }
    }
    if (!battle.errors.empty()) state.SkipWithError(battle.errors.c_str());
    const auto perBattle = [](std::int64_t count) {
        return benchmark::Counter(static_cast<double>(count), benchmark::Counter::kAvgIterations);
    };
    state.counters["steps/s"] = {static_cast<double>(steps), benchmark::Counter::kIsRate};
    state.counters["steps"] = perBattle(steps);
    state.counters["allocations"] = perBattle(allocations);
    state.counters["quietSteps"] = perBattle(quietSteps);  // in which no product is made or reused
    state.counters["quietAllocations"] = perBattle(quietAllocations);
}
BENCHMARK(SampleBattleByTheCardAI)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::battle
