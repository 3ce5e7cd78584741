/*
 * Generates random programs and demands that each behaves alike however it is compiled and run.
 * The reference is the unoptimized program on a new machine; each way in the table then produces
 * its own record of the same source. A record holds the outcome, the line where the run stopped
 * and five variables, so a way that agrees on the result but differs in a side effect still fails.
 */
#include <cstdlib>

#include "base/bytes/base64.h"
#include "script/compiler/assembler_v2.h"
#include "script/compiler/name_scrambler.h"
#include "script/vm/debugger.h"
#include "tests/script/vm/program_generator.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

// All that a run leaves behind. After an error the register is left out: the fast paths may skip stores to it.
std::string RunAndObserve(GSVirtualMachine& vm, const Shared<Script>& script) {
    std::string seen = Outcome([&] { return vm.runScript(script); });
    // Ties the ways together more tightly than the result does: optimizing or repacking a program
    // must leave the position of its last line unchanged.
    seen += Format("\nstopped at line {0}", vm.getPrevLine());
    for (const char* name : {"$a", "$b", "$c", "$d", "$log"})
        seen += Format("\n{0}: {1}", name, Shown(vm.getMem(name)));
    return seen;
}

Shared<Script> Assemble(const std::string& source, bool optimize = true) {
    return GSAssemblerLite().assemble(source, {.optimize = optimize});
}

std::string RunOnPlainMachine(const Shared<Script>& script) {
    GSVirtualMachine vm(MakeShared<CSharpGSCpuBase>());
    return RunAndObserve(vm, script);
}

struct WayToRun {
    const char* name;
    // A plain function pointer, so the lambdas below cannot capture; what has to last between
    // calls must be static.
    std::string (*run)(const std::string& source);
};

const WayToRun waysToRun[] = {
    {"optimized", [](const std::string& source) { return RunOnPlainMachine(Assemble(source)); }},
    {"by the second assembler",
     [](const std::string& source) { return RunOnPlainMachine(GSAssemblerLiteV2().assemble(source)); }},
    {"by the second assembler, not optimized",
     [](const std::string& source) {
         return RunOnPlainMachine(GSAssemblerLiteV2().assemble(source, {.optimize = false}));
     }},
    {"with scrambled names",
     [](const std::string& source) {
         const auto names = MakeShared<as3r::AS3DynamicObject>();
         // p becomes q while q becomes n1, so renaming twice would turn p into n1 and show. push
         // maps to itself because it names a built-in method.
         for (const auto& [name, scrambled] : {std::pair{"p", "q"}, {"q", "n1"}, {"inner", "n2"}, {"push", "push"}}) {
             names->Add(name, scrambled);
         }
         testing::internal::CaptureStdout();
         const Shared<Script> script = GSEncrypter().encryptScript(Assemble(source), names);
         testing::internal::GetCapturedStdout();
         return RunOnPlainMachine(script);
     }},
    {"from a container",
     [](const std::string& source) {
         const ContainerFormat format{.flags = 15, .commandSeed = 0x1234567, .zipSeed = 0x89ABCDEF};
         // The text after "#" is taken as a packed container, so the same Assemble call closes the
         // round trip.
         return RunOnPlainMachine(Assemble("#" + EncodeBase64(WriteContainer(*Assemble(source), format))));
     }},
    {"on a machine that has run the earlier programs",
     [](const std::string& source) {
         // Static, so variables and blocks of the earlier programs are still there when the next
         // one starts; none of them may show in its record.
         static const auto vm = MakeShared<GSVirtualMachine>(MakeShared<CSharpGSCpuBase>());
         return RunAndObserve(*vm, Assemble(source));
     }},
    {"on the tracing machine",
     [](const std::string& source) {
         GSVirtualMachineTheDebugger vm(MakeShared<CSharpGSCpuBase>());
         // Depends on the length of the source alone, so a given seed traces the same programs
         // each time.
         vm.echoOn = source.size() % 4 == 0;  // tracing all of them takes too long
         testing::internal::CaptureStdout();
         const std::string seen = RunAndObserve(vm, Assemble(source));
         testing::internal::GetCapturedStdout();
         return seen;
     }},
};

using GeneratedProgramsFuzz = ScriptTest;

TEST_F(GeneratedProgramsFuzz, EveryWayToCompileAndRunGivesTheSameResult) {
    // Without the variable the seed is 1 and the programs repeat from run to run; text that is no
    // number gives seed 0.
    const char* seed = std::getenv("DAMAGE_SEED");
    ProgramGenerator generator(seed == nullptr ? 1 : static_cast<std::uint32_t>(std::atoi(seed)));
    constexpr int programs = 200;
    int finished = 0;
    for (int i = 0; i < programs; ++i) {
        const std::string source = generator.Next();
        const std::string expected = RunOnPlainMachine(Assemble(source, false));
        // Stops at the first difference and prints the source that caused it. Seven ways for 200
        // programs make 1400 comparisons.
        for (const WayToRun& way : waysToRun) ASSERT_EQ(way.run(source), expected) << way.name << "\n" << source;
        // Equal errors agree as well but prove less, so only programs without one count, and more
        // than 100 of the 200 must get that far.
        finished += expected.starts_with('!') ? 0 : 1;
    }
    EXPECT_GT(finished, programs / 2) << "the programs fail too early to show much";
}

}  // namespace
}  // namespace rail::gs
