/*
 * Builds a script's lines from labels and statements that arrive in source order. A statement
 * first gets its command, then either directs the open blocks or labels, or becomes a line whose
 * operands may need pre-lines in front of it. Line numbers are positions in the growing line list,
 * so the order in which lines are appended matters throughout. Slots are handed out by name from
 * one counter, which private stacks restart at each label. Finish comes last and once: it lowers
 * the lines and moves them and the script out of the builder.
 */
#include "script/compiler/script_builder.h"

#include <algorithm>
#include <cmath>

#include "base/text/split.h"
#include "base/value/conversion.h"
#include "script/bytes/crc.h"
#include "script/compiler/optimizer.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

namespace {

bool IsRegisterItem(const Item& item) { return item.kind == Item::Kind::Name && item.text == "$reg"; }

bool IsPathItem(const Item& item) { return item.kind == Item::Kind::Name && item.text.find('.') != std::string::npos; }

// Named constants such as "$true" count as constants here, although their item is a Name.
std::optional<Value> ConstantOfItem(const Item& item) {
    if (item.kind == Item::Kind::Constant) return item.constant;
    return item.kind == Item::Kind::Name ? FindNamedConstant(item.text) : std::nullopt;
}

// Calls have a command for each count of up to seven arguments.
Command CallCommand(Command withoutArguments, Command withAnyCount, std::size_t count) {
    // Relies on the commands for 0 to 7 arguments having consecutive numbers: three arguments
    // select the command three after `withoutArguments`, and eight select `withAnyCount`.
    return count < 8 ? withoutArguments + static_cast<std::int32_t>(count) : withAnyCount;
}

}  // namespace

std::optional<Value> FindNamedConstant(std::string_view name) {
    if (name == "$true") return Value(true);
    if (name == "$false") return Value(false);
    // This is a found constant whose value is null, unlike the empty optional for an unknown name.
    if (name == "$null") return Value();
    if (name == "$undefined") return Value::Undefined();
    if (name == "$NaN") return Value(std::nan(""));
    return std::nullopt;
}

ScriptBuilder::ScriptBuilder(std::string_view source, const GSAssemblerOptions& options, const String& name,
                             FormulaCompiler compileFormula)
    : _options(options), _compileFormula(std::move(compileFormula)) {
    const String text = source;
    _script->sourceCRC = as3r::CRC::hashStringAsShort(text);
    _script->optimized = options.optimize;
    if (options.keepSourceCode) _script->sourceCode = text;
    if (!name.IsNullOrEmpty()) _script->name = name;
    if (!options.keepMemoryForVM) return;
    _script->keepMemory = true;
    if (const Shared<Script> earlier = options.keepMemoryForVM->script()) AdoptVariablesOf(*earlier);
}

void ScriptBuilder::AdoptVariablesOf(const Script& earlier) {
    _script->variables = earlier.variables;
    // New names continue after the slots of the earlier script: if its stack size is 5, the first
    // new variable gets slot 5.
    _nextSlot = earlier.stackSize.value_or(0);
}

void ScriptBuilder::AddLabel(std::string_view name, std::span<const std::string_view> parameters) {
    if (_options.usePrivateStack) {
        // Completes the alloc line of the previous label while _nextSlot still holds that label's
        // count.
        endAlloc();
        _nextSlot = 0;
    } else {
        _script->parameterSlots.Set(NextLine(), _nextSlot);
    }
    // Must be set before the parameters get their slots, because getLocalVarKey picks the private
    // table by this line.
    _labelLine = NextLine();
    for (const std::string_view parameter : parameters) getLocalVarKey(parameter);
    _script->labels.Set(name, _labelLine);
    // Nothing has been appended since _labelLine was set, so the alloc line lands exactly there.
    // Its operand is filled in by endAlloc, once the label's variables are known.
    if (_options.usePrivateStack) _lines.push_back({.code = Command::alloc1, .sourceLine = _sourceLine});
}

// Writes the number of slots that the current label has used into its alloc line, plus 1000 if "$this" is one of them.
void ScriptBuilder::endAlloc() {
    // Before the first label there is no alloc line to fill.
    if (_labelLine == 0) return;
    const NameTable* names = _script->privateVariables.Find(_labelLine);
    const std::int32_t thisMark = names != nullptr && names->Contains("$this") ? 1000 : 0;
    // Four slots with "$this" among them give 1004, without it 4.
    _lines[_labelLine].operands = {Value(_nextSlot + thisMark)};
}

// ChooseCommand may take the result into the items as an operand. A result that is still there
// afterwards is stored from the register by a line of its own, which follows the command.
void ScriptBuilder::AddStatement(Statement statement) {
    const Command code = ChooseCommand(statement);
    if (!AddDirective(code, statement.items)) AddCommand(code, statement);
    if (statement.result) StoreRegister(*statement.result);
}

Shared<Script> ScriptBuilder::Finish() {
    _blocks.CheckIfsClosed();
    if (_options.usePrivateStack) {
        // The last label has no successor whose AddLabel would complete its alloc line.
        endAlloc();
    } else {
        _script->stackSize = _nextSlot;
    }
    LowerLines(_lines, _script->labels);
    if (_options.optimize) OptimizeLines(_lines);
    // Jump labels may go only now, since LowerLines resolves the names through the same table.
    for (const String& name : _jumpLabels) _script->labels.Erase(name);
    _script->SetLines(std::move(_lines));
    return std::move(_script);
}

// With private stacks, names used after a label belong to that label; names used before the first
// label go to the shared table. The private table is created on first use, so a label without
// variables has none.
std::int32_t ScriptBuilder::getLocalVarKey(std::string_view name) {
    const bool isPrivate = _options.usePrivateStack && _labelLine != 0;
    NameTable& names = isPrivate ? _script->privateVariables[_labelLine] : _script->variables;
    if (const std::int32_t* slot = names.Find(name)) return *slot;
    return names.Add(name, _nextSlot++);
}

// "$a.b.c" gives the slot of "$a" and the keys "b" and "c". "$a" gets a slot if it is new.
Path ScriptBuilder::PathOf(std::string_view dottedName) {
    const std::vector<std::string_view> parts = Split(dottedName, ".");
    return {.slot = getLocalVarKey(parts.front()), .keys = {parts.begin() + 1, parts.end()}};
}

// The name contains the number of the slot it is about to get: with _nextSlot at 7, "$__loop7"
// takes slot 7. The counter then moves on, so the next hidden name differs.
std::int32_t ScriptBuilder::NewHiddenSlot() { return getLocalVarKey("$__loop" + std::to_string(_nextSlot)); }

// Moves what the statement's word and result imply into its items.
Command ScriptBuilder::ChooseCommand(Statement& statement) {
    std::vector<Item>& items = statement.items;
    const std::string_view word = statement.word;
    const std::size_t count = items.size();

    if (statement.result) {
        // For "add a b => $x" this looks for "addAndSet" with three operands. If there is one,
        // "$x" becomes the first item and the result is emptied, so that AddStatement doesn't
        // store it again. intN means that no such command exists.
        const Command storing = getCommandCode(std::string(word) + "AndSet", count + 1);
        if (storing != Command::intN) {
            items.insert(items.begin(), *std::exchange(statement.result, std::nullopt));
            return storing;
        }
    }
    if (word.starts_with('.')) {
        // The method name becomes the first operand; `count` was taken before and covers the
        // arguments alone.
        items.insert(items.begin(), Item::OfConstant(word.substr(1)));
        return CallCommand(Command::cgf1, Command::cgfN, count);
    }
    // Splits at the last dot: "$a.b.run" calls "run" on the path "$a.b".
    if (const std::size_t dot = word.rfind('.'); word.starts_with('$') && dot != word.npos) {
        items.insert(items.begin(), {Item::OfName(word.substr(0, dot)), Item::OfConstant(word.substr(dot + 1))});
        return CallCommand(Command::callWith2, Command::callWithN, count);
    }
    const Command code = getCommandCode(word, count);
    // A word without a command of its own becomes a host call, with the word as its first operand.
    if (code == Command::intN) items.insert(items.begin(), Item::OfConstant(word));
    return code;
}

// Handles what is not compiled as a line of its own.
bool ScriptBuilder::AddDirective(Command code, std::span<const Item> items) {
    switch (code) {
        case Command::lab1: {
            const Item& name = items.front();
            _jumpLabels.push_back(name.kind == Item::Kind::Constant ? TextOf(name.constant) : String(name.text));
            // The label points at the line that will be appended next; the directive itself leaves
            // no line.
            _script->labels.Set(_jumpLabels.back(), NextLine());
            return true;
        }
        case Command::case1: {
            // Variables and expressions are refused, because the case values go into a table when
            // the script is assembled.
            const std::optional<Value> value = ConstantOfItem(items.front());
            if (!value) ThrowAtLine(_sourceLine, "case的参数必须是常量，如果这是从as3翻译来的静态变量，必须常量化");
            _blocks.AddCase(*value, _sourceLine);
            return true;
        }
        case Command::default0: _blocks.AddDefault(_sourceLine); return true;
        case Command::switchEnd0: _blocks.CloseSwitch(_sourceLine); return true;
        case Command::endIf0: _blocks.CloseIf(_sourceLine); return true;
        default: break;
    }
    if (GetCommand(code).block != Block::EndLoop) return false;
    _blocks.CloseLoop(_sourceLine);
    return true;
}

void ScriptBuilder::AddCommand(Command code, Statement& statement) {
    const Block block = GetCommand(code).block;
    // Comes before this command's pre-lines and line are appended, so that they belong to the new
    // branch.
    if (block == Block::ElseIf) _blocks.EndBranch(_sourceLine);
    if (code == Command::sleep0 || code == Command::sleep1) _script->asyn = true;

    Line line{.code = code, .sourceLine = _sourceLine, .comment = std::move(statement.comment)};
    // Has to run before the operands are added: it may change the command, drop items, or append a
    // line that must precede this one.
    SimplifyRegisterUse(line, statement);
    line.operands.reserve(statement.items.size() + 1);
    for (const Item& item : statement.items) AddOperand(line, item);
    // The hidden slot follows the source's own operands and is passed as a plain number, not as a
    // variable to read.
    if (code == Command::loop1 || code == Command::fors1) line.operands.emplace_back(Value(NewHiddenSlot()));
    Append(std::move(line));

    // The block is opened or noted after Append, when the command is already the last line.
    switch (block) {
        case Block::If: return _blocks.OpenIf();
        case Block::ElseIf: return _blocks.OpenElseIf();
        case Block::Else: return _blocks.OpenElse();
        case Block::Loop: return _blocks.OpenLoop();
        case Block::Switch: return _blocks.OpenSwitch();
        case Block::Break: return _blocks.AddBreak();
        default: return;
    }
}

// Where a command for the register exists, "$reg" needs no pre-line.
void ScriptBuilder::SimplifyRegisterUse(Line& line, Statement& statement) {
    std::vector<Item>& items = statement.items;
    if (items.empty()) return;
    // Setting the register is the same as getting a value into it: "set $reg $a b" becomes "get $a
    // b".
    if (statement.word == "set" && items.size() > 1 && IsRegisterItem(items.front())) {
        items.erase(items.begin());
        line.code = getCommandCode("get", items.size());
    }
    if (!IsRegisterItem(items.back())) return;

    const bool setsMember = line.code == Command::set3 || line.code == Command::setN;
    const auto isConstant = [](const Item& item) { return item.kind == Item::Kind::Constant; };
    // set1 and ret0 take their value from the register, so the item can go.
    if (line.code == Command::set2 || line.code == Command::ret1) {
        items.pop_back();
        line.code = line.code == Command::set2 ? Command::set1 : Command::ret0;
    } else if (setsMember && items.front().kind == Item::Kind::Name &&
               std::all_of(items.begin() + 1, items.end() - 1, isConstant)) {
        // "set $a b c $reg" becomes a recSet1 with the path $a.b.c. This needs constant keys,
        // since a path holds its keys as values.
        Path path = PathOf(items.front().text);
        for (std::size_t i = 1; i + 1 < items.size(); ++i) path.keys.push_back(items[i].constant);
        items.clear();
        line.code = Command::recSet1;
        line.operands.emplace_back(std::move(path));
    } else if (line.code == Command::for3) {
        // The end of the loop needs the limit again, when the register holds something else.
        const Item limit = Item::OfName("$__loop" + std::to_string(_nextSlot));
        StoreRegister(limit);
        // StoreRegister has just given this name a slot, so AddOperand will find the same
        // variable.
        items.back() = limit;
    }
}

void ScriptBuilder::AddOperand(Line& line, const Item& item) {
    // Tested first, as "$true" and its like would otherwise be taken for variables. For the same
    // reason "$reg" is tested before the last branch.
    if (std::optional<Value> constant = ConstantOfItem(item)) {
        line.operands.emplace_back(*std::move(constant));
    } else if (item.kind == Item::Kind::Expression) {
        Formula formula = _compileFormula(item, *this);
        const auto count = static_cast<std::int32_t>(formula.size());
        AddPreLine(line, Command::calculateParam4, {Value(count), std::move(formula)});
    } else if (IsRegisterItem(item)) {
        AddPreLine(line, Command::setToParam2);
    } else if (IsPathItem(item)) {
        AddPathOperand(line, PathOf(item.text));
    } else {
        line.operands.emplace_back(Variable{getLocalVarKey(item.text)});
    }
}

// For a get or delete, a path in first place is spread over the operands: "get $a.b" gets the
// operands "$a" and "b". A path that the command writes to stays whole for LowerLines. Elsewhere a
// pre-line reads the path's value.
void ScriptBuilder::AddPathOperand(Line& line, Path path) {
    const Command code = line.code;
    const bool isGet = code == Command::get1 || (code >= Command::get2 && code <= Command::getN);
    const bool isFirst = line.operands.empty();
    if (isFirst && (isGet || code == Command::delete1)) {
        // These walk any number of keys themselves.
        line.operands.emplace_back(Variable{path.slot});
        line.operands.insert(line.operands.end(), path.keys.begin(), path.keys.end());
        line.code = isGet ? Command::getN : Command::deleteN;
    } else if (isFirst && GetCommand(code).RoleAt(0) == Role::WrittenSlot) {
        line.operands.emplace_back(std::move(path));
    } else {
        AddPreLine(line, Command::processRecParam3, {std::move(path)});
    }
}

// Adds an operand that a line before this one computes.
void ScriptBuilder::AddPreLine(Line& line, Command code, std::vector<Operand> source) {
    // The first two operands are the line and the operand position that receive the value. The
    // line isn't known yet, as more pre-lines may follow, so it is 0 until Append fills it in.
    source.insert(source.begin(), {Value(0), Value(static_cast<std::int32_t>(line.operands.size()))});
    _waitingPreLines.push_back(NextLine());
    _lines.push_back({.code = code, .sourceLine = _sourceLine, .operands = std::move(source)});
    // A placeholder keeps the position taken, so that later operands get the right index.
    line.operands.emplace_back(code == Command::setToParam2 ? Value(0) : Value());
}

void ScriptBuilder::Append(Line line) {
    // The number of operands is final only here, so getN can now give way to the get command for
    // that count.
    if (line.code == Command::getN) line.code = getCommandCode("get", line.operands.size());
    for (const std::int32_t preLine : _waitingPreLines) _lines[preLine].operands.front() = Value(NextLine());
    _waitingPreLines.clear();
    _lines.push_back(std::move(line));
}

void ScriptBuilder::StoreRegister(const Item& target) {
    Line line{.code = Command::set1, .sourceLine = _sourceLine};
    if (IsPathItem(target)) {
        line.operands.emplace_back(PathOf(target.text));
    } else {
        // A target written without "$" arrives as a constant; its text then serves as the
        // variable's name.
        const String name = target.kind == Item::Kind::Constant ? TextOf(target.constant) : String(target.text);
        line.operands.emplace_back(Variable{getLocalVarKey(name)});
    }
    _lines.push_back(std::move(line));
}

}  // namespace rail::gs
