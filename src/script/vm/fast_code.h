#pragma once

#include <cstdint>
#include <vector>

#include "base/value/value.h"

// The second form of a script, for speed. Moves, arithmetic, member reads, branches and script calls become
// instructions with three addresses, which FastLoop runs without calling a handler. An instruction covers only the
// usual case, such as numbers for arithmetic. For anything else the loop stops before the line has had any effect, and
// the line's handler runs it. The handlers alone therefore define what commands do.
namespace rail::gs {

// Where a value is stored.
class Place {
public:
    enum class Space : std::uint8_t {
        Local,
        Constant,
        Cell,  // one machine's own: operands that pre-lines fill, and intermediate results
        Register,
        This,
    };
    static constexpr std::size_t spaceCount = 5;

    constexpr Place() = default;
    constexpr Place(Space space, std::size_t index)
        : _byteOffset(static_cast<std::uint32_t>(index * sizeof(Value))), _space(space) {}

    constexpr Space GetSpace() const { return _space; }
    constexpr std::uint32_t ByteOffset() const { return _byteOffset; }
    constexpr std::uint32_t Index() const { return _byteOffset / sizeof(Value); }
    friend constexpr bool operator==(Place, Place) = default;

private:
    // Constant 0 is null in every program.
    std::uint32_t _byteOffset = 0;
    Space _space = Space::Constant;
};

constexpr Place registerPlace(Place::Space::Register, 0);
constexpr Place thisPlace(Place::Space::This, 0);

// FastLoop's table of labels has the same order.
enum class Opcode : std::uint8_t {
    Exit,  // leaves the line to its handler

    // to = f(a, b)
    Move,
    Add,
    Subtract,
    Multiply,
    Divide,
    Remainder,
    Count,       // adds `number` to an int32
    GetField,    // b is a constant string
    GetElement,  // of an array

    Swap,  // a move from a place that the next instruction overwrites, without reference counting

    // These go to `target`, always or if their test holds.
    Jump,
    JumpIfEqual,
    JumpIfNotEqual,
    JumpIfLess,
    JumpIfLessOrEqual,
    JumpIfGreater,
    JumpIfGreaterOrEqual,
    JumpIfTrue,
    JumpIfFalse,
    EndFor,          // ++a < b
    EndCountedLoop,  // --a > 0
    Call,

    Return,
};

constexpr bool WritesResult(Opcode opcode) { return opcode >= Opcode::Move && opcode <= Opcode::GetElement; }
constexpr bool HasTarget(Opcode opcode) { return opcode >= Opcode::Jump && opcode <= Opcode::Call; }

struct Instruction {
    Opcode opcode = Opcode::Exit;
    bool needsDoubleLeft = false;  // in-place arithmetic refuses an int32 variable
    Place to, a, b;
    std::int32_t line = 0;
    // Count: the step. GetField: the entry at which the key was found last, which all threads update.
    mutable std::int32_t number = 0;
    std::int32_t targetLine = 0;
    const Instruction* target = nullptr;
};

struct FastCode {
    std::vector<Instruction> instructions;
    std::vector<const Instruction*> entries;  // by line; empty if the script runs on handlers alone
};

}  // namespace rail::gs
