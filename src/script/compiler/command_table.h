#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace rail::gs {

enum class Enum_GSCmd : std::int32_t {
#define GS_COMMAND(code, name, ...) name = code,
#include "script/compiler/commands.inc"
#undef GS_COMMAND

    // Directives to the assembler; compiled scripts never contain them.
    lab1 = -16711681,
    case1 = -16711682,
    switchEnd0 = -16711683,
    default0 = -16711684,
};
using Command = Enum_GSCmd;

constexpr std::size_t commandCodeLimit = 767;  // all codes of real commands are below it

// What a command does with one of its operands.
enum class Role : char {
    Value = 'v',
    Key = 'k',  // a value that names a member

    // The number of a local slot, where other operands would get the variable's value.
    Slot = 's',
    WrittenSlot = 'w',   // the old value is not read
    OptionalSlot = 'o',  // the source may also give a constant
    HiddenSlot = 'h',    // added by the assembler

    InjectionTarget = 'i',  // the line, then the position, of the operand that a pre-line fills
    Path = 'p',
    Formula = 'f',
    CaseTable = 'c',

    // Line numbers. They differ only in how a trace labels them.
    Target = 'L',
    JumpTarget = 'J',
    TakenTarget = 'T',
    TrueTarget = '+',
    FalseTarget = '-',
    FailureTarget = 'F',
    EndTarget = 'E',
    DefaultTarget = 'D',
    LoopHead = 'B',
    LoopStart = 'S',
    TryBlock = 'Y',
    CatchBlock = 'C',
    FinallyBlock = 'Z',
};

constexpr bool IsLineNumber(Role role) { return static_cast<char>(role) < 'a'; }
constexpr bool IsVariableSlot(Role role) {
    return role == Role::Slot || role == Role::WrittenSlot || role == Role::OptionalSlot;
}

// A command's part in the block structure that the assembler turns into jumps.
enum class Block : std::uint8_t { Plain, If, ElseIf, Else, EndIf, Loop, EndLoop, Switch, Break };

struct CommandInfo {
    Command code;
    std::string_view name;
    std::string_view aliases;  // separated by spaces
    std::string_view roles;
    Block block;

    Role RoleAt(std::size_t position) const;
    bool IsPreLine() const { return roles.starts_with('i'); }
    bool InjectsAtPosition() const { return roles.starts_with("ii"); }  // others fill a line's only operand
};

struct Directive {
    std::string_view name;
    Command code;
};
inline constexpr Directive directives[] = {
    {"lab1", Command::lab1},
    {"case1", Command::case1},
    {"switchEnd0", Command::switchEnd0},
    {"endSwitch0", Command::switchEnd0},
    {"default0", Command::default0},
};

std::span<const CommandInfo> AllCommands();    // without the directives
const CommandInfo* FindCommand(Command code);  // null for directives and unused codes
const CommandInfo& GetCommand(Command code);   // throws as3r::Error for those

// The command or directive that the source means by `cmd` with so many operands. Unknown ones are left to the host:
// the result is `intN`.
Command getCommandCode(std::string_view cmd, std::size_t numArgs);

// For families whose codes count up with the number of operands or run parallel to another family.
constexpr Command operator+(Command code, std::int32_t distance) {
    return static_cast<Command>(static_cast<std::int32_t>(code) + distance);
}
constexpr std::int32_t operator-(Command a, Command b) {
    return static_cast<std::int32_t>(a) - static_cast<std::int32_t>(b);
}

}  // namespace rail::gs
