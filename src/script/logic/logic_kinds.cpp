/*
 * Runs the kinds of logic node that evaluate expressions, reach properties and methods, choose a
 * branch, find a class or run a sequence. PatternLogic evaluates the main pattern into the
 * register, and the property, call and condition kinds build on its result. A sequence creates its
 * steps when they are first needed, runs them in one shared context and passes each result on
 * through the register. Jumps only change which step comes next.
 */
#include "script/logic/logic_kinds.h"

#include "base/registry/class_registry.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "data/framework/factory_base.h"
#include "records/linear_process_logic_ca.h"
#include "records/logic_fvo.h"
#include "records/parameter_fvo.h"
#include "records/reflect_logic_ca.h"
#include "script/access/f_ref.h"
#include "script/dynamic/wide_cast.h"

namespace rail::logic {

namespace {

// Puts the replacement after every piece and then cuts the last one off. "A<$param0>" with "int"
// for "$param0" grows to "A<int>int" and ends as "A<int>". This relies on Split yielding at least
// one piece.
std::string WithReplaced(std::string_view text, std::string_view word, std::string_view replacement) {
    std::string result;
    for (const std::string_view piece : Split(text, word)) result.append(piece).append(replacement);
    return result.erase(result.size() - replacement.size());
}

}  // namespace

// The parameters must be set before the pattern is evaluated, since it may read them as "$param0"
// and so on.
Value PatternLogic::Execute(LogicContext& run, Parameters parameters) {
    run.SetParam(run.reg, parameters);
    run.reg = run.Eval(ca().pattern);
    EchoStep(run, "主干部分执行完毕，返回：", run.reg);
    return run.reg;
}

Value SetPropertyLogic::Execute(LogicContext& run, Parameters parameters) {
    const Value target = PatternLogic::Execute(run, parameters);
    // Evaluates the parameter expressions again, now with the target in the register, so "$reg" in
    // them and in `pattern2` means the target.
    run.SetParam(target, parameters);
    const Value value = run.Eval(ca().pattern2);
    EchoStep(run, "修改属性" + ca().callee.Str() + " = ", value);
    return as3r::FRef::setProperty(target, ca().callee, value);
}

Value CallPropertyLogic::Execute(LogicContext& run, Parameters parameters) {
    const Value target = PatternLogic::Execute(run, parameters);
    run.SetParam(target, parameters);
    // Arguments are evaluated in the order of the row, each to its own `paramType`, after the
    // target is known.
    std::vector<Value> arguments;
    for (const ParameterFVO& parameter : ca().parameters) {
        arguments.push_back(run.Eval(parameter.paramPattern, parameter.paramType));
    }
    const Value result = as3r::FRef::callProperty(target, ca().callee, arguments);
    EchoStep(run, "调用方法返回", result);
    return result;
}

// The branch runs only for its effects, such as a jump, and the register from before the condition
// is returned. With a pattern, the branch sees the pattern's result as "$reg". Without one, the
// old register decides, and the parameters stay those of the caller because SetParam is not
// reached.
Value ConditionLogicShell::Execute(LogicContext& run, Parameters parameters) {
    const Value before = run.reg;
    const bool hasPattern = !ca().pattern.IsNullOrEmpty();
    const bool holds = as3r::WideCast::ToBoolean(hasPattern ? PatternLogic::Execute(run, parameters) : before);
    if (!hasPattern) EchoStep(run, "没有主干部分，根据目前寄存器条件为", holds);
    const String& branch = holds ? ca().pattern2 : ca().pattern3;
    if (branch.IsNullOrEmpty()) {
        EchoStep(run, Format("没有条件为{0}时可执行的表达式，不改变寄存器", holds));
    } else {
        run.Eval(branch);
        EchoStep(run, holds ? "执行为true时逻辑，不改变寄存器" : "执行为false时逻辑，不改变寄存器");
    }
    return before;
}

Value GetTypeLogic::Execute(LogicContext& run, Parameters parameters) {
    std::string name = ca().pattern.Str();
    if (!parameters.empty() && !parameters[0].IsNullOrEmpty()) {
        // The parameter goes into the class name as raw text and is not evaluated as an
        // expression.
        name = WithReplaced(WithReplaced(name, "$param0", parameters[0]), "$pattern0", parameters[0]);
    }
    run.reg = ClassRegistry::Get().Find(name);
    EchoStep(run, "获得类" + name + (run.reg.IsNull() ? "失败！" : "成功"));
    return run.reg;
}

// Maps each label to its step index and rejects duplicates, which would make a jump ambiguous.
// Steps without a label can only be reached in sequence. The nodes themselves are made later, by
// RunStep.
void LinearProcessLogic::Init() {
    LogicContainer::Init();
    _logics.resize(ca().logics.size());
    _labelDic.Clear();
    for (std::size_t i = 0; i < _logics.size(); ++i) {
        const String& label = ca().logics[i].label;
        if (label.IsNullOrEmpty()) continue;
        if (_labelDic.Contains(label))
            throw ArgumentException(Format("{0} has the label {1} twice", ca().DebugName(), label));
        _labelDic.Add(label, i);
    }
}

void LinearProcessLogic::RecyclePrivate() {
    for (Ref<LogicBase>& step : _logics) {
        // A step with another parent is no longer this node's to recycle.
        if (step && step->parent == this) step->Recycle();
        step = nullptr;
    }
    LogicContainer::RecyclePrivate();
}

// Only stores the position, so the current step still finishes. In a sequence of five steps, "end"
// sets 5, which stops the loop. "end" wins over a step that has the same label.
bool LinearProcessLogic::GotoLabel(std::string_view label) {
    const std::size_t* step = _labelDic.Find(label);
    if (label != "end" && step == nullptr) return false;
    _nextPtr = label == "end" ? _logics.size() : *step;
    return true;
}

Value LinearProcessLogic::Execute(LogicContext& run, Parameters parameters) {
    constexpr int mostSteps = 65534;
    // A step may run this same node again, which must not move the outer run's position.
    struct RestoreNextStep {
        Ref<LinearProcessLogic> node;
        std::size_t nextPtr;
        ~RestoreNextStep() {
            if (node) node->_nextPtr = nextPtr;
        }
    } const restore{.node = this, .nextPtr = _nextPtr};

    run.SetParam(run.reg, parameters);
    int steps = 0;
    for (std::size_t ptr = 0; ptr < _logics.size() && !run.destroied; ptr = _nextPtr) {
        // Jumps can go backwards, so a sequence may loop for ever. Step 65535 of one execution
        // throws and names the current position.
        if (++steps > mostSteps) throw Exception(Format("{0}出现死循环，当前指针位置{1}", ca().DebugName(), ptr));
        // Set before the step runs, so that a jump made inside the step overrides it.
        _nextPtr = ptr + 1;
        // Pushed anew for each step, so jumps reach this node and PopState gives the next step the
        // sequence's own parameters.
        run.PushState(*this);
        run.currentLogic = this;
        try {
            run.reg = RunStep(run, ptr);
        } catch (...) {
            // A script may catch the exception and carry on with this context.
            if (!run.destroied) run.PopState();
            throw;
        }
        // Teardown has already cleared the state stack, so PopState would throw here.
        if (run.destroied) break;
        if (run.isDebug) EchoStep(run, Format("执行L{0}，返回", ptr), run.reg);
        run.PopState();
        // Stores the result under a name that later steps can read as a variable.
        if (const String& name = ca().logics[ptr].returnTo; !name.IsNullOrEmpty()) run.SetLocal(name, run.reg);
    }
    return run.reg;
}

// A step without a positive row id is just the expression in `param0`. Otherwise its node is
// created on first use and kept while this sequence is its parent.
Value LinearProcessLogic::RunStep(LogicContext& run, std::size_t index) {
    const LogicFVO& step = ca().logics[index];
    if (step.logic.id <= 0) return run.Eval(step.param0);
    Ref<LogicBase>& child = _logics[index];
    // If the step recycled itself, the pool may have handed it out again.
    if (!child || child->parent != this) {
        child = step.logic.factory()->Produce<LogicBase>(step.logic.id);
        if (!child) throw InvalidCastException(Format("step {0} of {1} is not a logic", index, ca().DebugName()));
        child->parent = this;
    }
    // Passed on as unevaluated expressions. "$param0" in them means the sequence's parameter,
    // because the child evaluates them before replacing the parameters.
    const String parameters[] = {step.param0, step.param1, step.param2};
    return child->ExecuteInner(run, parameters);
}

}  // namespace rail::logic
