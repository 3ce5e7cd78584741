#pragma once

#include <cstdint>
#include <span>

#include "devtools/scripts/bdhu_cpu.h"
#include "devtools/scripts/script_executor.h"

namespace rail {

// The CPU of the simulator's scripts. Besides the commands of patch scripts it has:
//
//     addPatch class source     patches the class with a script, whose labels are the patch points; it gets the
//                               patched object and the arguments as its parameters, and has no result
//     removePatch class
class SimulatorA2UCpu final : public BDHUCpu {
public:
    SimulatorA2UCpu();
};

// Carries out the commands that the desktop simulator sends.
class SimulatorA2UCommandProxy {
public:
    SimulatorA2UCommandProxy();

    // `packet` is a list of a command's name and its arguments. Throws for anything else, or if the command fails.
    Value Dispatch(const Value& packet);

    // Scripts reach the whole game by name; that is how the simulator prepares a battle, for example.
    Value ExecuteGS(std::string_view source, std::span<const Value> args) { return _scripts.Execute(source, args); }
    static void Drama(std::int32_t dramaId);  // previews a paragraph

private:
    ScriptExecutor _scripts;
};

}  // namespace rail
