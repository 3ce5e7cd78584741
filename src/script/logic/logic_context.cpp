/*
 * Keeps the state of a run while nodes and scripts call each other. Nodes exchange values through
 * the register and the parameters, and a stack of containers saves the parameters and receives
 * jumps. A second stack holds the script machines: pushing one can pause its caller, and popping
 * the last one it waits for resumes it with the result. A run ends through onEndShell or
 * OnErrorShell, which both take their callback out, call destory and only then report.
 */
#include "script/logic/logic_context.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/trim.h"
#include "engine/log/log.h"
#include "script/logic/logic_base.h"
#include "script/logic/logic_cpu.h"
#include "script/logic/logic_manager.h"
#include "script/vm/virtual_machine.h"

namespace rail::logic {

// A context without a machine gets `thisObj`, and ReadVariable then looks there instead of in
// machine memory. With a machine, its LogicCpu is pointed at this context, which replaces the
// context it had before.
LogicContext::LogicContext(LogicManager* manager, const Shared<gs::GSVirtualMachine>& machine)
    : _logicManager(manager) {
    if (machine == nullptr) {
        thisObj = MakeShared<as3r::AS3DynamicObject>();
        return;
    }
    _gsvmStack.push_back({machine});
    if (auto* cpu = dynamic_cast<LogicCpu*>(machine->getCpu())) cpu->context = this;
}

LogicContext::~LogicContext() = default;

void LogicContext::SetCallbacks(Product::OnEnd onEnd, Product::OnCancel onCancel, Product::OnError onError) {
    OnEnd = std::move(onEnd);
    OnCancel = std::move(onCancel);
    OnError = std::move(onError);
}

// All expressions see the old parameters, because `paramArr` is replaced only after the loop. If
// it holds {5}, a new "$param0" gives 5 in whichever place it stands.
void LogicContext::SetParam(const Value& newReg, Parameters parameters, bool isRaw) {
    // Copies are needed because `newReg` may be a reference to `reg` itself, as when a node passes
    // `run.reg`.
    const Value wanted = newReg, before = reg;
    std::vector<Value> values;
    for (const String& text : parameters) {
        values.push_back(isRaw ? Value(text) : Eval(text));
        // An expression may change the register, so the next one gets the old value back.
        reg = before;
    }
    reg = wanted;
    paramArr = std::move(values);
}

// Saves a copy of the parameters, because the step that runs next may replace them through
// SetParam.
void LogicContext::PushState(LogicContainer& container) { _stateStack.push_back({container, paramArr}); }

void LogicContext::PopState() {
    if (_stateStack.empty()) throw InvalidOperationException("the logic context has no state to pop");
    paramArr = std::move(_stateStack.back().param);
    _stateStack.pop_back();
}

// Asks the innermost container first, then the topmost machine. The result is the label if the
// container took it, the new position if the machine did, and null for an empty or unknown label
// or for an "end" that reaches the machine.
Value LogicContext::Jump(std::string_view label) {
    label = Trim(label);
    if (label.empty()) return {};
    if (!_stateStack.empty() && _stateStack.back().container->GotoLabel(label)) return label;
    gs::GSVirtualMachine* machine = gsvm();
    if (machine == nullptr) return {};
    if (label == "end") machine->shut();
    if (label == "end" || !machine->hasLabel(label)) return {};
    machine->setPtr(machine->getPtrByLabel(label));
    return machine->getPtr();
}

// Writes to both stores, so ReadVariable finds the value whether it reads `thisObj` or machine
// memory.
void LogicContext::SetLocal(const String& name, const Value& value) {
    if (thisObj != nullptr) thisObj->Set(Value(name), value);
    SetMem(name, value);
}

void LogicContext::SetMem(const String& name, const Value& value) {
    if (gs::GSVirtualMachine* machine = gsvm()) machine->setMem(name, value, true);
}

Value LogicContext::GetMem(const String& name) const { return gsvm() == nullptr ? Value() : gsvm()->getMem(name); }

Value LogicContext::ReadVariable(const String& name) {
    constexpr std::string_view parameterPrefix = "$param";
    if (name == "$reg") return reg;
    if (name == "$this") return this;
    if (name == "$true" || name == "$false") return name == "$true";
    if (name == "$null") return {};
    // Names with this prefix are reserved: with two parameters "$param1" reads the second, while
    // "$param2" and "$paramX" throw instead of being looked up as variables.
    if (name.View().starts_with(parameterPrefix)) {
        const auto index = TryParse<std::uint32_t>(name.View().substr(parameterPrefix.size()));
        if (index && *index < paramArr.size()) return paramArr[*index];
        throw OutOfRangeException(Format("there is no {0}: the logic has {1} parameters", name, paramArr.size()));
    }
    if (thisObj == nullptr) return GetMem(name);
    const Value member = thisObj->Find(Value(name));
    return member.IsUndefined() ? Value() : member;
}

void LogicContext::Echo(const String& text) const { engine::Log::Info(text); }

gs::GSVirtualMachine* LogicContext::gsvm() const { return _gsvmStack.empty() ? nullptr : _gsvmStack.back().vm.Get(); }

// The topmost machine need not be the one that is calling, since several may wait at once. The
// CPU's machine is taken only while it dispatches a command.
gs::GSVirtualMachine* LogicContext::CallingMachine() const {
    const gs::GSCpu* cpu = gsvm() == nullptr ? nullptr : gsvm()->getCpu();
    gs::GSVirtualMachine* calling = cpu == nullptr ? nullptr : cpu->getVM();
    return calling != nullptr && calling->IsDispatching() ? calling : gsvm();
}

// A caller that is already paused counts only if this context paused it for an earlier call.
// Otherwise it is stored as null, so PopVM does not resume a script that something else has
// paused.
void LogicContext::PushGSVM(const Shared<gs::GSVirtualMachine>& machine, gs::GSVirtualMachine* caller) {
    const bool calls = caller != nullptr && caller->running() && (!caller->isPaused() || IsCalling(*caller));
    if (calls) caller->pause();
    _gsvmStack.push_back({.vm = machine, .caller = calls ? caller : nullptr});
}

void LogicContext::PopVM(const gs::GSVirtualMachine& ended, const Value& regForCaller) {
    // Copied before the machine is recycled, in case the reference points into it.
    const Value result = regForCaller;
    const auto found = Find(ended);
    if (found == _gsvmStack.end()) throw InvalidOperationException("the logic context has no such machine to pop");
    const auto [machine, caller] = std::move(*found);
    // The entry must go before IsCalling is asked, or the ended machine would still count as one
    // its caller waits for.
    _gsvmStack.erase(found);
    if (_logicManager) _logicManager->RecycleGSVM(machine);
    // If a caller started A and B and A ends first, it stays paused. When B ends, B's result goes
    // into its register and it resumes.
    if (!caller || IsCalling(*caller)) return;
    caller->setReg(result);
    caller->resume();
}

// The other machines keep their order: [A, B, C] becomes [B, C, A] for A. A machine that is not on
// the stack is ignored.
void LogicContext::MakeCurrent(const gs::GSVirtualMachine& machine) {
    const auto found = Find(machine);
    if (found != _gsvmStack.end()) std::rotate(found, found + 1, _gsvmStack.end());
}

std::vector<LogicContext::StackedMachine>::iterator LogicContext::Find(const gs::GSVirtualMachine& machine) {
    return std::ranges::find(_gsvmStack, &machine, [](const auto& stacked) { return stacked.vm.Get(); });
}

bool LogicContext::IsCalling(const gs::GSVirtualMachine& machine) const {
    return std::ranges::any_of(_gsvmStack, [&](const auto& stacked) { return stacked.caller.Get() == &machine; });
}

bool LogicContext::IsWaiting() const {
    return std::ranges::any_of(_gsvmStack, [](const auto& stacked) { return stacked.vm->running(); });
}

bool LogicContext::FinishIfOver(const Value& result) {
    if (!asyn || IsWaiting()) return false;
    // The temporary Shared holds the context until FinishRoot returns.
    LogicBase::FinishRoot(*Shared<LogicContext>(this), result);
    return true;
}

Value LogicContext::onEndShell(LogicBase& node, const Value& result) {
    const Shared<LogicContext> self(this);
    // Taken out first, because destory clears the callbacks.
    const Product::OnEnd onEnd = std::move(OnEnd);
    if (onEnd) reg = result;
    // The callback comes last: it may throw, or start the next run.
    destory();
    if (onEnd) onEnd(&node, reg);
    return reg;
}

Value LogicContext::OnErrorShell(LogicBase* node, const Exception& error) {
    const Shared<LogicContext> self(this);
    const Product::OnError onError = std::move(OnError);
    destory();
    if (onError) onError(node, error);
    return reg;
}

// The test for a callback must come before OnErrorShell, which takes the callback away.
void LogicContext::FailAfterWait(const Exception& error) {
    const Ref<LogicBase> failed = currentLogic;
    if (!OnError && failed) failed->OnErrorDefault(error);
    OnErrorShell(failed.Get(), error);
}

void LogicContext::destory() {
    // Set first, so that a sequence still on the call stack stops its loop and does not pop a
    // state that is cleared below.
    destroied = true;
    SetCallbacks({}, {}, {});
    _stateStack.clear();
    // The stack is emptied before the loop, so a nested call finds no machine to shut twice.
    for (const auto& [machine, caller] : std::exchange(_gsvmStack, {})) {
        // Without its end callback, a machine that is shut here does not report an end to the run
        // being torn down.
        machine->clearEndCallback();
        machine->shutTree();
        if (_logicManager) _logicManager->RecycleGSVM(machine);
    }
    const auto [cpu, run, machine] = std::exchange(borrowedCpu, {});
    // The CPU goes back only if it still belongs to this context and the run that lent it is not
    // over.
    if (!cpu || cpu->context != this || !run || run->destroied) return;
    cpu->context = run;
    cpu->setVM(machine.Get());
}

}  // namespace rail::logic
