/*
 * Reads a field and calls a method of a registered class, either through a Field or Method found
 * before the loop or by name in each iteration; a direct read of the field is the baseline. Each
 * benchmark first builds a Scene, which registers Wagon and supplies the object and the argument.
 */
#include <benchmark/benchmark.h>

#include "base/registry/class_builder.h"

// Member access by name on every call, compared with a cached lookup.

namespace rail {
namespace {

class Wagon : public Object {
public:
    int Add(int more) { return load += more; }

    int load = 3;
};

struct Scene {
    Scene() {
        // The unary plus turns the lambda into a plain function pointer, which works only because
        // it captures nothing.
        ClassRegistry::Get().Include(+[](ClassRegistry& classes) {
            classes.Add<Wagon>("RegistryBench.Wagon").Field("load", &Wagon::load).Method("Add", &Wagon::Add);
        });
    }

    Wagon wagon;
    const Value argument = 1;
};

void ReadField(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        benchmark::DoNotOptimize(scene.wagon);
        benchmark::DoNotOptimize(scene.wagon.load);
    }
}
BENCHMARK(ReadField);

void ReadFoundField(benchmark::State& state) {
    Scene scene;
    // The result is dereferenced unchecked, so it relies on the Scene having registered the field
    // under this name.
    const Field& load = *scene.wagon.GetClass().FindField("load");
    for (auto _ : state) benchmark::DoNotOptimize(load.Get(&scene.wagon));
}
BENCHMARK(ReadFoundField);

void ReadFieldByName(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) benchmark::DoNotOptimize(scene.wagon.GetClass().Get(scene.wagon, "load"));
}
BENCHMARK(ReadFieldByName);

void CallFoundMethod(benchmark::State& state) {
    Scene scene;
    const Method& add = *scene.wagon.GetClass().FindMethod("Add", {&scene.argument, 1});
    // Each call adds 1 to the wagon's load, so the object changes throughout the run.
    for (auto _ : state) benchmark::DoNotOptimize(add.Call(&scene.wagon, {&scene.argument, 1}));
}
BENCHMARK(CallFoundMethod);

void CallMethodByName(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        benchmark::DoNotOptimize(scene.wagon.GetClass().Call(&scene.wagon, "Add", {&scene.argument, 1}));
    }
}
BENCHMARK(CallMethodByName);

}  // namespace
}  // namespace rail
