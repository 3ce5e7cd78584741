#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/error/exception.h"
#include "base/value/callable.h"
#include "base/value/collection.h"
#include "script/compiler/script.h"
#include "script/vm/cpu.h"

namespace rail::as3r {
class Error;
class MethodClosure;
class ScriptContext;
}  // namespace rail::as3r

namespace rail::gs {

struct Binding;
struct Instruction;

struct RunRequest {
    Value ptr = 1;  // a line number or a label
    Value thisObj;  // null keeps the current one
    // During a run: return to the interrupted line afterwards. The lines after it then run inside this call too.
    bool callAsFunction = false;
    std::span<const Value> args;  // become $__param0, $__param1, ...
};

// Runs compiled scripts. Commands leave their result in one register; variables are slots of a local stack that all
// functions of a script share. Everything runs inside the call that starts or resumes it, until the script returns,
// sleeps or pauses. A machine serves one thread at a time.
//
// Only as3r::Error is caught by guarded passes and try blocks. After any error the machine is still `running`, with
// the pointer behind the failed line, and can start a new run.
class GSVirtualMachine : public as3r::AirObject {
public:
    using Driver = std::function<void(GSVirtualMachine&)>;

    static constexpr std::int32_t maxCallDepth = 100'000;
    static constexpr std::int32_t maxNestedPasses = 500;  // on one thread; each of them takes native stack

    // A sub-machine has a parent. It may share the parent's local stack, and the CPU keeps pointing to the parent.
    explicit GSVirtualMachine(Shared<GSCpu> hostCpu = {}, GSVirtualMachine* parent = nullptr, String name = "main",
                              Shared<ValueList> stack = {});
    ~GSVirtualMachine() override;

    // Scripts

    // Throws as3r::Error, and keeps the old script, if a line has no handler.
    void setScript(const Shared<Script>& newScript);
    Shared<Script> script() const;
    void extendFromScript(const Shared<Script>& superScript, const Shared<Script>& childScript = {});
    // Replaces a command for the scripts that this machine attaches afterwards. The handler gets the line's operands.
    void addTempFunctionPatch(Command code, Shared<Callable> handler);
    static bool ScriptHasLabel(const Script& script, std::string_view label) { return script.LineOfLabel(label) != 0; }
    bool hasLabel(std::string_view label) const { return getPtrByLabel(label) != 0; }
    std::int32_t getPtrByLabel(std::string_view label) const;  // 0 if there is none
    static std::string toVersionString(std::int32_t version);

    // Running

    // Runs `newScript`, or else the attached one, and returns the register.
    Value runScript(const Shared<Script>& newScript = {}, const RunRequest& request = {});
    // These run a guarded pass, which logs an as3r::Error with a report instead of throwing it.
    Value inner_quickCall(std::int32_t line);  // calls the function at that line
    Value quickReboot(std::int32_t line);      // continues at that line
    void resume();
    void OEFEfficientShell();  // one tick of a driver: counts a sleep down, or continues
    void tryOEFEfficientOptimized();
    void OEFEfficientOptimized();  // an unguarded pass

    void pause();
    void shut();  // ends the run and calls the end callback
    void shutTree();
    void clear(bool clearStack = true);  // for reuse with another script
    void destroy();                      // for good; calls no end callback
    void releaseDirtyDic();              // drops the values that runs have left in variables and operands

    // Called once, when the run ends: with nothing, `args`, or the machine and `args`, as the closure declares.
    void setEndCallback(Shared<as3r::MethodClosure> callback, Value args = Value::Undefined());
    void setEndCallback(std::function<void()> callback);
    void clearEndCallback();
    void runEndCallback();  // without clearing it
    // Called with an error that ends the run after a wait, when there is no caller left to catch it. The run's end and
    // `clearEndCallback` clear it.
    using ErrorCallback = std::function<void(const Exception& error)>;
    void setErrorCallback(ErrorCallback callback) { _errorCallback = std::move(callback); }
    // A driver that is switched on calls OEFEfficientShell once per tick. Without one, a sleeping script stays asleep.
    void setProcessDrivers(Driver onFunction, Driver offFunction);
    static inline Driver defaultDriverOnFunc, defaultDriverOffFunc;

    // Runs the attached script from `line` on a new sub-machine, which is kept only while it is suspended.
    Value subThread(std::int32_t line, String name, bool useSameMemory);
    void removeChild(std::string_view name) { _subThreadVMs.Erase(name); }
    const OrderedMap<String, Shared<GSVirtualMachine>>& subThreadVMs() const { return _subThreadVMs; }

    // State

    bool running() const { return _running; }
    bool IsDispatching() const { return _passCount > 0; }  // one of its passes is on the call stack
    bool isPaused() const { return _paused; }
    bool destroied() const { return _destroyed; }
    std::int32_t sleepTimer() const { return _sleepTimer; }
    const Value& getReg() const { return reg; }
    void setReg(Value value) { reg = std::move(value); }
    std::int32_t getPtr() const { return _ptr; }  // the next line; during a command, the one after it
    void setPtr(std::int32_t ptr) { _ptr = ptr; }

    // Names start with "$". While no script runs, the value is kept for the next run.
    void setMem(std::string_view key, Value value, bool allowCreate = true);
    Value getMem(std::string_view key) const;  // null for an unknown name
    void setMemByStackIndex(std::int32_t index, Value value);
    Value getMemByStackIndex(std::int32_t index) const;
    void setParamsWithArray(std::span<const Value> args);
    void setParams(std::span<const Value> args);
    void setMemWithCpuOgArgs(std::int32_t index, const Value& value);
    const Shared<ValueList>& getLocalStack() const { return _locals; }
    void _pushStack0();  // continues on an empty local stack
    void _popStack0();

    GSCpu* getCpu() const { return _cpu.Get(); }
    void changeCpu(Shared<GSCpu> newCpu, bool destroyOld);
    void setCpu(Shared<GSCpu> newCpu, bool destroyOld);  // does nothing for the current one

    // Diagnostics. Unless `debugLogCap` is set, fast code skips storing register values that nothing reads, so a report
    // may lack them.

    std::int32_t getCurrentLine(std::int32_t ptr = -1) const;  // source lines; -1 if unknown
    std::int32_t getPrevLine() const;
    String sourceCode() const;
    String scriptName() const;
    void setScriptName(const String& name);
    std::int32_t debugLogCap() const { return _debugLogCap; }
    void setDebugLogCap(std::int32_t capacity);                    // from 1 on, reports list the last 20 lines that ran
    std::string GenerateErrorReport(std::int32_t maxSize = 2000);  // also cuts the local stack to the script's size
    std::string getDebugContext(const Script* given = nullptr) const;

    String id;
    Value reg = Value::Undefined();
    Value thisObj = Value::Undefined();
    String errorMessage;  // where the last error that reached a catch block happened
    bool autoClearOnShut = false;

protected:
    // For variants that watch the run.
    virtual void OnRunRequested(const Script* /*script*/, const Value& /*ptr*/) {}
    virtual void RunLines();  // while CanRun()
    bool CanRun() const { return _sleepTimer < 1 && _binding != nullptr; }
    void RunLine();                                                 // the one at the pointer, by its handler
    const Line& LineAt(std::int32_t ptr) const;                     // throws outside the attached script
    Value OperandAt(std::int32_t ptr, std::size_t position) const;  // as the handler would get it now

private:
    friend class Step;
    friend class FastLoop;
    class Pass;

    // Where to continue after a return.
    struct GSFunctionState {
        std::int32_t ptr = 0;
        const Instruction* resume = nullptr;  // the same place in fast code, if the call was made there
        std::shared_ptr<Binding> binding;
        Shared<ValueList> locals;
    };
    // A try command guards everything that runs after it, until the pass ends or it has handled an error.
    struct TryBlock {
        enum class Stage : std::uint8_t { Body, Finally, Catch, FinallyAfterCatch };

        std::int32_t slot = 0;
        std::int32_t catchLine = 0;
        std::optional<std::int32_t> finallyLine;
        Stage stage = Stage::Body;
    };

    static constexpr std::int32_t suspended = 0xFF'FFFF;  // a sleep that outlasts any run

    std::shared_ptr<Binding> Bind(const Shared<Script>& newScript) const;
    static std::int32_t FindStart(const Script& script, const Value& ptr);
    void EnterAsFunction(std::shared_ptr<Binding> callee);
    void EnterTopLevel();
    void RunLine(Binding& binding);
    void ReserveSlots(const Binding& binding);
    void Sleep(std::int32_t ticks);
    void SwitchDriverOff();
    void LogReport();
    bool TellErrorCallback(const Exception& error);
    std::string DescribeState();

    void PushFrame();
    void Return(std::int32_t levels);
    [[noreturn]] void ThrowTooDeep(std::string_view what);
    void EnterTryStage(TryBlock block, TryBlock::Stage stage, std::int32_t line);
    TryBlock PopTryBlock();
    void FinishTryStage(const TryBlock& block);
    bool CatchInTryBlocks(const as3r::Error& error, std::size_t outerBlocks);
    Value CallSuper(const Value& entry, std::span<const Value> args);

    void SetLocal(std::int32_t slot, Value value);
    std::int32_t AddVariable(std::string_view name);

    // Declared first, so that it is destroyed last and frees the reference cycles of the other members. Null in
    // sub-machines.
    std::unique_ptr<as3r::ScriptContext> _context;

    std::shared_ptr<Binding> _binding;
    Shared<ValueList> _locals;
    std::int32_t _ptr = 1;
    std::int32_t _sleepTimer = 0;  // lines run while it is below 1
    std::int32_t _savedSleepTimer = 0;
    std::int32_t _depth = -1;              // of calls; -1 outside a run
    std::vector<GSFunctionState> _frames;  // by depth, and kept for reuse
    std::vector<TryBlock> _tryBlocks;
    std::vector<Shared<ValueList>> _savedStacks;
    std::int32_t _passCount = 0;
    bool _running = false;
    bool _paused = false;
    bool _destroyed = false;
    bool _judgeFail = false;  // the last test of an if chain failed

    Shared<GSCpu> _cpu;
    Ref<GSVirtualMachine> _parent;
    OrderedMap<String, Shared<GSVirtualMachine>> _subThreadVMs;
    Shared<GSVirtualMachine> _superMachine;
    std::int32_t _nextSubThread = 0;

    OrderedMap<String, Value> _pendingVariables;
    OrderedMap<Command, Shared<Callable>> _patchedCommands;
    Shared<as3r::MethodClosure> _endCallback;
    Value _endCallbackArgs = Value::Undefined();
    ErrorCallback _errorCallback;
    Driver _driverOn, _driverOff;

    std::int32_t _debugLogCap = 0;
    std::array<std::int32_t, 20> _recentLines{};  // a ring
    std::uint64_t _recordedLines = 0;
};

// The same as its base, since every machine has a local stack of its own. Patches can still select it by a setting.
class GSVirtualMachineSafeStack final : public GSVirtualMachine {
public:
    explicit GSVirtualMachineSafeStack(Shared<GSCpu> hostCpu = {}, GSVirtualMachine* parent = nullptr,
                                       String name = "main")
        : GSVirtualMachine(std::move(hostCpu), parent, std::move(name)) {}
};

}  // namespace rail::gs
