#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "script/compiler/assembler_options.h"
#include "script/compiler/blocks.h"
#include "script/compiler/script.h"

namespace rail::gs {

// An argument of a source line, as an assembler has recognized it.
struct Item {
    enum class Kind : std::uint8_t {
        Constant,
        Name,  // starts with "$": a variable, a path, "$reg" or a named constant such as "$true"
        Expression,
    };

    static Item OfConstant(Value value) { return {.kind = Kind::Constant, .constant = std::move(value)}; }
    static Item OfName(std::string_view name) { return {.kind = Kind::Name, .text = std::string(name)}; }
    // Each "@" in the text stands for the next of `strings`.
    static Item OfFormula(std::string_view text, std::vector<String> strings = {}) {
        return {.kind = Kind::Expression, .text = std::string(text), .strings = std::move(strings)};
    }

    Kind kind;
    Value constant;
    std::string text;
    std::vector<String> strings;
};

struct Statement {
    std::string_view word;  // a mnemonic, ".method" of the register, or "$object.method"
    std::vector<Item> items;
    std::optional<Item> result;  // of "cmd a b => $x"
    std::vector<String> comment;
};

// The value of "$true", "$false", "$null", "$undefined" or "$NaN".
std::optional<Value> FindNamedConstant(std::string_view name);

// Everything of assembling that doesn't depend on the syntax: an assembler reads the text and hands over its labels
// and statements in order. Bad source throws as3r::Error with the line.
class ScriptBuilder {
public:
    using FormulaCompiler = std::function<Formula(const Item& item, ScriptBuilder& builder)>;

    ScriptBuilder(std::string_view source, const GSAssemblerOptions& options, const String& name,
                  FormulaCompiler compileFormula);

    void SetSourceLine(std::int32_t sourceLine) { _sourceLine = sourceLine; }  // from 1; for all that follows
    void AddLabel(std::string_view name, std::span<const std::string_view> parameters = {});
    void AddStatement(Statement statement);
    Shared<Script> Finish();

    std::int32_t SourceLine() const { return _sourceLine; }
    std::int32_t getLocalVarKey(std::string_view name);  // the slot; a new name gets the next free one
    Path PathOf(std::string_view dottedName);

private:
    std::int32_t NextLine() const { return static_cast<std::int32_t>(_lines.size()); }
    void AdoptVariablesOf(const Script& earlier);
    void endAlloc();

    static Command ChooseCommand(Statement& statement);
    bool AddDirective(Command code, std::span<const Item> items);
    void AddCommand(Command code, Statement& statement);
    void SimplifyRegisterUse(Line& line, Statement& statement);
    void AddOperand(Line& line, const Item& item);
    void AddPathOperand(Line& line, Path path);
    void AddPreLine(Line& line, Command code, std::vector<Operand> source = {});
    void Append(Line line);
    void StoreRegister(const Item& target);
    std::int32_t NewHiddenSlot();

    const GSAssemblerOptions _options;
    const FormulaCompiler _compileFormula;
    Shared<Script> _script = MakeShared<Script>();
    std::vector<Line> _lines = {Line()};
    Blocks _blocks{_lines};
    std::vector<std::int32_t> _waitingPreLines;  // the line that they compute an operand for isn't appended yet
    std::vector<String> _jumpLabels;             // defined by "lab"; hidden from the finished script
    std::int32_t _sourceLine = 0;
    std::int32_t _nextSlot = 0;
    std::int32_t _labelLine = 0;  // of the last "name:" label
};

}  // namespace rail::gs
