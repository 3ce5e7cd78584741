#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/value/callable.h"
#include "script/compiler/script.h"
#include "script/dynamic/dynamic_dictionary.h"
#include "script/vm/fast_code.h"

namespace rail::gs {

class Emitter;
class Step;

constexpr std::int32_t maxLocalSlots = 1 << 20;

struct Handler {
    void (*run)(Step& step) = nullptr;         // null if no machine runs the command
    void (*emit)(Emitter& emitter) = nullptr;  // null if the command has no fast form
};

const Handler& HandlerOf(Command code);

using CaseIndex = std::unordered_map<as3r::AnyKey, std::int32_t>;
using PatchedCommands = OrderedMap<Command, Shared<Callable>>;

struct BoundLine {
    void (*run)(Step& step) = nullptr;
    const Line* line = nullptr;
    std::vector<Place> operands;  // paths, formulas and case tables read as null here
    Place injected;               // of a pre-line: the operand that it fills
    std::unique_ptr<const CaseIndex> cases;
    Shared<Callable> patch;
};

// A script's lines, each with its handler and the places of its operands. It doesn't change once built, so all
// machines share it.
class Program {
public:
    // Throws as3r::Error for a command without a handler and for operands that no assembler would produce.
    explicit Program(const Script& script, const PatchedCommands& patches = {});
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    // The script's lines, and a return for code that runs past their end.
    std::span<const BoundLine> Lines() const { return _lines; }
    const BoundLine& LineAt(std::int32_t number) const {
        if (number < 1 || static_cast<std::size_t>(number) >= _lines.size()) ThrowNoSuchLine(number);
        return _lines[number];
    }
    // The first compiled line of the next source line. A source line can compile to several, for its operands and
    // result.
    std::int32_t LineAfterStatement(std::int32_t number) const;
    std::span<const Value> Constants() const { return _constants; }
    std::span<const Value> InitialCells() const { return _cells; }
    std::size_t SlotCount() const { return _slotCount; }  // the local stack must be this long
    const FastCode& Fast() const { return _fast; }

private:
    friend class Emitter;

    [[noreturn]] static void ThrowNoSuchLine(std::int32_t number);
    void BindLine(std::size_t number, const PatchedCommands& patches);
    void BindInjection(std::size_t number);
    Place AddConstant(Value value);
    Place AddKey(const Value& key);
    Place AddCell(Value initial = {});
    Place UseSlot(std::int32_t slot);

    std::shared_ptr<const std::vector<Line>> _source;
    std::vector<BoundLine> _lines;
    std::vector<Value> _constants = {Value()};
    std::unordered_map<std::string_view, Place> _keys;
    std::vector<Value> _cells;
    std::size_t _slotCount = 0;
    FastCode _fast;
};

// A script as one machine has attached it.
struct Binding {
    Shared<Script> script;
    std::shared_ptr<const Program> program;
    std::vector<Value> cells;

    void ResetCells() { std::ranges::copy(program->InitialCells(), cells.begin()); }
};

}  // namespace rail::gs
