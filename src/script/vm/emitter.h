#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "script/vm/program.h"

namespace rail::gs {

// Translates a program into `FastCode`. Each command's `Emit` reads its operands and adds instructions through this
// class. If a line can't be translated, `Decline` marks it to be executed by the command's ordinary `Run`.
//
// An instruction that can fall back to `Run` must come before any instruction of its line with a side effect, because
// `Run` executes the whole line again.
class Emitter {
public:
    Emitter(Program& program, const Script& script);

    FastCode Translate();

    // Operands, from left to right
    Place Next();
    Place NextSlot();         // the variable that the operand names
    std::int32_t NextLine();  // a constant line number
    Place NextPath();         // these two emit the computation
    Place NextFormula();
    std::size_t Remaining() const { return Current().operands.size() - _next; }

    const BoundLine& Current() const { return _program._lines[_line]; }
    std::int32_t LineAfterNextStatement() const { return _program.LineAfterStatement(_line + 1); }
    bool ScriptUsesElseIf() const { return _usesElseIf; }

    void Add(Instruction instruction);
    void Move(Place to, Place from) { Add({.opcode = Opcode::Move, .to = to, .a = from}); }
    Place ReadMember(Place object, Place key);
    void CallWithRemainingOperands(std::int32_t line);
    Place Decline();

private:
    void EmitLine();
    Place Slot(std::int32_t slot);
    Place Scratch(std::size_t index);
    Place ReadPath(const Path& path);

    Program& _program;
    const Script& _script;
    bool _usesElseIf = false;
    bool _usesTry = false;
    std::vector<Instruction> _code;
    std::vector<Place> _scratchCells;

    // Of the current line
    std::int32_t _line = 0;
    std::size_t _next = 0;
    std::size_t _scratchInUse = 0;
    bool _hasDeclined = false;
};

}  // namespace rail::gs
