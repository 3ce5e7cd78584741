#include "base/registry/convert.h"
#include "base/text/format.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/script_error.h"
#include "script/vm/program.h"
#include "script/vm/virtual_machine.h"

// Calls and returns, try blocks, and the further machines that a script starts.
namespace rail::gs {

namespace {

constexpr std::size_t maxOpenTryBlocks = 1 << 22;

}  // namespace

void GSVirtualMachine::PushFrame() {
    if (_depth < 0) throw InvalidOperationException("a script function was called while no script runs");
    if (_depth >= maxCallDepth) ThrowTooDeep("calls of script functions");
    const auto depth = static_cast<std::size_t>(_depth++);
    if (depth >= _frames.size()) _frames.resize(depth + 1);
    GSFunctionState& frame = _frames[depth];
    frame.ptr = _ptr;
    frame.resume = nullptr;
    if (frame.binding != _binding) frame.binding = _binding;
    if (frame.locals != _locals) frame.locals = _locals;
}

void GSVirtualMachine::Return(std::int32_t levels) {
    _depth = std::max(_depth - levels, -1);
    if (_depth < 0) {
        _sleepTimer = suspended;  // also ends a pass that was started outside a run
        return shut();
    }
    const GSFunctionState& frame = _frames[_depth];
    _ptr = frame.ptr;
    if (_binding != frame.binding) _binding = frame.binding;
    if (_locals != frame.locals) _locals = frame.locals;
}

// Not an as3r::Error, so that no try block goes on with the recursion.
void GSVirtualMachine::ThrowTooDeep(std::string_view what) {
    _depth = -1;  // a later call from the host must not return into what is left of this run
    _frames.clear();
    throw OverflowException(Format("line {0}: too many nested {1}", getPrevLine(), what));
}

// A function that the host calls gets fresh variables, unless the same script has been that deep before in this run.
void GSVirtualMachine::EnterAsFunction(std::shared_ptr<Binding> callee) {
    PushFrame();
    const auto depth = static_cast<std::size_t>(_depth);
    const bool hasStack = depth < _frames.size() && _frames[depth].binding == callee;
    _locals = hasStack ? _frames[depth].locals : MakeShared<ValueList>();
    _binding = std::move(callee);
}

void GSVirtualMachine::EnterTryStage(TryBlock block, TryBlock::Stage stage, std::int32_t line) {
    if (_tryBlocks.size() >= maxOpenTryBlocks) ThrowTooDeep("try blocks");
    PushFrame();
    _ptr = line;
    block.stage = stage;
    _tryBlocks.push_back(block);
}

GSVirtualMachine::TryBlock GSVirtualMachine::PopTryBlock() {
    const TryBlock block = _tryBlocks.back();
    _tryBlocks.pop_back();
    return block;
}

// Goes on after a stage that ended because the run was suspended or its error was only logged. A run that ends skips
// its remaining finally blocks.
void GSVirtualMachine::FinishTryStage(const TryBlock& block) {
    using enum TryBlock::Stage;
    if (block.finallyLine && (block.stage == Body || block.stage == Catch)) {
        EnterTryStage(block, block.stage == Body ? Finally : FinallyAfterCatch, *block.finallyLine);
    } else if (block.stage == Catch || block.stage == FinallyAfterCatch) {
        Return(1);
    }
}

// Normally the error is logged and the script continues with the next line. Catch blocks run in strong debug mode only.
bool GSVirtualMachine::CatchInTryBlocks(const as3r::Error& error, std::size_t outerBlocks) {
    while (_tryBlocks.size() > outerBlocks) {
        const TryBlock block = PopTryBlock();
        LogReport();
        if (!as3r::TZKRLogDebugger::strongDebugMode) {
            as3r::TZKRLogDebugger::fatalError(error);
            FinishTryStage(block);
            return true;
        }
        if (block.stage != TryBlock::Stage::Body) continue;
        if (block.finallyLine) {
            SetLocal(block.slot, Convert<as3r::Error>::Box(error));
        } else {
            errorMessage = Format("P{0}L{1}", _ptr, getCurrentLine());
            SetLocal(block.slot, errorMessage.Str() + " " + error.getStackTrace());
        }
        EnterTryStage(block, TryBlock::Stage::Catch, block.catchLine);
        return true;
    }
    return false;
}

Value GSVirtualMachine::subThread(std::int32_t line, String name, bool useSameMemory) {
    if (name.IsNullOrEmpty()) name = Format("{0}_{1}", id, _nextSubThread++);
    const auto child = MakeShared<GSVirtualMachine>(_cpu, this, name, useSameMemory ? _locals : nullptr);
    _subThreadVMs.Set(name, child);
    return child->runScript(script(), {.ptr = line, .thisObj = thisObj});
}

Value GSVirtualMachine::CallSuper(const Value& entry, std::span<const Value> args) {
    const Shared<Script> superScript = script()->super;
    if (!superScript) throw NullReferenceException("a super call was made in a script that extends none");
    if (!_superMachine) _superMachine = MakeShared<GSVirtualMachine>(nullptr, this, id.Str() + "_super");
    _superMachine->_cpu = _cpu;  // a pooled machine changes its CPU
    return _superMachine->runScript(superScript, {.ptr = entry, .thisObj = thisObj, .args = args});
}

}  // namespace rail::gs
