/*
 * Measures what a patch point costs a method while no patch is installed, by timing two adders
 * that differ only in their HOT_PATCH line.
 */
#include <benchmark/benchmark.h>

#include "core/hotpatch/hot_patch.h"

namespace rail {
namespace {

class Plain : public Object {
public:
    // Kept out of line so that both loops pay for a real call and the difference between them
    // stays the patch check.
    [[gnu::noinline]] int Add(int by) { return sum += by; }
    [[gnu::noinline]] int PatchableAdd(int by) {
        HOT_PATCH(Plain, PatchableAdd, by);
        return sum += by;
    }
    int sum = 0;
};

void PlainCall(benchmark::State& state) {
    Plain plain;
    for (auto _ : state) benchmark::DoNotOptimize(plain.Add(1));
}
BENCHMARK(PlainCall);

void PatchableCallWithoutPatch(benchmark::State& state) {
    Plain plain;
    for (auto _ : state) benchmark::DoNotOptimize(plain.PatchableAdd(1));
}
BENCHMARK(PatchableCallWithoutPatch);

}  // namespace
}  // namespace rail
