#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string_view>
#include <variant>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/value/value.h"
#include "script/compiler/command_table.h"

namespace rail::gs {

// An operand that is the value of a local variable at the time its line runs.
struct Variable {
    std::int32_t slot;
};

// $v.a.b
struct Path {
    std::int32_t slot = 0;
    std::vector<Value> keys;
};

enum class Enum_GSFormularCommand : std::int32_t {
    push1 = 1,
    pushv1 = 2,
    pushReg0 = 3,
    pushRec1 = 4,
    pushRecEx1 = 5,  // as pushRec1, but keys that start with "$" name variables that hold the key
    add0 = 16,
    sub0 = 17,
    mul0 = 18,
    div0 = 19,
    mod0 = 20,
};

struct FormulaStep {
    Enum_GSFormularCommand code;
    Value constant;  // of push1
    Path path;       // of pushv1 (without keys), pushRec1 and pushRecEx1
};
using Formula = std::vector<FormulaStep>;  // in postfix order

struct Case {
    Value value;
    std::int32_t line;
};
using CaseTable = std::vector<Case>;

// Slot and line numbers are int32 constants; the command's roles say which operands those are.
using Operand = std::variant<Value, Variable, Path, Formula, CaseTable>;

struct Line {
    Command code = Command::cpuExec0;
    std::int32_t sourceLine = 0;  // from 1
    std::vector<Operand> operands;
    std::vector<String> comment;  // only for sources that start with "//[useMeta]"

    const Value* ConstantAt(std::size_t position) const;            // null if there is none
    std::optional<std::int32_t> IntAt(std::size_t position) const;  // of an int32 constant
};

using NameTable = OrderedMap<String, std::int32_t>;

class Program;

// A compiled script. Any number of machines may run it at the same time.
class Script final : public Object {
public:
    static constexpr std::int32_t currentVersion = 4002005;

    Script() { SetLines({Line()}); }

    // Indexed by line number; line 0 is a placeholder and never runs.
    const std::vector<Line>& Lines() const { return *_lines; }
    const std::shared_ptr<const std::vector<Line>>& SharedLines() const { return _lines; }
    // Machines that have the script attached keep running the old lines.
    void SetLines(std::vector<Line> lines);

    std::int32_t LineOfLabel(std::string_view label) const;  // 0 if there is no such label
    std::int32_t FirstParameterSlot(std::int32_t entryLine) const;

    // The lines as machines run them: made by `bind` on first use, then shared.
    std::shared_ptr<const Program> CachedProgram(std::shared_ptr<const Program> (*bind)(const Script&)) const;

    NameTable labels;     // name to line
    NameTable variables;  // name, with its "$", to slot
    // By the line of a label: the slot of its first parameter or, with private stacks, its own variables.
    OrderedMap<std::int32_t, std::int32_t> parameterSlots;
    OrderedMap<std::int32_t, NameTable> privateVariables;

    std::int32_t version = currentVersion;
    String name;        // given to the assembler; shown in error reports
    String scriptName;  // set by the host through a machine
    String sourceCode;  // null unless the assembler was asked to keep it
    std::optional<std::int32_t> sourceCRC;
    std::optional<std::int32_t> stackSize;  // missing with private stacks
    std::optional<std::int32_t> recLevel;
    bool keepMemory = false;          // uses the variables of an earlier script
    bool asyn = false;                // has a sleep command
    bool fromTZQ = false;             // was read from a container
    bool encrypted = false;           // its names are scrambled
    bool usePrivateVarStack = false;  // an old form that machines refuse
    bool optimized = true;            // otherwise machines run it without their fast paths
    Shared<Script> super;

private:
    std::shared_ptr<const std::vector<Line>> _lines;
    mutable std::mutex _programLock;
    mutable std::shared_ptr<const Program> _program;
};

struct GSInhertanceUtils {
    // Makes `superScript` the target of the child's super calls, and returns the child.
    static Shared<Script> setRuntimeInhertance(const Shared<Script>& childScript, Shared<Script> superScript);
    // Joining two source texts is not supported: always throws as3r::Error.
    static Shared<Script> setLiteralInhertance(const String& childScript, const String& superScript);
};

// Throws as3r::Error with "line 12: " before the message.
[[noreturn]] void ThrowAtLine(std::int32_t sourceLine, std::string message);

}  // namespace rail::gs
