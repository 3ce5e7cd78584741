/*
 * Measures the machinery behind a step of the game: frame callbacks, event broadcasts, and the
 * production and recycling of items. Each benchmark holds a RunningBus for its whole run. The
 * methods of Walker do next to nothing, so the time is nearly all overhead of the dispatch.
 */
#include <benchmark/benchmark.h>

#include <deque>

#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "data/framework/factory_base.h"
#include "engine/testing/headless_app.h"
#include "records/tables.h"
#include "records/useable_item.h"

// The per-step overhead of the game.

namespace rail {
namespace {

class Walker : public Object {
public:
    void Step() { ++steps; }
    void OnUse(int amount) { steps += amount; }
    int steps = 0;
};

class RunningBus {
public:
    RunningBus() { CBus::Instance().InitParams(); }
    ~RunningBus() { CBus::Instance().Destroy(); }

private:
    // As a member, the app is constructed before InitParams runs and destroyed after Destroy, so
    // the bus has an app throughout.
    engine::HeadlessApp _app;
};

void StepWithTenThousandCallbacks(benchmark::State& state) {
    const RunningBus bus;
    std::deque<Walker> walkers(10'000);
    // The callback keeps a reference to its walker, so the walker must stay in place while it is
    // registered.
    for (Walker& walker : walkers) OEF::Instance().Add(walker, {"Step", [&walker] { walker.Step(); }});
    for (auto _ : state) OEF::Instance().FixedUpdate();
    state.SetItemsProcessed(state.iterations() * 10'000);
}
BENCHMARK(StepWithTenThousandCallbacks)->Unit(benchmark::kMicrosecond);

void AddAndRemoveCallbacks(benchmark::State& state) {
    const RunningBus bus;
    std::deque<Walker> walkers(100);
    for (auto _ : state) {
        for (Walker& walker : walkers) OEF::Instance().Add(walker, {"Step", [&walker] { walker.Step(); }});
        for (Walker& walker : walkers) OEF::Instance().Remove(walker);
        // The time includes one update after each round of adding and removing.
        OEF::Instance().FixedUpdate();
    }
    state.SetItemsProcessed(state.iterations() * 100);
}
BENCHMARK(AddAndRemoveCallbacks);

void BroadcastToListeners(benchmark::State& state) {
    const RunningBus bus;
    constexpr EventOf<std::int32_t> costUse(Enum_Event::Record_CostUse);
    const auto events = Make<EventManager>();
    std::deque<Walker> walkers(static_cast<std::size_t>(state.range(0)));
    for (Walker& walker : walkers) events->AddListener(costUse, walker, &Walker::OnUse);
    for (auto _ : state) events->Broadcast(costUse, 1);
}
// The run without listeners shows the bare cost of a broadcast.
BENCHMARK(BroadcastToListeners)->Arg(0)->Arg(1)->Arg(100);

class PooledItems : public FactoryBase {
public:
    PooledItems() : FactoryBase(&tables::ItemFactory) {}
    // The capacities are set after the base's Init, so nothing it does can overwrite them.
    void Init() override {
        FactoryBase::Init();
        _memoryPoolCapacityEach = 10;
        _memoryPoolCapacityTotal = 100;
    }
};

void ProduceAndRecycle(benchmark::State& state) {
    const RunningBus bus;
    auto made = Make<PooledItems>();
    // Taken before made is moved into the bus, since the calls below still need the factory.
    FactoryBase& factory = *made;
    CBus::Instance().RegFactory("ItemFactory", std::move(made));
    factory.InitRegProperty();
    factory.SetData(FactoryData::FromXml("<root><a id='11400001' idCN='P'><mod>可使用道具</mod></a></root>", "items"));
    factory.InitParams();
    for (auto _ : state) {
        // Each item is recycled before the next is produced, so this loop never has two in use at
        // once.
        for (int i = 0; i < 10; ++i) factory.Produce(11400001)->Recycle();
        OEF::Instance().FixedUpdate();
    }
    state.SetItemsProcessed(state.iterations() * 10);
}
BENCHMARK(ProduceAndRecycle);

}  // namespace
}  // namespace rail
