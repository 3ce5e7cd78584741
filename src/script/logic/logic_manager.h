#pragma once

#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "data/framework/ca_base.h"
#include "data/framework/manager_base.h"

namespace rail::gs {
class GSVirtualMachine;
class Script;
}  // namespace rail::gs

namespace rail::logic {

class LogicContext;
class LogicCpu;

// Owns the script machines that logic nodes run on, and the contexts that have not ended yet.
class LogicManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "LogicManager";

    LogicManager();
    ~LogicManager() override;
    void InitParams() override;
    void Clear() override;  // ends the runs that still wait, without their callbacks
    void Destroy() override;

    // Without a CPU the machine gets a plain `LogicCpu`. `debug` selects a tracing machine.
    Shared<gs::GSVirtualMachine> CreateVM(const Shared<LogicCpu>& cpu, bool debug);
    Shared<LogicContext> CreateContext(const Shared<LogicCpu>& cpu, bool debug);
    void RecycleGSVM(const Shared<gs::GSVirtualMachine>& machine);

    // Owns a changed copy of a record, which products may refer to, until the scene ends.
    CABase& Keep(std::unique_ptr<CABase> copy) { return *_recordCopies.emplace_back(std::move(copy)); }

    // With the assembler that the settings choose.
    static Shared<gs::Script> Compile(std::string_view source, const String& name);

    std::size_t IdleMachineCount() const { return _vmPool.size() + _debuggerVMPool.size(); }

    std::unordered_map<Ref<CABase>, Shared<gs::Script>> compiledScripts;  // of the rows with `cacheAsTZQ`

private:
    void ReleaseAll();

    std::vector<Shared<gs::GSVirtualMachine>> _vmPool;
    std::vector<Shared<gs::GSVirtualMachine>> _debuggerVMPool;
    std::vector<Shared<LogicContext>> _contexts;
    std::vector<std::unique_ptr<CABase>> _recordCopies;
    std::vector<std::unique_ptr<CABase>> _lastScenesCopies;  // its products are freed only when the next scene starts
};

}  // namespace rail::logic
