/*
 * Attaches scripts to a machine, gives access to their variables, and ends runs. An attached
 * script is held as a binding of script, program and cells, and variable names resolve through the
 * script to slots of the local stack; values set by name while nothing runs wait in a pending map.
 * There are three ways to stop: shut ends the run but keeps the script, clear also drops the
 * script so that another can follow, and destroy makes later attachments throw. Callbacks may
 * re-enter the machine, so shutting down updates its state before calling them.
 */
#include "script/vm/virtual_machine.h"

#include "base/text/format.h"
#include "script/access/typed_closures.h"
#include "script/dynamic/script_context.h"
#include "script/dynamic/script_error.h"
#include "script/vm/program.h"

// Construction, scripts, variables, and the end of a run. The other sources of the class are named after their topics.
namespace rail::gs {

GSVirtualMachine::GSVirtualMachine(Shared<GSCpu> hostCpu, GSVirtualMachine* parent, String name,
                                   Shared<ValueList> stack)
    : id(std::move(name)),
      _context(parent == nullptr ? std::make_unique<as3r::ScriptContext>() : nullptr),
      _locals(stack ? std::move(stack) : MakeShared<ValueList>()),
      _cpu(std::move(hostCpu)),
      _parent(parent) {
    if (parent == nullptr && _cpu) _cpu->setVM(this);
}

GSVirtualMachine::~GSVirtualMachine() { reg = thisObj = {}; }  // they would outlive the context

// Builds a binding without attaching it. As setScript assigns only after this returns, an
// exception leaves the old script in place.
std::shared_ptr<Binding> GSVirtualMachine::Bind(const Shared<Script>& newScript) const {
    // Attaching the current script again keeps its binding, cells included, so a patch added
    // meanwhile doesn't reach it.
    if (_binding != nullptr && _binding->script == newScript) return _binding;
    if (_destroyed) throw InvalidOperationException("the script machine " + id.Str() + " has been destroyed");
    const auto bindPlain = [](const Script& script) { return std::make_shared<const Program>(script); };
    // Patches belong to this machine, so a patched program is built afresh instead of going
    // through the script's cache.
    std::shared_ptr<const Program> program = _patchedCommands.IsEmpty()
                                                 ? newScript->CachedProgram(bindPlain)
                                                 : std::make_shared<const Program>(*newScript, _patchedCommands);
    // Taken before `program` is moved from below. The move hands over the pointer only, so the
    // Program stays where it is.
    const std::span<const Value> cells = program->InitialCells();
    return std::make_shared<Binding>(
        Binding{.script = newScript, .program = std::move(program), .cells = {cells.begin(), cells.end()}});
}

void GSVirtualMachine::setScript(const Shared<Script>& newScript) { _binding = newScript ? Bind(newScript) : nullptr; }

Shared<Script> GSVirtualMachine::script() const { return _binding == nullptr ? nullptr : _binding->script; }

// Without `childScript`, the attached script is the child. Both bindings are discarded: the
// attached script doesn't change, and a failing Bind throws before the two are linked.
void GSVirtualMachine::extendFromScript(const Shared<Script>& superScript, const Shared<Script>& childScript) {
    const Shared<Script> child = childScript ? childScript : script();
    Bind(superScript);  // so that a script that can't run is refused now
    Bind(child);
    GSInhertanceUtils::setRuntimeInhertance(child, superScript);
}

void GSVirtualMachine::addTempFunctionPatch(Command code, Shared<Callable> handler) {
    _patchedCommands.Set(code, std::move(handler));
}

std::int32_t GSVirtualMachine::getPtrByLabel(std::string_view label) const {
    return _binding == nullptr ? 0 : _binding->script->LineOfLabel(label);
}

// The last two parts take three decimal digits each: 1002003 gives "1.2.3", and 12034 gives
// "0.12.34".
std::string GSVirtualMachine::toVersionString(std::int32_t version) {
    return Format("{0}.{1}.{2}", version / 1'000'000, version / 1000 % 1000, version % 1000);
}

void GSVirtualMachine::shut() {
    if (!_running) return;
    const Value keepAlive = this;  // the parent, or the end callback, may drop the last reference
    _savedStacks.clear();
    _frames.clear();
    _tryBlocks.clear();
    _depth = -1;
    thisObj = {};
    // Cleared before the driver, the parent and the callback are reached, so that a nested shut
    // returns at once.
    _running = false;
    SwitchDriverOff();
    // CanRun needs a timer below 1, so a pass whose command called shut runs no further lines.
    _sleepTimer = suspended;
    if (_parent) _parent->removeChild(id);
    if (autoClearOnShut) releaseDirtyDic();

    _errorCallback = nullptr;
    // Taken out before the call, so it can't run twice, and a callback that it sets itself for a
    // next run is kept.
    const Shared<as3r::MethodClosure> callback = std::exchange(_endCallback, nullptr);
    if (!callback) return;
    const Value arguments[] = {keepAlive, _endCallbackArgs};
    // Counts from the end: a Length of 1 passes just the args, 2 or more the machine and then the
    // args.
    callback->apply({}, std::span(arguments).last(std::clamp(callback->Length(), 0, 2)));
}

void GSVirtualMachine::shutTree() {
    shut();
    // Each running child erases itself from this map in its shut, which would disturb a loop over
    // the map itself. The local map also keeps the children alive meanwhile.
    const auto children = std::exchange(_subThreadVMs, {});
    for (const auto& [name, child] : children) child->shutTree();
}

void GSVirtualMachine::clear(bool clearStack) {
    // Comes first because shutTree empties `_frames`, whose local stacks are cleared here too.
    if (_binding != nullptr) releaseDirtyDic();
    shutTree();
    if (_binding == nullptr || clearStack) _locals->items.clear();
    reg = {};
    _pendingVariables.Clear();
    _binding = nullptr;
    // Only after shutTree, since shut needs the parent to remove this machine from its children.
    _parent = nullptr;
    _frames.clear();
    _depth = -1;
    _ptr = 1;
    _sleepTimer = _savedSleepTimer = 0;
    _paused = _running = false;
    if (_context != nullptr) _context->Collect();
}

void GSVirtualMachine::destroy() {
    if (const Shared<GSCpu> cpu = std::exchange(_cpu, nullptr)) cpu->destroy();
    _pendingVariables.Clear();
    pause();
    SwitchDriverOff();
    _running = false;
    // Without a binding CanRun is false, which also stops a pass that is still on the call stack.
    _binding = nullptr;
    _frames.clear();
    _tryBlocks.clear();
    _depth = -1;
    _patchedCommands.Clear();
    _driverOn = _driverOff = nullptr;
    clearEndCallback();
    _destroyed = true;
}

// Empties the lists in place, so a machine that shares this local stack loses its values too.
void GSVirtualMachine::releaseDirtyDic() {
    thisObj = {};
    _locals->items.clear();
    for (const GSFunctionState& frame : _frames) frame.locals->items.clear();
    if (_binding != nullptr) _binding->ResetCells();
}

void GSVirtualMachine::setEndCallback(Shared<as3r::MethodClosure> callback, Value args) {
    _endCallback = std::move(callback);
    _endCallbackArgs = std::move(args);
}

// An empty function clears the error callback as well; any other leaves that one alone.
void GSVirtualMachine::setEndCallback(std::function<void()> callback) {
    if (!callback) return clearEndCallback();
    setEndCallback(MakeShared<as3r::ActionClosure0>(nullptr, "endCallback", std::move(callback)));
}

void GSVirtualMachine::clearEndCallback() {
    // The typed null selects the closure overload. The other one would call back here without end.
    setEndCallback(Shared<as3r::MethodClosure>());
    _errorCallback = nullptr;
}

void GSVirtualMachine::runEndCallback() {
    // Copies, so that the callback may replace or clear itself while it runs.
    const Shared<as3r::MethodClosure> callback = _endCallback;
    const Value argument = _endCallbackArgs;
    if (callback) callback->apply({}, std::span(&argument, callback->Length() > 0 ? 1 : 0));
}

// An unknown name is ignored during a run if `allowCreate` is false. Outside a run, the value is
// stored as pending either way.
void GSVirtualMachine::setMem(std::string_view key, Value value, bool allowCreate) {
    if (!key.starts_with('$')) throw as3r::Error("GSVM:setMem的key必须以$开头");
    if (_binding == nullptr || !_running) {
        _pendingVariables.Set(key, std::move(value));
    } else if (const std::int32_t* known = _binding->script->variables.Find(key)) {
        SetLocal(*known, std::move(value));
    } else if (allowCreate) {
        const std::int32_t slot = AddVariable(key);
        SetLocal(slot, std::move(value));
        _binding->script->stackSize = slot + 1;
    }
}

// The name is added to the script, so other machines see it too, and may have added slots beyond this stack's end.
std::int32_t GSVirtualMachine::AddVariable(std::string_view name) {
    Script& attached = *_binding->script;
    // Takes the first slot beyond all known uses. With 5 values on the stack, 4 program slots, a
    // stackSize of 6 and a highest variable slot of 6, the result is 7, and setMem then sets
    // stackSize to 8.
    auto slot = static_cast<std::int32_t>(std::max(_locals->items.size(), _binding->program->SlotCount()));
    slot = std::max(slot, attached.stackSize.value_or(0));
    for (const auto& entry : attached.variables) slot = std::max(slot, entry.value + 1);
    return attached.variables.Add(name, slot);
}

Value GSVirtualMachine::getMem(std::string_view key) const {
    // Pending values are looked up only while no script is attached. With one, the slot is read,
    // even between runs.
    if (_binding == nullptr) {
        const Value* pending = _pendingVariables.Find(key);
        return pending == nullptr ? Value() : *pending;
    }
    const std::int32_t* slot = _binding->script->variables.Find(key);
    return slot == nullptr ? Value() : getMemByStackIndex(*slot);
}

void GSVirtualMachine::setMemByStackIndex(std::int32_t index, Value value) {
    if (_binding == nullptr) throw as3r::Error("尚未加载脚本");
    SetLocal(index, std::move(value));
}

void GSVirtualMachine::SetLocal(std::int32_t slot, Value value) {
    std::vector<Value>& slots = _locals->items;
    const auto index = static_cast<std::size_t>(slot);
    // A negative slot turns into a huge index, so this one comparison sends it to the range check
    // as well. Writing slot 7 of a stack of 3 grows it to 8.
    if (index >= slots.size()) {
        if (slot < 0 || slot >= maxLocalSlots) throw OutOfRangeException(Format("there is no local slot {0}", slot));
        slots.resize(index + 1);
    }
    slots[index] = std::move(value);
}

Value GSVirtualMachine::getMemByStackIndex(std::int32_t index) const {
    if (index < 0) throw OutOfRangeException(Format("there is no local slot {0}", index));
    return _locals->At(static_cast<std::size_t>(index));
}

// Works by name, so it can be used before a run, unlike setParams, which needs a frame.
void GSVirtualMachine::setParamsWithArray(std::span<const Value> args) {
    for (std::size_t i = 0; i < args.size(); ++i) setMem("$__param" + std::to_string(i), args[i]);
}

void GSVirtualMachine::setParams(std::span<const Value> args) {
    if (_frames.empty()) throw InvalidOperationException("setParams was called before any script function");
    std::int32_t slot = script()->FirstParameterSlot(_frames.back().ptr);
    // Fills consecutive slots: if the first is 4, three arguments go to 4, 5 and 6.
    for (const Value& argument : args) SetLocal(slot++, argument);
}

void GSVirtualMachine::setMemWithCpuOgArgs(std::int32_t index, const Value& value) {
    // During a command the pointer is already on the next line, so the running one is `_ptr - 1`.
    // Operands that aren't variables, and positions outside the list, are ignored.
    const std::vector<Operand>& operands = LineAt(_ptr - 1).operands;
    if (static_cast<std::size_t>(index) >= operands.size()) return;
    if (const auto* variable = std::get_if<Variable>(&operands[index])) SetLocal(variable->slot, value);
}

// Swaps the list instead of emptying it, so whoever shares the old one keeps its values.
void GSVirtualMachine::_pushStack0() { _savedStacks.push_back(std::exchange(_locals, MakeShared<ValueList>())); }

void GSVirtualMachine::_popStack0() {
    if (_savedStacks.empty()) throw InvalidOperationException("no local stack has been pushed");
    _locals = std::move(_savedStacks.back());
    _savedStacks.pop_back();
}

void GSVirtualMachine::changeCpu(Shared<GSCpu> newCpu, bool destroyOld) {
    if (destroyOld && _cpu) _cpu->destroy();
    _cpu = std::move(newCpu);
    if (_cpu) _cpu->setVM(this);
}

void GSVirtualMachine::setCpu(Shared<GSCpu> newCpu, bool destroyOld) {
    // The comparison keeps the current CPU from being destroyed and then attached again.
    if (newCpu != _cpu) changeCpu(std::move(newCpu), destroyOld);
}

}  // namespace rail::gs
