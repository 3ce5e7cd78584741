/*
 * Sets scripted operations beside C++ counterparts: access by name through FRef beside a plain
 * member, closures beside std::function, and a dynamic object beside an unordered_map. Scene
 * registers the classes and holds one train both as a typed pointer and as a Value, so both ways
 * reach the same object. Names and arguments become Values before the loops, which leaves the
 * conversion out of the timing.
 */
#include <benchmark/benchmark.h>

#include <string>
#include <unordered_map>

#include "base/registry/class_builder.h"
#include "script/access/f_ref.h"
#include "script/access/typed_closures.h"
#include "script/containers/seq.h"
#include "script/describe.h"
#include "script/dynamic/air_object.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"

// The cost of a member access, call or conversion in a script, compared with C++.
namespace rail::as3r {
namespace {

class Train : public Object {
public:
    std::int32_t Add(std::int32_t to) { return speed += to; }
    std::int32_t speed = 7;
};

// Unlike Train it derives from AirObject, so the same read by name can be timed for both kinds of
// class.
class Station : public AirObject {
public:
    std::int32_t platforms = 3;
};

// The lookups go by the names given here, so they have to match the texts used in Scene and in the
// benchmarks.
void Describe(ClassRegistry& classes) {
    classes.Add<Train>("Bench.Train").Field("speed", &Train::speed).Method("Add", &Train::Add);
    classes.Add<Station, AirObject>("Bench.Station").Field("platforms", &Station::platforms);
}

Value Text(const char* text) { return text; }

struct Scene {
    // Members are initialized before this body runs, so the train exists before its class is
    // registered. That is enough, because lookups by name start only in the benchmarks.
    Scene() {
        ClassRegistry::Get().Include(DescribeScript);
        ClassRegistry::Get().Include(Describe);
    }
    Shared<Train> train = MakeShared<Train>();
    // Has to stay below train, from which it is initialized.
    const Value target = train;
    const Value speed = Text("speed"), add = Text("Add");
};

void ReadMember(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) benchmark::DoNotOptimize(scene.train->speed);
}
BENCHMARK(ReadMember);

void ReadMemberByName(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) benchmark::DoNotOptimize(FRef::getProperty(scene.target, scene.speed));
}
BENCHMARK(ReadMemberByName);

void ReadMemberOfAirObjectByName(benchmark::State& state) {
    Scene scene;
    const Value station = MakeShared<Station>(), platforms = "platforms";
    for (auto _ : state) benchmark::DoNotOptimize(FRef::getProperty(station, platforms));
}
BENCHMARK(ReadMemberOfAirObjectByName);

void WriteMemberByName(benchmark::State& state) {
    Scene scene;
    const Value value = 5;
    for (auto _ : state) benchmark::DoNotOptimize(FRef::setProperty(scene.target, scene.speed, value));
}
BENCHMARK(WriteMemberByName);

void CallMember(benchmark::State& state) {
    Scene scene;
    for (auto _ : state) {
        // Lets the pointer escape, so the compiler must load and store speed in each round and
        // can't merge the additions into one.
        benchmark::DoNotOptimize(scene.train.Get());
        benchmark::DoNotOptimize(scene.train->Add(1));
    }
}
BENCHMARK(CallMember);

void CallMemberByName(benchmark::State& state) {
    Scene scene;
    Value arguments[] = {1};
    for (auto _ : state) benchmark::DoNotOptimize(FRef::callProperty(scene.target, scene.add, arguments));
}
BENCHMARK(CallMemberByName);

void CallFunction(benchmark::State& state) {
    int sum = 0;
    // A std::function instead of a plain lambda, so the call is indirect like that of a closure.
    const std::function<void(int)> function = [&](int x) { sum += x; };
    for (auto _ : state) function(1);
    // Uses the sum after the loop, so the additions can't be dropped as dead code.
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallFunction);

void CallClosure(benchmark::State& state) {
    int sum = 0;
    ActionClosure1<std::int32_t> closure({}, "add", [&](int x) { sum += x; });
    const Value argument = 1;
    // Arguments are passed as a pointer and a count, here a single Value.
    for (auto _ : state) closure.call({}, {&argument, 1});
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallClosure);

void CallClosureOfMethod(benchmark::State& state) {
    Scene scene;
    // Bound to this train and, unlike the closure above, it gives back the method's result.
    const auto closure = MakeClosure(*scene.train, "Add", &Train::Add);
    const Value argument = 1;
    for (auto _ : state) benchmark::DoNotOptimize(closure->call({}, {&argument, 1}));
}
BENCHMARK(CallClosureOfMethod);

// A compiled script line with several arguments, passed to the handler as one list.
void CallClosureOfList(benchmark::State& state) {
    Scene scene;
    std::int32_t sum = 0;
    ActionClosure1<Seq<Value>&> closure({}, "add", [&](Seq<Value>& list) { sum += list.length(); });
    // The whole list is one argument, so the count in the call stays 1 whatever its length.
    const Value arguments = MakeShared<Seq<Value>>(Value(1), 3);
    for (auto _ : state) closure.call({}, {&arguments, 1});
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(CallClosureOfList);

void ReadMap(benchmark::State& state) {
    // Has the same four keys as the object in ReadDynamicObject, so the two lookups can be
    // compared. The key is a ready std::string, which saves building one per lookup.
    const std::unordered_map<std::string, int> map = {{"speed", 1}, {"load", 2}, {"name", 3}, {"route", 4}};
    const std::string name = "load";
    for (auto _ : state) benchmark::DoNotOptimize(map.find(name)->second);
}
BENCHMARK(ReadMap);

void ReadDynamicObject(benchmark::State& state) {
    auto object = MakeShared<AS3DynamicObject>();
    for (const char* name : {"speed", "load", "name", "route"}) object->Set(name, 1);
    const Value from = object, name = "load";
    for (auto _ : state) benchmark::DoNotOptimize(FRef::getProperty(from, name));
}
BENCHMARK(ReadDynamicObject);

void ConvertToInt(benchmark::State& state) {
    // The argument picks the source type: 0 is an integer, 1 a fraction, 2 a text and 3 a boolean.
    // DenseRange includes both ends, so each gets its own result.
    const Value values[] = {5, 2.5, "12", true};
    const Value& value = values[state.range(0)];
    for (auto _ : state) benchmark::DoNotOptimize(WideCast::ToInt(value));
}
BENCHMARK(ConvertToInt)->DenseRange(0, 3);

void AddInts(benchmark::State& state) {
    // The operands are wrapped in Values, so their types are known only at run time.
    const Value one = 1, two = 2;
    for (auto _ : state) benchmark::DoNotOptimize(WideCast::add(one, two));
}
BENCHMARK(AddInts);

}  // namespace
}  // namespace rail::as3r
