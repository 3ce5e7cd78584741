/*
 * Gives a command handler access to its operands and to the machine. The constructor resolves each
 * operand's place into a value, the Next functions hand these out one by one, and the control
 * functions move the machine's line pointer or change its frames.
 */
#include "script/vm/step.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "script/dynamic/wide_cast.h"

namespace rail::gs {

// Next returns a reference, so a missing operand needs an object that outlives the step.
const Value Step::_missing{};

Step::Step(GSVirtualMachine& machine, Binding& binding, const BoundLine& line)
    : vm(machine), _binding(binding), _line(line), _buffer(line.operands.size()) {
    // In the order of Place::Space; an operand is never the register itself.
    const Value* const spaces[] = {vm._locals->items.data(), binding.program->Constants().data(), binding.cells.data()};
    // Indexes aren't checked here: the locals must be at least SlotCount() long and the cells as
    // many as the program's InitialCells().
    for (std::size_t i = 0; i < _operands.size(); ++i) {
        const Place place = line.operands[i];
        _operands[i] = spaces[static_cast<std::size_t>(place.GetSpace())][place.Index()];
    }
}

std::int32_t Step::NextSlot() { return Exactly<std::int32_t>(Next()); }

// Converts the operand, where NextSlot insists on the exact kind.
std::int32_t Step::NextLine() { return as3r::WideCast::ToInt(Next()); }

template <class Kind>
const Kind& Step::NextOfKind(std::string_view what) {
    // The compiled operand must be looked up before Next() moves the position on. The plain value
    // only serves the error message.
    const Kind* operand = Remaining() > 0 ? std::get_if<Kind>(&_line.line->operands[_next]) : nullptr;
    const Value& plain = Next();
    if (operand == nullptr) throw InvalidCastException(Format("expected {0}, got {1}", what, Describe(plain)));
    return *operand;
}

const Path& Step::NextPath() { return NextOfKind<Path>("a path"); }

const Formula& Step::NextFormula() { return NextOfKind<Formula>("a formula"); }

void Step::SetByName(std::string_view name, Value value) {
    const std::int32_t* slot = GetScript().variables.Find(name);
    // A name without a slot in the script is added to the machine's variables.
    SetLocal(slot != nullptr ? *slot : vm.AddVariable(name), std::move(value));
}

void Step::Call(std::int32_t line, std::span<const Value> arguments) {
    vm.PushFrame();
    Jump(line);
    if (arguments.empty()) return;
    // Arguments fill consecutive slots: three of them from slot 5 on go to 5, 6 and 7. Their
    // number isn't compared with the parameters.
    std::int32_t slot = GetScript().FirstParameterSlot(line);
    for (const Value& argument : arguments) SetLocal(slot++, argument);
}

void Step::EnterTry(std::int32_t slot, std::int32_t body, std::int32_t catchLine,
                    std::optional<std::int32_t> finallyLine) {
    // Cleared on each entry, so that nothing from an earlier run of the block remains in the slot.
    SetLocal(slot, {});
    vm.EnterTryStage({.slot = slot, .catchLine = catchLine, .finallyLine = finallyLine},
                     GSVirtualMachine::TryBlock::Stage::Body, body);
}

void Step::PauseOneTick() {
    vm._paused = true;
    vm._sleepTimer = 1;
}

const Value& ExpectKind(ValueKind kind, const Value& value) {
    if (value.Kind() == kind) return value;
    const std::string message = Format("expected a value of the kind {0}, got {1} ({2})", KindName(kind),
                                       Describe(value), KindName(value.Kind()));
    // Null gets its own exception type, unless null is the kind that was asked for.
    if (value.IsNull()) throw NullReferenceException(message);
    throw InvalidCastException(message);
}

}  // namespace rail::gs
