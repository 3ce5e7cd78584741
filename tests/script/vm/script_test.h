/*
 * Gives the script tests one way to compile, run and compare. A source goes through Compile and
 * runScript, and Outcome turns the value or the exception into one line of text, so that success
 * and failure are checked alike. The fixture holds a cpu, a machine built on it and the engine's
 * log lines since the test began.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "engine/log/log.h"
#include "script/compiler/assembler.h"
#include "script/compiler/container.h"
#include "script/dynamic/framework_log.h"
#include "script/vm/cpu_base.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

// Compiles a source whose lines are separated by "|".
inline Shared<Script> Compile(std::string source, const GSAssemblerOptions& options = {}) {
    // Every "|" is replaced, even inside a quoted text, so a source can't contain one.
    std::ranges::replace(source, '|', '\n');
    return GSAssemblerLite().assemble(source, options);
}

// "int32 5", "double 5", "text 5", "null"
inline std::string Shown(const Value& value) {
    if (value.IsNull() || value.IsUndefined()) return std::string(KindName(value.Kind()));
    return Format("{0} {1}", KindName(value.Kind()), TextOf(value));
}

// What the action returns or, after a "!", the type and message of what it throws.
template <class Action>
std::string Outcome(const Action& action) {
    try {
        return Shown(action());
    } catch (const Exception& error) {
        return Format("!{0}: {1}", error.TypeName(), error.Message());
    }
}

struct ScriptCase {
    const char* source;
    const char* outcome;  // of an error, the start is enough
};

class ScriptTest : public testing::Test {
protected:
    // The switch is static and would otherwise stay on for the tests that follow.
    ~ScriptTest() override { as3r::TZKRLogDebugger::strongDebugMode = false; }

    std::string Run(const std::string& source, const RunRequest& request = {}) {
        return Outcome([&] { return vm->runScript(Compile(source), request); });
    }

    // Runs each case on a new machine, with the fast paths and without.
    void Check(std::initializer_list<ScriptCase> cases, const Value& thisObj = {}) {
        for (const ScriptCase& c : cases) {
            for (const bool optimize : {true, false}) {
                const auto machine = MakeShared<GSVirtualMachine>(cpu);
                std::string outcome = Outcome([&] {
                    return machine->runScript(Compile(c.source, {.optimize = optimize}), {.thisObj = thisObj});
                });
                // Only errors are cut: for "!as3R.Error" the first 11 characters are compared. A
                // shorter outcome stays whole and fails the comparison.
                if (c.outcome[0] == '!') outcome = outcome.substr(0, std::string_view(c.outcome).size());
                EXPECT_EQ(outcome, c.outcome) << c.source << (optimize ? "" : " (not optimized)");
            }
        }
        // The machines above were built on the same cpu, so it is pointed back at the fixture's
        // own machine.
        cpu->setVM(vm.Get());
    }

    Shared<CSharpGSCpuBase> cpu = MakeShared<CSharpGSCpuBase>();
    Shared<GSVirtualMachine> vm = MakeShared<GSVirtualMachine>(cpu);
    std::vector<std::string> log;

private:
    // Declared after `log` and so destroyed before it, which keeps the captured list alive as long
    // as the subscription.
    engine::LogSubscription _subscription =
        engine::Log::Subscribe([this](const engine::LogLine& line) { log.push_back(line.text); });
};

}  // namespace rail::gs
