// The sample battle without views, from its start to its result. Wanted: more than 120,000 steps a second, and no
// allocation in a step that makes nothing.

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "core/bus/cbus.h"
#include "tests/battle/sample_battle.h"

namespace {
thread_local std::int64_t allocationCount = 0;
}

// For the whole program. The array and nothrow forms call this one.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace rail::battle {
namespace {

// The time includes setting up each battle and clearing the one before.
void MeasureBattles(benchmark::State& state, SampleBattle& battle, const std::function<void()>& start) {
    std::int64_t steps = 0, allocations = 0, quietSteps = 0, quietAllocations = 0;
    const CBus& bus = CBus::Instance();
    for (auto _ : state) {
        start();
        while (!battle.IsOver()) {
            const auto products = bus.produceIndex;
            const std::int64_t before = allocationCount;
            battle.Step();
            ++steps;
            allocations += allocationCount - before;
            if (bus.produceIndex != products || battle.IsOver()) continue;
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

void SampleBattleByTheCardAI(benchmark::State& state) {
    SampleBattle battle;
    MeasureBattles(state, battle, [&] { battle.StartAutomatic(); });
}
BENCHMARK(SampleBattleByTheCardAI)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::battle
