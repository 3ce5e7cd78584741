/*
 * Keeps a script's lines and the program that machines run in step. SetLines swaps in a new list
 * and drops the program made from the old one; CachedProgram makes it again on the next request.
 * Both hold the same lock while they touch the program.
 */
#include "script/compiler/script.h"

#include "script/dynamic/script_error.h"

namespace rail::gs {

const Value* Line::ConstantAt(std::size_t position) const {
    return position < operands.size() ? std::get_if<Value>(&operands[position]) : nullptr;
}

std::optional<std::int32_t> Line::IntAt(std::size_t position) const {
    const Value* constant = ConstantAt(position);
    if (constant == nullptr || constant->Kind() != ValueKind::Int32) return std::nullopt;
    return static_cast<std::int32_t>(constant->Integer());
}

void Script::SetLines(std::vector<Line> lines) {
    if (lines.empty()) lines.emplace_back();
    const std::lock_guard lock(_programLock);
    _lines = std::make_shared<const std::vector<Line>>(std::move(lines));
    _program = nullptr;
}

std::int32_t Script::LineOfLabel(std::string_view label) const {
    const std::int32_t* line = labels.Find(label);
    return line == nullptr ? 0 : *line;
}

// The result 0 stands for an unknown entry line as well as for parameters that start at slot 0.
std::int32_t Script::FirstParameterSlot(std::int32_t entryLine) const {
    const std::int32_t* slot = parameterSlots.Find(entryLine);
    return slot == nullptr ? 0 : *slot;
}

// `bind` runs while the lock is held, so it must not call SetLines or CachedProgram on the same
// script.
std::shared_ptr<const Program> Script::CachedProgram(std::shared_ptr<const Program> (*bind)(const Script&)) const {
    const std::lock_guard lock(_programLock);
    if (_program == nullptr) _program = bind(*this);
    return _program;
}

Shared<Script> GSInhertanceUtils::setRuntimeInhertance(const Shared<Script>& childScript, Shared<Script> superScript) {
    childScript->super = std::move(superScript);
    return childScript;
}

Shared<Script> GSInhertanceUtils::setLiteralInhertance(const String&, const String&) { throw as3r::Error("TODO"); }

void ThrowAtLine(std::int32_t sourceLine, std::string message) {
    as3r::Error error(std::move(message));
    error.AddPlace("line " + std::to_string(sourceLine));
    throw error;
}

}  // namespace rail::gs
