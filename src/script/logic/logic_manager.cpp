#include "script/logic/logic_manager.h"

#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "script/compiler/assembler_v2.h"
#include "script/logic/logic_context.h"
#include "script/logic/logic_cpu.h"
#include "script/vm/debugger.h"

namespace rail::logic {

LogicManager::LogicManager() = default;
LogicManager::~LogicManager() { ReleaseAll(); }

void LogicManager::InitParams() { _lastScenesCopies.clear(); }

void LogicManager::Clear() {
    HOT_PATCH(LogicManager, Clear);
    ReleaseAll();
    ManagerBase::Clear();
}

void LogicManager::Destroy() {
    ReleaseAll();
    ManagerBase::Destroy();
}

Shared<gs::GSVirtualMachine> LogicManager::CreateVM(const Shared<LogicCpu>& cpu, bool debug) {
    HOT_PATCH(LogicManager, CreateVM, cpu, debug);
    auto& pool = debug ? _debuggerVMPool : _vmPool;
    Shared<gs::GSVirtualMachine> machine;
    if (pool.empty()) {
        machine = debug ? MakeShared<gs::GSVirtualMachineTheDebugger>() : MakeShared<gs::GSVirtualMachine>();
    } else {
        machine = std::move(pool.back());
        pool.pop_back();
    }
    if (cpu != nullptr) {
        machine->setCpu(cpu, true);
    } else if (machine->getCpu() == nullptr) {
        const auto own = MakeShared<LogicCpu>();
        own->homeMachine = machine.Get();
        machine->setCpu(own, false);
    }
    return machine;
}

Shared<LogicContext> LogicManager::CreateContext(const Shared<LogicCpu>& cpu, bool debug) {
    HOT_PATCH(LogicManager, CreateContext, cpu, debug);
    std::erase_if(_contexts, [](const Shared<LogicContext>& context) { return context->destroied; });
    LogicContext::BorrowedCpu borrowed;
    if (cpu != nullptr) borrowed = {.cpu = cpu.Get(), .run = cpu->context, .machine = cpu->getVM()};
    const Shared<LogicContext> context = MakeShared<LogicContext>(this, CreateVM(cpu, debug));
    context->borrowedCpu = borrowed;
    return _contexts.emplace_back(context);
}

void LogicManager::RecycleGSVM(const Shared<gs::GSVirtualMachine>& machine) {
    HOT_PATCH(LogicManager, RecycleGSVM, machine);
    machine->clearEndCallback();
    machine->clear(true);
    // Only a CPU that was made for this machine stays with it.
    const auto* cpu = dynamic_cast<LogicCpu*>(machine->getCpu());
    if (cpu == nullptr || cpu->homeMachine != machine.Get()) machine->setCpu(nullptr, false);
    // A machine that ends itself is still inside its dispatch loop, which must not find another script running.
    if (machine->IsDispatching()) return;
    const bool isTracing = dynamic_cast<gs::GSVirtualMachineTheDebugger*>(machine.Get()) != nullptr;
    (isTracing ? _debuggerVMPool : _vmPool).push_back(machine);
}

Shared<gs::Script> LogicManager::Compile(std::string_view source, const String& name) {
    if (GameSetting::Instance().WIP_USE_GS_ASM_V2) return gs::GSAssemblerLiteV2().assemble(source, {}, name);
    return gs::GSAssemblerLite().assemble(source, {}, name);
}

void LogicManager::ReleaseAll() {
    for (const Shared<LogicContext>& context : std::exchange(_contexts, {})) context->destory();
    compiledScripts.clear();
    for (auto& copy : std::exchange(_recordCopies, {})) _lastScenesCopies.push_back(std::move(copy));
    _vmPool.clear();
    _debuggerVMPool.clear();
}

}  // namespace rail::logic
