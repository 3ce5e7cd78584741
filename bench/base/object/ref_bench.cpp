/*
 * Each benchmark keeps one Wagon alive for the whole run and reads its load through a different
 * kind of link, testing the link before each read.
 */
#include <benchmark/benchmark.h>

#include <memory>

#include "base/object/ref.h"

// The cost of dereferencing a `Ref`, compared with `std::weak_ptr` and a raw pointer.

namespace rail {
namespace {

class Wagon : public Object {
public:
    int load = 3;
};

void FollowPointer(benchmark::State& state) {
    const auto wagon = std::make_unique<Wagon>();
    const Wagon* link = wagon.get();
    for (auto _ : state) {
        // Makes the compiler assume that the link may have changed, so the null test stays in the
        // loop.
        benchmark::DoNotOptimize(link);
        benchmark::DoNotOptimize(link != nullptr ? link->load : 0);
    }
}
BENCHMARK(FollowPointer);

void FollowRef(benchmark::State& state) {
    const auto wagon = std::make_unique<Wagon>();
    Ref<Wagon> link(*wagon);
    for (auto _ : state) {
        benchmark::DoNotOptimize(link);
        benchmark::DoNotOptimize(link ? link->load : 0);
    }
}
BENCHMARK(FollowRef);

void FollowWeakPointer(benchmark::State& state) {
    const auto wagon = std::make_shared<Wagon>();
    std::weak_ptr<Wagon> link = wagon;
    for (auto _ : state) {
        benchmark::DoNotOptimize(link);
        // The lock holds a share in the wagon during the read, so the time includes taking and
        // releasing it.
        const std::shared_ptr<Wagon> found = link.lock();
        benchmark::DoNotOptimize(found != nullptr ? found->load : 0);
    }
}
BENCHMARK(FollowWeakPointer);

}  // namespace
}  // namespace rail
