/*
 * Feeds damaged sources, damaged containers and commands with arbitrary operands to the machine,
 * which must end each with a result or an error. What loads runs first on a new machine with a
 * limit on its lines, then on the fixture's machine, and the outcomes must be equal. Scripts that
 * are refused, depend on chance, run too long or exhaust memory are passed over. Each test
 * therefore also demands a least number of real comparisons.
 */
#include <random>

#include "tests/damage.h"
#include "tests/memory_limit.h"
#include "tests/script/vm/program_generator.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

// Gives up on scripts that damage has made endless.
class ImpatientMachine final : public GSVirtualMachine {
public:
    using GSVirtualMachine::GSVirtualMachine;

    bool HasGivenUp() const { return _linesLeft <= 0; }

private:
    void RunLines() override {
        while (CanRun()) {
            // Counts before running, so the 300th line throws and 299 have run. The count is not
            // refilled, so a machine serves for one script, and HasGivenUp stays true afterwards.
            if (--_linesLeft <= 0) throw Exception("the script runs too long");
            RunLine();
        }
    }

    int _linesLeft = 300;
};

class DamagedScriptsFuzz : public ScriptTest {
protected:
    // The capture spans the test body, from constructor to destructor; GoogleTest allows one
    // capture of stderr at a time.
    DamagedScriptsFuzz() { testing::internal::CaptureStderr(); }  // scripts log their errors
    ~DamagedScriptsFuzz() override { testing::internal::GetCapturedStderr(); }

    // Whatever loads must run to a result or an error, the same with the fast paths as without.
    void RunIfItLoads(const std::function<Shared<Script>()>& load) {
        // Damaged lengths can ask for huge blocks. The limit holds until this function returns,
        // and the bad_alloc it may cause is caught below.
        const MemoryLimit limit(256 << 20);
        try {
            const Shared<Script> script = load();
            if (!script || std::ranges::any_of(script->Lines(), IsUnfitForComparison)) return;
            ImpatientMachine plain(MakeShared<CSharpGSCpuBase>());
            const std::string expected = Outcome([&] { return plain.runScript(script); });
            // Exercises the report on whatever state the script left behind, even after giving up;
            // its text is not compared.
            plain.GenerateErrorReport();
            // Must stay ahead of the second run: an endless script is stopped here by the line
            // limit and never reaches vm.
            if (plain.HasGivenUp()) return;
            vm->clear();
            vm->reg = vm->thisObj = Value::Undefined();  // as in a new machine
            vm->changeCpu(MakeShared<CSharpGSCpuBase>(), true);
            EXPECT_EQ(Outcome([&] { return vm->runScript(script); }), expected) << script->sourceCode.View();
            // Counts only scripts that ran on both machines, so that a loader refusing nearly
            // everything cannot pass unnoticed.
            ++compared;
        } catch (const Exception&) {  // refused while loading
        } catch (const std::bad_alloc&) {
        }
    }

    // Chance differs from run to run, and nothing stops a sub-machine that never ends.
    static bool IsUnfitForComparison(const Line& line) {
        // Relies on the random commands standing together in the enum, from randomInt1 to
        // randomFloat0; one placed elsewhere would slip through.
        const bool isRandom = line.code >= Command::randomInt1 && line.code <= Command::randomFloat0;
        return isRandom || line.code == Command::subThread1 || line.code == Command::subThread2;
    }

    ProgramGenerator generator{7};
    int compared = 0;
};

TEST_F(DamagedScriptsFuzz, Source) {
    for (int program = 0; program < 12; ++program) {
        Damage damage(generator.Next());
        // 12 programs with 60 damaged forms each make 720 attempts, of which more than 100 have to
        // be compared.
        for (int i = 0; i < 60; ++i)
            RunIfItLoads([&] { return GSAssemblerLite().assemble(damage.Next(), {.keepSourceCode = true}); });
    }
    EXPECT_GT(compared, 100);
}

TEST_F(DamagedScriptsFuzz, Containers) {
    for (int program = 0; program < 10; ++program) {
        const std::uint8_t flags = program == 0 ? 15 : 4;
        // Assembled outside the guarded loader: the undamaged program has to assemble, and only
        // reading the damaged bytes may be refused.
        Damage damage(WriteContainer(*GSAssemblerLite().assemble(generator.Next()), {.flags = flags}));
        for (int i = 0; i < 200; ++i) RunIfItLoads([&] { return ReadContainer(damage.Next()); });
    }
    EXPECT_GT(compared, 30);
}

// A container may pair any command with any operands.
TEST_F(DamagedScriptsFuzz, EveryCommandWithArbitraryOperands) {
    // The first five lines provide an object, a list, a callback, a number and a filled register.
    // The last nop, at index 6, gives way to the command under test.
    const std::vector<Line> start =
        Compile("createObj p 1 => $o|createArray 1 2 => $list|callback 1 => $f|set $n 2|get $o|nop|nop")->Lines();
    // Mixes ordinary values with ones at or beyond the edges: the largest int32, slot -1, a path
    // without keys, an addition without sides, an empty formula. Slots 0 to 3 match the four
    // variables set up above.
    const Operand operands[] = {
        Value(),
        Value(0),
        Value(3),
        Value(7),
        Value(-1),
        Value(0x7FFFFFFF),
        Value(0.5),
        Value("p"),
        Value("as3R.AS3Array"),
        Value("sort"),
        Variable{0},
        Variable{1},
        Variable{2},
        Variable{3},
        Variable{-1},
        Path{.slot = 0, .keys = {"p"}},
        Path{.slot = -1},
        Formula{{.code = Enum_GSFormularCommand::add0}},
        Formula{},
        CaseTable{{.value = 2, .line = -5}},
    };
    const char* seed = std::getenv("DAMAGE_SEED");
    // The standard fixes the output of mt19937, and the plain remainder below keeps the choice of
    // operands the same on each platform for a given seed.
    std::mt19937 random(seed == nullptr ? 1 : std::atoi(seed));
    testing::internal::CaptureStdout();
    for (const CommandInfo& command : AllCommands()) {
        for (std::size_t attempt = 0; attempt < 15; ++attempt) {
            std::vector<Line> lines = start;
            lines[6].code = command.code;
            // Attempts cycle through 0 to 4 operands, so 15 attempts try each count three times.
            while (lines[6].operands.size() < attempt % 5)
                lines[6].operands.push_back(operands[random() % std::size(operands)]);
            const auto script = MakeShared<Script>();
            script->SetLines(std::move(lines));
            RunIfItLoads([&] { return script; });
        }
    }
    const std::string output = testing::internal::GetCapturedStdout();
    // What the commands print is shown only if something failed.
    if (HasFailure()) std::cout << output;
    EXPECT_GT(compared, 3000);
}

}  // namespace
}  // namespace rail::gs
