/*
 * Carries out the script commands that change which line runs next, along with throwing, callbacks
 * and threads. Handlers take operands from the Step left to right, so the order of the reads is
 * the order of the operands on the line. A loop keeps its state in local slots of the script: the
 * start command fills them and decides whether the body runs at all, and the end command updates
 * them and jumps back while passes remain.
 */
#include "script/vm/commands/flow_commands.h"

#include "base/registry/convert.h"
#include "base/text/format.h"
#include "script/dynamic/script_error.h"
#include "script/vm/error_report.h"
#include "script/vm/function_shell.h"

namespace rail::gs {

namespace {

// The state of a loop over keys, kept in the loop's hidden variable. It walks the keys as they were at its start.
struct ForsWorkspace final : Object {
    std::vector<Value> keys;
    std::size_t keyPtr = 0;
    // The end command's operands don't include the key's slot, so it is remembered here.
    std::int32_t keySlot = 0;
};

}  // namespace

// Resets what If stored, so a failed test doesn't outlast its block and reach a later elseif.
void EndIf(Step& step) { step.SetJudgeFailed(false); }

void JumpToCase(Step& step, const Value& selector) {
    const CaseIndex* cases = step.Bound().cases.get();
    // Taken even when the lookup succeeds, because the line for an unmatched selector is the
    // operand after it.
    const Value& table = step.Next();
    if (cases == nullptr) throw InvalidCastException("expected the cases of a switch, got " + Describe(table));
    const auto found = cases->find(selector);
    step.Jump(found != cases->end() ? found->second : step.NextLine());
}

// The count keeps its kind, so one that is a double fails at the end of the first pass.
void StartCountedLoop(Step& step) {
    const Value& count = step.Next();
    const std::int32_t slot = step.NextSlot();
    if (as3r::WideCast::ToDouble(count) <= 0) return step.Jump(step.NextLine());
    // The slot holds the passes left, not an index: a count of 3 gives 3, 2, 1 in the body and 0
    // after it.
    step.SetLocal(slot, count);
}

void EndCountedLoop::Run(Step& step) {
    const std::int32_t slot = step.NextSlot();
    const std::int32_t left = Exactly<std::int32_t>(step.Local(slot)) - 1;
    step.SetLocal(slot, left);
    if (left > 0) step.Jump(step.NextLine());
}

void EndCountedLoop::Emit(Emitter& emitter) {
    emitter.Add({.opcode = Opcode::EndCountedLoop, .a = emitter.NextSlot(), .targetLine = emitter.NextLine()});
}

void StartFor(Step& step) {
    const std::int32_t slot = step.NextSlot();
    const std::int32_t start = as3r::WideCast::ToInt(step.Next());
    step.SetLocal(slot, start);
    // The limit is exclusive and may be a fraction: from 0 to 2.5 the passes see 0, 1 and 2, and
    // the slot ends at 3.
    if (as3r::WideCast::ToDouble(step.Next()) <= start) step.Jump(step.NextLine());
}

void EndFor::Run(Step& step) {
    const std::int32_t slot = step.NextSlot();
    const std::int32_t next = Exactly<std::int32_t>(step.Local(slot)) + 1;
    step.SetLocal(slot, next);
    if (next < as3r::WideCast::ToDouble(step.Next())) step.Jump(step.NextLine());
}

void EndFor::Emit(Emitter& emitter) {
    const Place counter = emitter.NextSlot(), limit = emitter.Next();
    if (counter == limit) emitter.Decline();  // the instruction reads the limit after it has counted
    emitter.Add({.opcode = Opcode::EndFor, .a = counter, .b = limit, .targetLine = emitter.NextLine()});
}

void StartKeyLoop(Step& step) {
    const Value keys = as3r::FRef::getProperty(Reg::Read(step), "Keys");
    const auto loop = MakeShared<ForsWorkspace>();
    convert::CollectionOf(keys).EachItem([&](const Value& key) { loop->keys.push_back(key); });
    loop->keySlot = step.NextSlot();
    const std::int32_t workspaceSlot = step.NextSlot();
    if (loop->keys.empty()) return step.Jump(step.NextLine());
    step.SetLocal(loop->keySlot, std::exchange(loop->keys.front(), {}));
    step.SetLocal(workspaceSlot, loop);
}

void EndKeyLoop(Step& step) {
    const std::int32_t body = step.NextLine();
    const Value workspace = Var::Read(step);
    auto* loop = dynamic_cast<ForsWorkspace*>(workspace.GetObject());
    if (loop == nullptr) throw InvalidCastException("the end of a key loop was reached without its start");
    const bool hasKey = ++loop->keyPtr < loop->keys.size();
    // With keys a and b, the first end moves b out and repeats the body; the second sets the key's
    // variable to null and falls through.
    step.SetLocal(loop->keySlot, hasKey ? std::exchange(loop->keys[loop->keyPtr], {}) : Value());
    if (hasKey) step.Jump(body);
}

void RefuseRetiredLoop(Step&) { throw as3r::Error("已淘汰，请使用普通版for"); }

void CallLabel(Step& step) {
    const Value& target = step.Next();
    // The number 12 is a line, but the text "12" is looked up as a label, and so are zero and
    // negative numbers.
    const bool isLine = target.Kind() == ValueKind::Int32 && target.Integer() > 0;
    const std::int32_t line = isLine ? Exactly<std::int32_t>(target) : step.GetScript().LineOfLabel(TextOrNull(target));
    if (line == 0) throw MissingKeyException(Format("there is no label \"{0}\" to call", TextOrNull(target)));
    step.Call(line, step.Rest());
}

void CallSuper(Step& step) {
    const Value& entry = step.Next();
    step.vm.reg = step.CallSuper(entry, step.Rest());
}

void Try(Step& step) {
    const std::int32_t slot = step.NextSlot(), body = step.NextLine(), catchLine = step.NextLine();
    step.EnterTry(slot, body, catchLine, step.Remaining() > 0 ? std::optional(step.NextLine()) : std::nullopt);
}

void Throw(Step& step) {
    const Value& thrown = step.Next();
    if (thrown.Kind() == ValueKind::Text) throw as3r::Error::Of(thrown);
    // Only an exact match counts, so a value that merely could be converted to an error is
    // refused.
    const bool isError = Convert<as3r::Error>::Matches(thrown) == Fit::Exact;
    if (isError) throw as3r::Error(Convert<as3r::Error>::Unbox(thrown));
    throw InvalidCastException("a script can throw a string or an error, but not " + Describe(thrown));
}

void MakeCallback(Step& step) {
    const std::int32_t line = step.NextLine();
    step.vm.reg = MakeShared<GSVMFunctionShell>(step.vm, line, as3r::WideCast::ToInt(step.Next()));
}

void StartSubThread(Step& step) {
    const std::int32_t line = step.NextLine();
    // Without a second operand the flag is true.
    step.vm.subThread(line, {}, step.Remaining() == 0 || True::Holds(step.Next()));
}

void PauseOneTick(Step& step) { step.PauseOneTick(); }

void BreakPoint(Step& step) { step.vm.pause(); }

}  // namespace rail::gs
