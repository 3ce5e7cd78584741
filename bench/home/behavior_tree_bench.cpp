/*
 * Measures two costs of behaviour trees: one update of a runner whose tree sits in a long wait,
 * and loading a tree from its compiled form. Both use the tree from WaitingTree, whose size is the
 * benchmark's argument.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "home/behaviour/behavior_tree.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"
#include "tests/home/behaviour/tree_json.h"

namespace rail::home::ai {
namespace {

using namespace json;

// That many comparisons, then a long wait under a condition that is watched.
std::string WaitingTree(std::int64_t size) {
    Texts nodes(static_cast<std::size_t>(size), Kind("CompareInt", {Var("v1", "int", "n")}));
    nodes.push_back(Kind("CompareInt", {Var("v1", "int", "n"), R"("interrupt": 2)"}));
    nodes.push_back(Kind("Wait", {Const("waitTime", "float", "1e9")}));
    return File({Tree("Tree", Parent("Sequence", nodes), {Declare("int", "n")})});
}

void TickOfAWaitingTree(benchmark::State& state) {
    engine::HeadlessApp app;
    auto& runner = engine::GameObject::Create("runner").AddComponent<BehaviorTree>();
    runner.Play(Load(WaitingTree(state.range(0)))->GetTree("Tree"), enReset::none);
    for (auto _ : state) runner.CallUpdate();
}
BENCHMARK(TickOfAWaitingTree)->Arg(10)->Arg(1000);

void LoadBinaryTree(benchmark::State& state) {
    // Compiled once before the loop, so the loop times loading without the compiler.
    const std::string bytes = CompileTreeFile("File", WaitingTree(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(Load(bytes, TreeForm::Binary));
    // Counts the leading comparisons as items, 1000 per load; the two nodes after them are left
    // out.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(LoadBinaryTree)->Arg(1000);

}  // namespace
}  // namespace rail::home::ai
