/*
 * Binds a script's lines for execution: each gets a handler, and its operands become places in the
 * locals, the constants or the cells. The constructor works in passes. BindLine handles every line
 * first, because BindInjection then reaches into the operands of other lines to turn the ones that
 * pre-lines fill into cells. The fast translation comes last and reads the finished lines.
 */
#include "script/vm/program.h"

#include "base/text/format.h"
#include "script/dynamic/script_error.h"
#include "script/vm/emitter.h"
#include "script/vm/step.h"

namespace rail::gs {

namespace {

// Bound lines keep a pointer to their Line, so this one needs static lifetime.
const Line implicitReturnLine{.code = Command::ret0};

void RunPatchedCommand(Step& step) { step.Bound().patch->Call(step.Rest()); }

// When a value occurs twice in the table, the later entry wins: 5 to #10 followed by 5 to #20
// gives #20.
std::unique_ptr<const CaseIndex> IndexCases(const CaseTable& table) {
    auto index = std::make_unique<CaseIndex>();
    for (const Case& entry : table) index->insert_or_assign(entry.value, entry.line);
    return index;
}

}  // namespace

// _lines is one longer than the source. With source entries 0 to 3, numbers 1 to 3 are bound from
// the script and number 4 is the implicit return. Entry 0 only gets a line pointer and has no
// handler, which is why LineAt refuses numbers below 1. The source needs at least one entry, since
// front() is taken from it.
Program::Program(const Script& script, const PatchedCommands& patches)
    : _source(script.SharedLines()), _lines(_source->size() + 1) {
    _lines.front().line = &_source->front();
    for (std::size_t i = 1; i < _lines.size(); ++i) BindLine(i, patches);
    for (std::size_t i = 1; i < _lines.size(); ++i) BindInjection(i);
    // With any patch present _fast stays empty, so the patched commands are reached through the
    // bound lines.
    if (script.optimized && patches.IsEmpty()) _fast = Emitter(*this, script).Translate();
    // The map only serves to merge equal keys during construction.
    _keys = {};
}

void Program::ThrowNoSuchLine(std::int32_t number) {
    throw OutOfRangeException(Format("a jump went to #{0}, which is outside the script", number));
}

std::int32_t Program::LineAfterStatement(std::int32_t number) const {
    const std::int32_t source = LineAt(number).line->sourceLine;
    auto next = static_cast<std::size_t>(number) + 1;
    while (source != 0 && next < _lines.size() && _lines[next].line->sourceLine == source) ++next;
    return static_cast<std::int32_t>(next);
}

void Program::BindLine(std::size_t number, const PatchedCommands& patches) {
    const Line& line = number < _source->size() ? (*_source)[number] : implicitReturnLine;
    BoundLine& bound = _lines[number];
    bound.line = &line;
    // A patch takes precedence over the built-in handler, and also makes a command without a
    // handler acceptable.
    if (const Shared<Callable>* patch = patches.Find(line.code)) bound.patch = *patch;
    bound.run = bound.patch ? RunPatchedCommand : HandlerOf(line.code).run;
    if (bound.run == nullptr) {
        throw as3r::Error(Format("GSVM未注册对应#{0} code={1}的回调", number, static_cast<std::int32_t>(line.code)));
    }

    const CommandInfo* info = FindCommand(line.code);
    // Sized for all operands, so that positions match the source line even where no branch below
    // assigns a place.
    bound.operands.resize(line.operands.size());
    for (std::size_t i = 0; i < line.operands.size(); ++i) {
        const Operand& operand = line.operands[i];
        if (const auto* constant = std::get_if<Value>(&operand)) {
            const bool isKey = info != nullptr && info->RoleAt(i) == Role::Key;
            bound.operands[i] = isKey ? AddKey(*constant) : AddConstant(*constant);
        } else if (const auto* variable = std::get_if<Variable>(&operand)) {
            bound.operands[i] = UseSlot(variable->slot);
        } else if (const auto* cases = std::get_if<CaseTable>(&operand)) {
            bound.cases = IndexCases(*cases);
        }
    }
}

// Moves the operand that a pre-line fills into a cell, so that machines never write to the program.
void Program::BindInjection(std::size_t number) {
    const Line& line = *_lines[number].line;
    const CommandInfo* info = FindCommand(line.code);
    if (info == nullptr || !info->IsPreLine() || _lines[number].patch) return;
    // A missing number becomes -1, which turns into a huge unsigned value and fails the range
    // check below.
    const auto target = static_cast<std::size_t>(line.IntAt(0).value_or(-1));
    const auto position = static_cast<std::size_t>(info->InjectsAtPosition() ? line.IntAt(1).value_or(-1) : 0);
    if (target >= _lines.size() || position >= _lines[target].operands.size()) {
        ThrowAtLine(line.sourceLine, Format("#{0} fills an operand that doesn't exist", number));
    }
    Place& operand = _lines[target].operands[position];
    // The constant becomes the cell's initial value. A second pre-line that fills the same operand
    // finds a cell there already and shares it.
    if (operand.GetSpace() == Place::Space::Constant) operand = AddCell(_constants[operand.Index()]);
    // If the operand is a variable, what the pre-line computes is ignored, and goes to an unused cell.
    _lines[number].injected = operand.GetSpace() == Place::Space::Cell ? operand : AddCell();
}

Place Program::AddConstant(Value value) {
    _constants.push_back(std::move(value));
    return {Place::Space::Constant, _constants.size() - 1};
}

// Equal keys become one string, so that a member is recognized by its address.
Place Program::AddKey(const Value& key) {
    if (key.Kind() != ValueKind::Text) return AddConstant(key);
    // The new entry holds a default place until AddConstant supplies the real one; later equal
    // keys get that same place.
    const auto [entry, isNew] = _keys.try_emplace(key.TextView());
    if (isNew) entry->second = AddConstant(key);
    return entry->second;
}

Place Program::AddCell(Value initial) {
    _cells.push_back(std::move(initial));
    return {Place::Space::Cell, _cells.size() - 1};
}

Place Program::UseSlot(std::int32_t slot) {
    if (slot < 0 || slot >= maxLocalSlots) throw as3r::Error(Format("the script uses the local slot {0}", slot));
    // The highest slot decides the length: using only slot 7 still requires 8 slots.
    _slotCount = std::max(_slotCount, static_cast<std::size_t>(slot) + 1);
    return {Place::Space::Local, static_cast<std::size_t>(slot)};
}

}  // namespace rail::gs
