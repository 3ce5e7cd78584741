#include "devtools/scripts/script_executor.h"

#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"

namespace rail {

ScriptExecutor::ScriptExecutor(Shared<gs::GSCpu> cpu, const String& name)
    : _machine(MakeShared<gs::GSVirtualMachine>(std::move(cpu), nullptr, name)) {}

ScriptExecutor::~ScriptExecutor() = default;

Value ScriptExecutor::Execute(std::string_view source, std::span<const Value> args) {
    const Shared<gs::GSVirtualMachine> machine = _machine;  // the script may destroy this executor
    const Shared<gs::Script> script = logic::LogicManager::Compile(source, machine->id);
    if (script == nullptr) return {};
    machine->clear();
    return machine->runScript(script, {.args = args});
}

}  // namespace rail
