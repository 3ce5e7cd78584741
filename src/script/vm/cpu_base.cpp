/*
 * Fills a CPU's command table from two constant lists and runs commands by name. Built-in commands
 * are plain functions that get the register and the arguments. Block commands work on the CPU's
 * one select session, so before they run, SuspendedBlocks swaps in the session of the calling
 * machine and parks that of the previous one.
 */
#include "script/vm/cpu_base.h"

#include <memory>
#include <utility>
#include <vector>

#include "base/value/conversion.h"
#include "script/dynamic/script_error.h"
#include "script/vm/error_report.h"
#include "script/vm/native_containers.h"
#include "script/vm/reflection_commands.h"
#include "script/vm/step.h"

namespace rail::gs {

namespace {

struct BuiltInCommand {
    std::string_view name;
    Value (*run)(const Value& reg, Arguments args);
};

Value TextOfArgumentOrRegister(const Value& reg, Arguments args) {
    // The first argument is the command's name, so a count above 1 means that an operand was
    // given. An explicit null is such an operand and keeps the register out.
    return TextOrNull(args.Count() > 1 ? args[1] : reg);
}

// Operands start at index 1. One that was left out reaches the conversion as null.
constexpr BuiltInCommand builtInCommands[] = {
    {"parseFloat", [](const Value&, Arguments args) -> Value { return ConvertTo<float>(args[1]); }},
    {"parseLong", [](const Value&, Arguments args) -> Value { return ConvertTo<std::int64_t>(args[1]); }},
    {"ToString", TextOfArgumentOrRegister},
    {"toString", TextOfArgumentOrRegister},
    {"getMethodInfo", reflection::GetMethodInfo},
    {"makeGeneric", reflection::MakeGeneric},
    {"convertArguments", reflection::ConvertArguments},
    {"callMethodInfo", reflection::CallMethodInfo},
    {"callWithMethodInfo", reflection::CallWithMethodInfo},
    {"getpPrivate", reflection::GetField},
    {"setpPrivate", reflection::SetField},
    {"findMethods", reflection::FindMethods},
    {"getType", reflection::GetType},
    {"getBaseType", reflection::GetBaseType},
    {"createNativeArray", CreateNativeArray},
    {"createNativeDictionary", CreateNativeDictionary},
    {"createNativeList", CreateNativeList},
    {"getFRQGenericType", reflection::GetGenericType},
    {"createAction", reflection::CreateAction},
};

struct SessionCommand {
    std::string_view name;
    Value (SelectSession::*run)(GSVirtualMachine& vm, Arguments args);
};

// Names that share a handler are interchangeable as far as the table goes, though the handler
// still receives the name used as its first argument.
constexpr SessionCommand sessionCommands[] = {
    {"selectAllFrom", &SelectSession::StartSelect},
    {"selectAll", &SelectSession::StartSelect},
    {"selectFrom", &SelectSession::StartSelect},
    {"select", &SelectSession::StartSelect},
    {"sort", &SelectSession::StartSort},
    {"selectEnd", &SelectSession::End},
    {"endSelect", &SelectSession::End},
    {"endselect", &SelectSession::End},
    {"sortEnd", &SelectSession::End},
    {"endSort", &SelectSession::End},
    {"endsort", &SelectSession::End},
};

// While a block is open, its script may apply a row whose script runs on another machine with the same CPU. This keeps
// the open blocks of the machines that wait for such a call.
class SuspendedBlocks {
public:
    // Makes `session` that of `machine`.
    void SwitchTo(GSVirtualMachine& machine, SelectSession& session) {
        // The session already belongs to this machine, so consecutive commands of one block keep
        // their state.
        if (_owner.Get() == &machine) return;
        // Parks the current session with its owner and leaves an empty one for a machine that has
        // none parked. On the first call there is no owner yet; the block stored then is dropped
        // below.
        _blocks.push_back({std::exchange(_owner, machine), std::exchange(session, {})});
        for (Block& block : _blocks) {
            if (block.machine.Get() == &machine) session = std::move(block.session);
        }
        // Drops blocks without a running machine, and the one just restored, whose session was
        // moved out. If A opens a block and B then selects, A is parked; A's next block command
        // restores it, and B's block goes if B has ended.
        std::erase_if(_blocks, [&](const Block& block) {
            return !block.machine || !block.machine->running() || block.machine.Get() == &machine;
        });
    }

private:
    struct Block {
        Ref<GSVirtualMachine> machine;
        SelectSession session;
    };

    Ref<GSVirtualMachine> _owner;
    std::vector<Block> _blocks;
};

}  // namespace

CSharpGSCpuBase::CSharpGSCpuBase() {
    for (const BuiltInCommand& command : builtInCommands) {
        // The register is copied, so a command keeps its starting value even if the register
        // changes while it runs. The captured reference stays valid because the table is static.
        AddExtension(command.name, [this, &command](Arguments args) { return command.run(Value(getReg()), args); });
    }
    // Shared, because the block commands must agree on the current owner. It lives as long as one
    // of their functions does.
    const auto suspended = std::make_shared<SuspendedBlocks>();
    for (const SessionCommand& command : sessionCommands) {
        AddExtension(command.name, [this, &command, suspended](Arguments args) {
            // Has to come before the command, which would otherwise work on another machine's
            // block.
            suspended->SwitchTo(VM(), _selectSession);
            return (_selectSession.*command.run)(VM(), args);
        });
    }
}

Value CSharpGSCpuBase::exec(Arguments args) {
    const std::string_view name = ExpectKind(ValueKind::Text, args[0]).TextView();
    const Extension* found = extensionDic.Find(name);
    if (found == nullptr) throw as3r::Error("GSVM无法解释的命令" + std::string(name));
    return Extension(*found)(args);  // a copy, since the command may change the table
}

}  // namespace rail::gs
