/*
 * Measures the general script machine in three ways. A table of small programs, each written for
 * both languages, is registered as pairs of benchmarks that share their pass count and kind of
 * host object. MachineShortRun times a tiny script on a machine that is kept, so the cost of entry
 * dominates. MachineCompileAndBind times assembling generated source and setting it on a new
 * machine.
 */
#include <benchmark/benchmark.h>

#include "base/registry/class_builder.h"
#include "engine/lua/environment.h"
#include "script/compiler/assembler.h"
#include "script/vm/virtual_machine.h"

// Each program runs as a general script and as Lua. The time is that of one pass through its loop.

namespace rail::gs {
namespace {

// Serves both as the programs' `count` and as the batch size, so the framework divides the time by
// it. If the two differed, the time per pass would be wrong.
constexpr int passesPerRun = 100'000;

struct ComparedProgram {
    const char* name;
    const char* script;  // both have `count` passes and the host object `host`
    const char* lua;
};

// The two versions of an entry must do the same work. For a count of 3, Arithmetic in Lua gives 0
// + 2 + 4 = 6. ArithmeticWithBreak has the same Lua text, so its script row shows what writing the
// loop by hand changes.
constexpr ComparedProgram comparedPrograms[] = {
    {"Arithmetic", "set $sum 0\n for $i 0 $count\n $sum = $sum+$i*2\n endFor\n ret $sum",
     "local sum, i = 0, 0; while i < count do sum = sum + i * 2; i = i + 1 end; return sum"},
    {"ArithmeticWithBreak",
     "mset $sum 0 $i 0\n loop\n geForBreak $i $count\n mul $i 2\n selfAdd $sum\n inc $i\n endLoop\n ret $sum",
     "local sum, i = 0, 0; while i < count do sum = sum + i * 2; i = i + 1 end; return sum"},
    {"ObjectMoves",
     "createObj => $a\n createObj => $b\n for $i 0 $count\n set $t $a\n set $a $b\n set $b $t\n endFor\n ret $a",
     "local a, b, t = {}, {}; for i = 1, count do t = a; a = b; b = t end; return a"},
    {"FieldReads", "createObj x 1 y 2 z 3 => $o\n for $i 0 $count\n $y = $o.y\n $z = $o.z\n endFor\n ret $z",
     "local o, y, z = {x = 1, y = 2, z = 3}; for i = 1, count do y = o.y; z = o.z end; return z"},
    {"ScriptCalls",
     "set $sum 0\n for $i 0 $count\n call plus $sum 1 => $sum\n endFor\n ret $sum\n plus:$a: $b\n ret $a+$b",
     "local function plus(a, b) return a + b end; local sum = 0; for i = 1, count do sum = plus(sum, 1) end; return "
     "sum"},
    {"HostFieldReads", "for $i 0 $count\n $load = $host.load\n endFor\n ret $load",
     "local load; for i = 1, count do load = host.load end; return load"},
    {"HostCalls", "for $i 0 $count\n $host.Plus $i 2\n endFor", "for i = 1, count do host:Plus(i, 2) end"},
};

class BenchHost : public Object {
public:
    // Adds the field as well, so the result depends on the object: Plus(5, 2) is 10 with the
    // initial load.
    std::int32_t Plus(std::int32_t a, std::int32_t b) const { return a + b + load; }

    std::int32_t load = 3;
};

// Scripts reach the host by the names registered here, so "load" and "Plus" must match the
// spelling in the programs.
Shared<BenchHost> NewBenchHost() {
    ClassRegistry::Get().Include([](ClassRegistry& classes) {
        classes.Add<BenchHost>("MachineBench.Host").Field("load", &BenchHost::load).Method("Plus", &BenchHost::Plus);
    });
    return MakeShared<BenchHost>();
}

void RunAsScript(benchmark::State& state, const ComparedProgram& program) {
    // Assembled once, outside the loop, so only running is timed.
    const Shared<Script> script = GSAssemblerLite().assemble(program.script);
    const Shared<BenchHost> host = NewBenchHost();
    GSVirtualMachine vm;
    while (state.KeepRunningBatch(passesPerRun)) {
        // Both variables are set before each run, at a cost shared by 100,000 passes.
        vm.setMem("$count", passesPerRun);
        vm.setMem("$host", host);
        vm.runScript(script);
    }
}

void RunAsLua(benchmark::State& state, const ComparedProgram& program) {
    engine::LuaEnvironment lua;
    // The chunk only returns a function, which is taken as its first result; parsing is therefore
    // not timed. `count` and `host` become parameters, in the order of the arguments below.
    const Value function = lua.DoString("return function(count, host) " + std::string(program.lua) + " end").front();
    const Value arguments[] = {passesPerRun, NewBenchHost()};
    while (state.KeepRunningBatch(passesPerRun)) function.GetCallable()->Call(arguments);
}

// The names are put together at run time, as in "Machine/Arithmetic/script", which the BENCHMARK
// macro can't do. Initialising this constant runs the lambda before main. The table is constexpr,
// so it is ready by then.
const bool areProgramsRegistered = [] {
    for (const ComparedProgram& program : comparedPrograms) {
        benchmark::RegisterBenchmark((std::string("Machine/") + program.name + "/script").c_str(), RunAsScript,
                                     program);
        benchmark::RegisterBenchmark((std::string("Machine/") + program.name + "/lua").c_str(), RunAsLua, program);
    }
    return true;
}();

// What a logic node pays for each use of a pooled machine.
void MachineShortRun(benchmark::State& state) {
    const Shared<Script> script = GSAssemblerLite().assemble("main:\n ret $this.load+1");
    const Shared<BenchHost> host = NewBenchHost();
    GSVirtualMachine vm;
    // "main" is the label in the source above, and thisObj is what `$this` refers to: the script
    // returns 3 + 1 = 4.
    const RunRequest request{.ptr = "main", .thisObj = host};
    for (auto _ : state) benchmark::DoNotOptimize(vm.runScript(script, request));
}
BENCHMARK(MachineShortRun);

// The rate of lines must not fall as scripts grow.
void MachineCompileAndBind(benchmark::State& state) {
    // Must equal the number of lines in the text below. Sizes should be multiples of it: 1,000
    // gives 125 functions, but a remainder would be dropped here and still counted as items.
    constexpr int linesPerFunction = 8;
    std::string source;
    for (int i = 0; i < state.range(0) / linesPerFunction; ++i) {
        // The number goes into the function, parameter and field names, so longer sources also
        // hold more distinct names.
        source += Format(
            "f{0}:$a{0}:\n for $i 0 $a{0}\n if $i > 3\n $s = $s+$o.k{0}*2\n endIf\n endFor\n call f{0} \"t\"\n ret\n",
            i);
    }
    // A new assembler and a new machine each time, so no iteration can profit from the state of an
    // earlier one.
    for (auto _ : state) GSVirtualMachine().setScript(GSAssemblerLite().assemble(source));
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(MachineCompileAndBind)->Arg(1'000)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace rail::gs
