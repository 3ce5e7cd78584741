/*
 * Runs a script machine in passes. A pass executes lines from `_ptr` on until `CanRun` says no,
 * and a tick, a resume or a new run starts the next one. `runScript` lets errors out to its
 * caller, while ticks, `resume` and `quickReboot` go through `tryOEFEfficientOptimized`, which
 * offers them to the error callback. Both ways lead to `OEFEfficientOptimized`, which alternates
 * between running lines and finishing try blocks. Within a pass, FastLoop takes the lines that it
 * can, and handlers run the rest.
 */
#include "base/text/format.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_context.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/wide_cast.h"
#include "script/vm/fast_loop.h"
#include "script/vm/step.h"

// How runs start, pause and continue, and the loop over their lines.
namespace rail::gs {

// The scope of one dispatch pass. Passes nest when a command calls back into a machine.
class GSVirtualMachine::Pass {
public:
    // The depth check comes before the counters change, because a constructor that throws gets no
    // destructor call to undo them. A machine with a parent leaves the shared CPU as it is; any
    // other takes it over and remembers which machine it served.
    explicit Pass(GSVirtualMachine& vm) : outerTryBlocks(vm._tryBlocks.size()), _vm(vm), _keepAlive(&vm) {
        if (_nested >= maxNestedPasses) vm.ThrowTooDeep("scripts that run inside each other");
        ++_nested;
        ++vm._passCount;
        if (vm._context != nullptr) _use.emplace(*vm._context);
        if (!vm._cpu || vm._parent || vm._cpu->getVM() == &vm) return;
        _cpu = vm._cpu;
        _interrupted = _cpu->getVM();
        _cpu->GSCpu::setVM(&vm);
    }
    Pass(const Pass&) = delete;
    Pass& operator=(const Pass&) = delete;
    ~Pass() {
        --_nested;
        --_vm._passCount;
        if (_vm._tryBlocks.size() > outerTryBlocks) _vm._tryBlocks.resize(outerTryBlocks);
        // The CPU goes back only to a machine that is still inside a pass of its own.
        if (_interrupted && _interrupted->IsDispatching()) _cpu->GSCpu::setVM(_interrupted.Get());
    }

    const std::size_t outerTryBlocks;

private:
    static constinit inline thread_local std::int32_t _nested = 0;

    GSVirtualMachine& _vm;
    const Value _keepAlive;
    std::optional<as3r::ScriptContext::Use> _use;
    // Machines may share a CPU, which works for the one whose lines run.
    Shared<GSCpu> _cpu;
    Ref<GSVirtualMachine> _interrupted;
};

Value GSVirtualMachine::runScript(const Shared<Script>& newScript, const RunRequest& request) {
    const Value keepAlive = this;
    OnRunRequested(newScript ? newScript.Get() : script().Get(), request.ptr);
    std::shared_ptr<Binding> callee = newScript ? Bind(newScript) : _binding;
    if (callee == nullptr) throw NullReferenceException("the script machine " + id.Str() + " has no script to run");
    const bool isCall = request.callAsFunction && _depth >= 0;
    if (!isCall) _binding = callee;
    // Resolved before a frame is entered, so an unknown label or an old version throws while the
    // depth and `_ptr` are still unchanged.
    const std::int32_t start = FindStart(*callee->script, request.ptr);
    if (isCall) {
        EnterAsFunction(std::move(callee));
    } else {
        EnterTopLevel();
    }
    _ptr = start;

    if (!request.thisObj.IsNull()) {
        thisObj = request.thisObj;
        setMem("$this", thisObj, false);
    }
    _running = true;
    _paused = false;
    _sleepTimer = 0;
    setParamsWithArray(request.args);
    for (const auto& [name, value] : _pendingVariables) setMem(name, value);
    _pendingVariables.Clear();

    OEFEfficientOptimized();
    return reg;
}

std::int32_t GSVirtualMachine::FindStart(const Script& script, const Value& ptr) {
    // Integer division keeps only the thousands: if the current version were 2345, the limit would
    // be 2000, so 1999 is refused and 2000 accepted.
    if (script.version < Script::currentVersion / 1000 * 1000) {
        throw as3r::Error("GSVM版本" + toVersionString(Script::currentVersion) + "无法执行较老版本脚本" +
                          toVersionString(script.version));
    }
    const bool isLabel = ptr.Kind() == ValueKind::Text;
    const std::int32_t line = isLabel ? script.LineOfLabel(ptr.TextView()) : as3r::WideCast::ToInt(ptr);
    if (isLabel && line == 0) throw as3r::Error("GSVirtualMachine::找不到代码开始标签" + ptr.Text().Str());
    if (script.usePrivateVarStack) throw as3r::Error("脚本过于老旧，已不受支持");
    if (script.stackSize > maxLocalSlots)
        throw as3r::Error(Format("the script wants {0} local slots", *script.stackSize));
    return line;
}

// Variables keep their values from earlier runs; only a stack that is far too long is cut.
void GSVirtualMachine::EnterTopLevel() {
    _depth = 0;
    _judgeFail = false;
    const auto wanted = static_cast<std::size_t>(std::max(_binding->script->stackSize.value_or(0), 0));
    const std::size_t size = _locals->items.size();
    // With 10 slots wanted, a stack of 40 is cut to 10, but one of 30 stays because it isn't above
    // 32. With 20 wanted, 40 stays too, as it isn't more than double.
    if (size < wanted || (size > 32 && size > 2 * wanted)) _locals->items.resize(wanted);
}

Value GSVirtualMachine::inner_quickCall(std::int32_t line) {
    if (_depth < 0) {
        _depth = 0;
    } else {
        // The frame must be pushed before `quickReboot` overwrites `_ptr`, which is where the
        // caller continues after the return. A machine at negative depth has no caller, so it gets
        // no frame.
        PushFrame();
    }
    return quickReboot(line);
}

Value GSVirtualMachine::quickReboot(std::int32_t line) {
    const Value keepAlive = this;
    _ptr = line;
    tryOEFEfficientOptimized();
    return reg;
}

void GSVirtualMachine::pause() {
    // A second pause must not get further, or it would save `suspended` over the ticks that were
    // really left.
    if (std::exchange(_paused, true)) return;
    _savedSleepTimer = std::exchange(_sleepTimer, suspended);
}

void GSVirtualMachine::resume() {
    if (!_running || !_paused) return;
    _paused = false;
    _sleepTimer = std::exchange(_savedSleepTimer, 0);
    tryOEFEfficientOptimized();
}

void GSVirtualMachine::Sleep(std::int32_t ticks) {
    _sleepTimer = ticks;
    if (const Driver driver = _driverOn ? _driverOn : defaultDriverOnFunc) driver(*this);
}

void GSVirtualMachine::SwitchDriverOff() {
    if (const Driver driver = _driverOff ? _driverOff : defaultDriverOffFunc) driver(*this);
}

void GSVirtualMachine::setProcessDrivers(Driver onFunction, Driver offFunction) {
    // Runs while the old drivers are still installed. Afterwards a pair is taken whole or not at
    // all: with one function missing, both fall back to the defaults.
    shut();
    const bool hasBoth = onFunction && offFunction;
    _driverOn = hasBoth ? std::move(onFunction) : nullptr;
    _driverOff = hasBoth ? std::move(offFunction) : nullptr;
}

void GSVirtualMachine::OEFEfficientShell() {
    // After `Sleep(3)` the end of the pass lowers the timer to 2, two ticks lower it to 0, and the
    // third tick runs lines again.
    if (_sleepTimer < 1) return tryOEFEfficientOptimized();
    --_sleepTimer;
}

void GSVirtualMachine::tryOEFEfficientOptimized() {
    const Value keepAlive = this;
    try {
        // When one of the catch clauses below runs, unwinding has already ended this pass, so
        // `IsDispatching` in `TellErrorCallback` speaks of outer passes only.
        OEFEfficientOptimized();
    } catch (const as3r::Error& error) {
        LogReport();
        if (!TellErrorCallback(error)) as3r::TZKRLogDebugger::fatalError(error);
    } catch (const Exception& error) {
        if (!TellErrorCallback(error)) throw;
    }
}

bool GSVirtualMachine::TellErrorCallback(const Exception& error) {
    if (IsDispatching()) return false;  // an outer pass goes on
    // The callback serves for one error. It is cleared before the call, so one that it installs
    // itself survives.
    const ErrorCallback callback = std::exchange(_errorCallback, nullptr);
    if (callback) callback(error);
    return static_cast<bool>(callback);
}

void GSVirtualMachine::LogReport() { as3r::TZKRLogDebugger::LogError(GenerateErrorReport()); }

void GSVirtualMachine::OEFEfficientOptimized() {
    const Pass pass(*this);
    while (true) {
        try {
            RunLines();
        } catch (const as3r::Error& error) {
            // Only try blocks opened in this pass may catch. An error that none of them takes
            // leaves the pass without counting the tick.
            if (CatchInTryBlocks(error, pass.outerTryBlocks)) continue;
            throw;
        }
        if (_tryBlocks.size() <= pass.outerTryBlocks) break;
        FinishTryStage(PopTryBlock());
    }
    // A nested pass belongs to the same tick: counting it would let the outer one run on through a short sleep.
    if (_passCount == 1) --_sleepTimer;
}

void GSVirtualMachine::RunLines() {
    std::shared_ptr<Binding> binding;  // a handler may detach the script that it belongs to
    while (CanRun()) {
        if (binding != _binding) binding = _binding;
        ReserveSlots(*binding);
        const std::vector<const Instruction*>& entries = binding->program->Fast().entries;
        // Recording bypasses FastLoop, which would run many lines without noting them.
        if (_debugLogCap > 0) {
            _recentLines[_recordedLines++ % _recentLines.size()] = _ptr;
        } else if (static_cast<std::size_t>(_ptr) < entries.size()) {
            const Instruction* entry = entries[_ptr];
            // An `Exit` of this very line would stop the loop at once, so the handler is called
            // directly. An `Exit` with another line number still needs the loop, which moves
            // `_ptr` to that line.
            const bool isForHandler = entry->opcode == Opcode::Exit && entry->line == _ptr;
            if (!isForHandler && FastLoop::Run(*this, *binding, entry) == FastLoop::Stop::AtReturn) {
                ++_ptr;
                Return(1);
                continue;
            }
        }
        RunLine(*binding);
    }
}

// Operands are read without a range check. Host code and sub-machines may have shortened the stack since the last line.
void GSVirtualMachine::ReserveSlots(const Binding& binding) {
    const std::size_t needed = binding.program->SlotCount();
    if (_locals->items.size() < needed) _locals->items.resize(needed);
}

void GSVirtualMachine::RunLine() {
    const std::shared_ptr<Binding> binding = _binding;
    ReserveSlots(*binding);
    RunLine(*binding);
}

void GSVirtualMachine::RunLine(Binding& binding) {
    const BoundLine& line = binding.program->LineAt(_ptr);
    // Advanced before the handler runs, so a jump can simply overwrite it and a call saves the
    // line after itself. After an error `_ptr` is therefore one past the failed line, which
    // `getPrevLine` relies on.
    ++_ptr;
    Step step(*this, binding, line);
    line.run(step);
}

const Line& GSVirtualMachine::LineAt(std::int32_t ptr) const {
    if (_binding == nullptr) throw as3r::Error("尚未加载脚本");
    return *_binding->program->LineAt(ptr).line;
}

Value GSVirtualMachine::OperandAt(std::int32_t ptr, std::size_t position) const {
    const Place place = _binding->program->LineAt(ptr).operands.at(position);
    if (place.GetSpace() == Place::Space::Local) return _locals->At(place.Index());
    if (place.GetSpace() == Place::Space::Cell) return _binding->cells[place.Index()];
    return _binding->program->Constants()[place.Index()];
}

}  // namespace rail::gs
