/*
 * Reads the operands that take more than one step: class names, paths of keys and formulas. A path
 * starts at a local slot and follows its keys through FRef. A formula is a list of steps in
 * postfix order, run on a stack: pushes add a constant, the register or a path's value, and
 * operators replace the top two values with their result.
 */
#include "script/vm/commands/operand_sources.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "script/dynamic/flash_core.h"
#include "script/vm/commands/operations.h"

namespace rail::gs {

namespace {

Value WalkPath(Step& step, const Path& path, bool resolvesVariableKeys = false) {
    Value value = step.Local(path.slot);
    for (const Value& key : path.keys) {
        // Such a key, with its $, names an entry of the machine's memory whose value is used as
        // the key.
        const bool isVariable = resolvesVariableKeys && key.TextView().starts_with('$');
        value = as3r::FRef::getProperty(value, isVariable ? step.vm.getMem(key.TextView()) : key);
    }
    return value;
}

Value FormulaOperand(Step& step, const FormulaStep& push) {
    switch (push.code) {
        case Enum_GSFormularCommand::push1: return push.constant;
        case Enum_GSFormularCommand::pushReg0: return step.vm.reg;
        default: return WalkPath(step, push.path, push.code == Enum_GSFormularCommand::pushRecEx1);
    }
}

Value ApplyFormulaOperator(Enum_GSFormularCommand code, const Value& left, const Value& right) {
    switch (code) {
        case Enum_GSFormularCommand::add0: return Sum(left, right);
        case Enum_GSFormularCommand::sub0: return ApplyToValues(Subtract, left, right);
        case Enum_GSFormularCommand::mul0: return ApplyToValues(Multiply, left, right);
        case Enum_GSFormularCommand::div0: return ApplyToValues(Divide, left, right);
        case Enum_GSFormularCommand::mod0: return ApplyToValues(Remainder, left, right);
        default:
            throw NullReferenceException(Format("no formula step has the code {0}", static_cast<std::int32_t>(code)));
    }
}

}  // namespace

Value ClassByName(const Value& name) { return as3r::FlashCore::getDefinitionByName(TextOf(name)); }

Value ClassOrName::Read(Step& step) {
    const Value& operand = step.Next();
    // Anything but text comes back as it is, null included.
    if (operand.Kind() != ValueKind::Text) return operand;
    Value type = ClassByName(operand);
    if (type.IsNull()) throw MissingKeyException(Format("there is no class \"{0}\"", operand.TextView()));
    return type;
}

Value PathValue::Read(Step& step) { return WalkPath(step, step.NextPath()); }

Value FormulaValue::Read(Step& step) {
    // The number of steps isn't needed, but it must be consumed to reach the formula.
    step.Next();
    const Formula& formula = step.NextFormula();
    // One place per step is enough, as a step pushes at most one value.
    ValueBuffer buffer(formula.size());
    const std::span<Value> stack = buffer.Values();
    std::size_t size = 0;
    for (const FormulaStep& next : formula) {
        // Relies on the push codes being consecutive in the enum.
        if (next.code >= Enum_GSFormularCommand::push1 && next.code <= Enum_GSFormularCommand::pushRecEx1) {
            stack[size++] = FormulaOperand(step, next);
            continue;
        }
        if (size < 2) throw OutOfRangeException("an operator of a formula lacks an operand");
        --size;
        // The right side is on top: push 7, push 2, sub0 leaves 7 - 2 = 5.
        stack[size - 1] = ApplyFormulaOperator(next.code, stack[size - 1], stack[size]);
    }
    return size == 0 ? Value() : std::move(stack.front());
}

}  // namespace rail::gs
