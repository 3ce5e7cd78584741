#pragma once

// The kinds of logic nodes that are made of expressions, and the sequence. Those that run scripts are in
// script_logics.h.

#include <vector>

#include "base/containers/ordered_map.h"
#include "script/logic/logic_base.h"

namespace rail {
class LinearProcessLogicCA;
class ReflectLogicCA;
}  // namespace rail

namespace rail::logic {

// Evaluates `pattern` into the register.
class PatternLogic : public ProductOf<ReflectLogicCA, LogicBase> {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
};

// Sets the member `callee` of the pattern's result to `pattern2`, and returns that object.
class SetPropertyLogic : public PatternLogic {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
};

// Calls the method `callee` of the pattern's result.
class CallPropertyLogic : public PatternLogic {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
};

// Evaluates `pattern2` if the pattern is true, or without a pattern the register, else `pattern3`. Returns the old
// register.
class ConditionLogicShell : public PatternLogic {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
};

// Looks up the class that `pattern` names; null if there is none.
class GetTypeLogic : public ProductOf<ReflectLogicCA, LogicBase> {
protected:
    Value Execute(LogicContext& run, Parameters parameters) override;
};

// Runs its steps in order. A step is another node or an expression, and "=> label" in it jumps.
class LinearProcessLogic : public ProductOf<LinearProcessLogicCA, LogicContainer> {
public:
    void Init() override;  // throws for a label that is used twice
    void RecyclePrivate() override;
    bool GotoLabel(std::string_view label) override;

protected:
    Value Execute(LogicContext& run, Parameters parameters) override;

private:
    Value RunStep(LogicContext& run, std::size_t index);

    OrderedMap<String, std::size_t> _labelDic;
    std::vector<Ref<LogicBase>> _logics;  // by step; made at first use, so that a sequence may name itself
    std::size_t _nextPtr = 0;
};

}  // namespace rail::logic
