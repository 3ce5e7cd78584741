/*
 * Turns the lines of a program into three-address instructions for FastLoop, one line at a time.
 * Each command's `emit` function pulls its operands through the `Next` methods and appends
 * instructions with `Add`. Anything that doesn't fit calls `Decline`, which only sets a flag:
 * emission carries on, and `EmitLine` then replaces the line's instructions with a single `Exit`.
 * Scratch cells for intermediate results are shared by all lines.
 */
#include "script/vm/emitter.h"

#include <algorithm>

#include "script/vm/peephole.h"

namespace rail::gs {

namespace {

std::optional<Opcode> OpcodeOfFormulaStep(Enum_GSFormularCommand code) {
    switch (code) {
        case Enum_GSFormularCommand::add0: return Opcode::Add;
        case Enum_GSFormularCommand::sub0: return Opcode::Subtract;
        case Enum_GSFormularCommand::mul0: return Opcode::Multiply;
        case Enum_GSFormularCommand::div0: return Opcode::Divide;
        case Enum_GSFormularCommand::mod0: return Opcode::Remainder;
        default: return std::nullopt;
    }
}

// For these keys `FRef` returns the number, keys or values of the entries, even if there is an entry of that name.
bool IsBuiltInMapKey(std::string_view key) { return key == "Count" || key == "Keys" || key == "Values"; }

}  // namespace

Emitter::Emitter(Program& program, const Script& script) : _program(program), _script(script) {
    for (const BoundLine& bound : program.Lines().subspan(1)) {
        const Command code = bound.line->code;
        _usesElseIf |= GetCommand(code).block == Block::ElseIf;
        _usesTry |= code == Command::try3 || code == Command::try4;
    }
}

FastCode Emitter::Translate() {
    const std::size_t lineCount = _program.Lines().size();
    _code.reserve(2 * lineCount);
    Add({.opcode = Opcode::Exit});
    for (_line = 1; static_cast<std::size_t>(_line) < lineCount; ++_line) EmitLine();
    // After an error in a try block the next line runs, and may read a register that the failed line would have set.
    return OptimizeAndLink(std::move(_code), lineCount,
                           _usesTry ? RegisterStores::KeepAll : RegisterStores::DropUnread);
}

void Emitter::EmitLine() {
    const auto emit = HandlerOf(Current().line->code).emit;
    const std::size_t start = _code.size();
    _next = _scratchInUse = 0;
    _hasDeclined = emit == nullptr;
    if (emit != nullptr) emit(*this);
    if (!_hasDeclined) return;
    _code.resize(start);
    Add({.opcode = Opcode::Exit});
}

Place Emitter::Decline() {
    _hasDeclined = true;
    // The default place is constant 0, which is null. Callers can go on with it unchecked, because
    // everything emitted for a declined line is thrown away.
    return {};
}

void Emitter::Add(Instruction instruction) {
    // A negative target turns into a huge number here, so this one comparison refuses both ends.
    // The instruction is still added, and `EmitLine` removes it.
    const auto target = static_cast<std::size_t>(instruction.targetLine);
    if (HasTarget(instruction.opcode) && target >= _program.Lines().size()) Decline();
    instruction.line = _line;
    _code.push_back(instruction);
}

Place Emitter::Next() { return Remaining() > 0 ? Current().operands[_next++] : Place(); }

std::int32_t Emitter::NextLine() {
    const Place place = Next();
    if (place.GetSpace() == Place::Space::Constant) {
        const Value& constant = _program._constants[place.Index()];
        if (constant.Kind() == ValueKind::Int32) return static_cast<std::int32_t>(constant.Integer());
    }
    Decline();
    return 0;
}

Place Emitter::NextSlot() { return Slot(NextLine()); }

Place Emitter::Slot(std::int32_t slot) {
    return slot >= 0 && slot < maxLocalSlots ? _program.UseSlot(slot) : Decline();
}

Place Emitter::Scratch(std::size_t index) {
    while (_scratchCells.size() <= index) _scratchCells.push_back(_program.AddCell());
    // Position 0 is the same cell in every line that uses it, so no instruction may count on a
    // scratch value from an earlier line.
    return _scratchCells[index];
}

Place Emitter::ReadMember(Place object, Place key) {
    const Value* constant = key.GetSpace() == Place::Space::Constant ? &_program._constants[key.Index()] : nullptr;
    const bool isField = constant != nullptr && constant->Kind() == ValueKind::Text;
    if (isField && IsBuiltInMapKey(constant->TextView())) return Decline();
    // The cell isn't reserved: `_scratchInUse` stays as it is, so the next read goes to the same
    // cell. That suits a path such as a.b.c, where each step needs just the one before, but a
    // caller that needs two results at once must move `_scratchInUse` between them.
    const Place result = Scratch(_scratchInUse);
    Add({.opcode = isField ? Opcode::GetField : Opcode::GetElement, .to = result, .a = object, .b = key});
    return result;
}

Place Emitter::ReadPath(const Path& path) {
    Place value = Slot(path.slot);
    for (const Value& key : path.keys) value = ReadMember(value, _program.AddKey(key));
    return value;
}

Place Emitter::NextPath() {
    const Path* path = Remaining() > 0 ? std::get_if<Path>(&Current().line->operands[_next++]) : nullptr;
    return path == nullptr ? Decline() : ReadPath(*path);
}

// Runs the formula on a stack of places. A result goes to the scratch cell of its position on that stack.
Place Emitter::NextFormula() {
    using enum Enum_GSFormularCommand;
    const Formula* formula = Remaining() > 0 ? std::get_if<Formula>(&Current().line->operands[_next++]) : nullptr;
    if (formula == nullptr) return Decline();
    std::vector<Place> stack;
    for (const FormulaStep& step : *formula) {
        const std::optional<Opcode> opcode = OpcodeOfFormulaStep(step.code);
        _scratchInUse = stack.size();
        if (opcode && stack.size() >= 2) {
            const Place right = stack.back();
            stack.pop_back();
            // For `a + b * 2` the stack holds a, b and 2. The product of b and 2 goes to cell 1,
            // the position of b, and the sum of a and cell 1 goes to cell 0. Operands that are
            // already places are used directly, without a move.
            const Place result = Scratch(stack.size() - 1);
            Add({.opcode = *opcode, .to = result, .a = std::exchange(stack.back(), result), .b = right});
        } else if (step.code == push1 && step.constant.IsNumber()) {
            stack.push_back(_program.AddConstant(step.constant));
        } else if (step.code == pushv1 || step.code == pushRec1) {
            stack.push_back(ReadPath(step.path));
        } else if (step.code == pushReg0) {
            stack.push_back(registerPlace);
        } else {
            return Decline();
        }
    }
    // An empty formula or leftover operands also end up with the handler.
    return stack.size() == 1 ? stack.front() : Decline();
}

void Emitter::CallWithRemainingOperands(std::int32_t line) {
    const std::int32_t first = _script.FirstParameterSlot(line);
    for (std::int32_t slot = first; Remaining() > 0; ++slot) {
        const Place argument = Next();
        // The moves run one after the other, so an argument must not be a parameter that is already set.
        const auto source = static_cast<std::int32_t>(argument.Index());
        // If the parameters start at slot 3 and the arguments are v4 and v3, the first move sets
        // v3 from v4. The second would then read the new v3, so the line is left to its handler,
        // which starts from the untouched slots.
        if (argument.GetSpace() == Place::Space::Local && source >= first && source < slot) Decline();
        Move(Slot(slot), argument);
    }
    Add({.opcode = Opcode::Call, .targetLine = line});
}

}  // namespace rail::gs
