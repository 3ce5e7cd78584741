/*
 * Converts a script to nested lists and back. The outer list holds a header with the names, meta
 * data and comments, followed by parallel lists indexed by line number: codes, arguments, variable
 * patches, source lines and operand counts. Variables are written as bare slot numbers, and the
 * patch list tells the reader which numbers to turn back into variables. Writer and reader share
 * the index enums, the meta key tables and the rules for operand lists and path lengths, so a
 * change to one side must be made on the other. Reading needs the same command seed as writing.
 */
#include "script/compiler/script_lists.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"

namespace rail::gs {

namespace {

using as3r::AS3Array;
using as3r::AS3DynamicObject;
using IntSeq = as3r::Seq<std::int32_t>;
using ValueSeq = as3r::Seq<Value>;

// These numbers are the stored layout: ScriptToLists has to push its lists and header entries in
// this order.
enum ListIndex { headerList, codeList, argumentList, patchList, sourceLineList, countList };
enum HeaderIndex { labelEntry, metaEntry, commentEntry, variableEntry };

// Ties a stored key to the member it fills, so that StoredMeta and LoadMeta walk the same tables.
template <class Type>
struct MetaKey {
    std::string_view name;
    Type Script::*member;
};

constexpr MetaKey<String> textMetaKeys[] = {
    {"name", &Script::name}, {"scriptName", &Script::scriptName}, {"sourceCode", &Script::sourceCode}};
constexpr MetaKey<std::optional<std::int32_t>> numberMetaKeys[] = {
    {"sourceCRC", &Script::sourceCRC}, {"recLevel", &Script::recLevel}, {"stackSize", &Script::stackSize}};
constexpr MetaKey<bool> flagMetaKeys[] = {{"keepMemory", &Script::keepMemory},
                                          {"asyn", &Script::asyn},
                                          {"encrypted", &Script::encrypted},
                                          {"usePrivateVarStack", &Script::usePrivateVarStack}};

// A host call keeps its list even when the command's name is all there is in it.
bool StoresOperandList(Command code, std::size_t count) {
    // A single operand is otherwise stored bare. The reader asks the same question with the stored
    // count, which is how it knows whether to expect a list.
    return count > 1 || (count == 1 && (code == Command::intN || code == Command::cpuExec0));
}

// A stored path starts with its own length, except that recSet1 wants the position of the last key.
std::int32_t PathLengthShortfall(Command code) { return code == Command::recSet1 ? 1 : 0; }

// Writing

Value StoredConstant(const Value& constant) {
    // Undefined is written as an object with the key "undefined", which keeps it apart from null.
    // LoadConstant turns it back.
    if (!constant.IsUndefined()) return constant;
    auto marker = MakeShared<AS3DynamicObject>();
    marker->Add("undefined", true);
    return marker;
}

// Appends [length, slot, keys...], where the length counts what the list held before.
void AppendStoredPath(ValueSeq& list, const Path& path, std::int32_t shortfall) {
    // The number is in effect the position just after the last key. Slot 3 with keys a and b gives
    // [4, 3, a, b] in an empty list, and [3, 3, a, b] for recSet1. After a formula step's code,
    // which takes one place, it gives 5 instead of 4.
    list.push(list.length() + 2 + static_cast<std::int32_t>(path.keys.size()) - shortfall, path.slot);
    for (const Value& key : path.keys) list.Add(key);
}

Value StoredFormula(const Formula& formula) {
    using enum Enum_GSFormularCommand;
    auto steps = MakeShared<ValueSeq>();
    for (const FormulaStep& step : formula) {
        // A step is [code] for the arithmetic commands, and the code followed by a constant, a
        // slot or a path for the pushes.
        auto stored = MakeShared<ValueSeq>();
        stored->Add(static_cast<std::int32_t>(step.code));
        if (step.code == push1) stored->Add(StoredConstant(step.constant));
        if (step.code == pushv1) stored->Add(step.path.slot);
        if (step.code == pushRec1 || step.code == pushRecEx1) AppendStoredPath(*stored, step.path, 0);
        steps->Add(stored);
    }
    return steps;
}

Value StoredOperand(const Operand& operand, Command code) {
    if (const auto* constant = std::get_if<Value>(&operand)) return StoredConstant(*constant);
    // This looks like any number in the list; StoredPatchList records that it is a variable.
    if (const auto* variable = std::get_if<Variable>(&operand)) return variable->slot;
    if (const auto* formula = std::get_if<Formula>(&operand)) return StoredFormula(*formula);
    if (const auto* path = std::get_if<Path>(&operand)) {
        auto stored = MakeShared<ValueSeq>();
        AppendStoredPath(*stored, *path, PathLengthShortfall(code));
        return stored;
    }
    // Cases are stored flat, as value, line, value, line.
    auto pairs = MakeShared<AS3Array>();
    for (const Case& entry : std::get<CaseTable>(operand)) {
        pairs->Add(StoredConstant(entry.value));
        pairs->Add(entry.line);
    }
    return pairs;
}

Value StoredArguments(const Line& line) {
    // A line without operands has null instead of an empty list.
    if (line.operands.empty()) return {};
    if (!StoresOperandList(line.code, line.operands.size())) return StoredOperand(line.operands.front(), line.code);
    // Two plain numbers go into an int list; with any other operands the general list below is
    // used.
    if (line.code == Command::setToParam2 && line.IntAt(0) && line.IntAt(1)) {
        return MakeShared<IntSeq>(IntSeq{*line.IntAt(0), *line.IntAt(1)});
    }
    auto list = MakeShared<ValueSeq>();
    for (const Operand& operand : line.operands) list->Add(StoredOperand(operand, line.code));
    return list;
}

// Lists the operands that are variables. For slot 7, a constant and slot 2 the result is [5, 0, 7,
// 2, 2]: the list's own length, then pairs of position and slot. A lone operand needs no position,
// so slot 7 alone gives [7]. Without variables the result is null.
Value StoredPatchList(const Line& line) {
    auto patches = MakeShared<IntSeq>();
    const bool hasPositions = line.operands.size() > 1;
    for (std::size_t i = 0; i < line.operands.size(); ++i) {
        const auto* variable = std::get_if<Variable>(&line.operands[i]);
        if (variable == nullptr) continue;
        if (hasPositions) patches->Add(static_cast<std::int32_t>(i));
        patches->Add(variable->slot);
    }
    if (patches->IsEmpty()) return {};
    // The length counts its own place, hence the 1.
    if (hasPositions) patches->PushFirst(patches->length() + 1);
    return patches;
}

Value StoredNames(const NameTable& names) {
    auto stored = MakeShared<AS3DynamicObject>();
    for (const auto& [name, number] : names) stored->Add(name, number);
    return stored;
}

// Apart from the version, members are written only if they hold something: missing numbers, null
// texts and false flags leave no key. `optimized` and `super` are not written, so a loaded script
// has their defaults.
Value StoredMeta(const Script& script) {
    auto meta = MakeShared<AS3DynamicObject>();
    meta->Add("version", script.version);
    for (const auto& [name, member] : numberMetaKeys) {
        if (script.*member) meta->Add(name, *(script.*member));
    }
    for (const auto& [name, member] : textMetaKeys) {
        if (!(script.*member).IsNull()) meta->Add(name, script.*member);
    }
    for (const auto& [name, member] : flagMetaKeys) {
        if (script.*member) meta->Add(name, true);
    }
    return meta;
}

Value StoredComments(const std::vector<Line>& lines) {
    auto comments = MakeShared<AS3DynamicObject>();
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].comment.empty()) continue;
        const std::vector<Value> words(lines[i].comment.begin(), lines[i].comment.end());
        comments->Add(i, MakeShared<AS3Array>(words));
    }
    // Null tells ScriptFromLists that there is nothing to load.
    return comments->Count() == 0 ? Value() : Value(comments);
}

Value StoredVariableTables(const Script& script) {
    auto tables = MakeShared<AS3Array>();
    tables->SetAt(0, StoredNames(script.variables));
    for (const auto& [line, slot] : script.parameterSlots) tables->SetAt(line, slot);
    for (const auto& [line, names] : script.privateVariables) tables->SetAt(line, StoredNames(names));
    return tables;
}

// Reading. The references stay valid because the caller holds the outermost list.

const Collection& ExpectCollection(const Value& value, bool isMap) {
    const Collection* collection = value.GetCollection();
    if (collection != nullptr && collection->IsMap() == isMap) return *collection;
    throw FormatException(Format("expected {0}, got {1}", isMap ? "an object" : "a list", Describe(value)));
}
const Collection& ExpectList(const Value& value) { return ExpectCollection(value, false); }
const Collection& ExpectMap(const Value& value) { return ExpectCollection(value, true); }

// Refuses texts and other kinds instead of converting them, so a misplaced entry is reported here.
std::int32_t ExpectInt(const Value& value) {
    if (!value.IsNumber()) throw FormatException("expected a number, got " + Describe(value));
    return as3r::WideCast::ToInt(value);
}

Value LoadConstant(const Value& stored) {
    const Collection* object = stored.GetCollection();
    return object != nullptr && object->IsMap() && object->HasKey("undefined") ? Value::Undefined() : stored;
}

// `start` is the position of the path's length.
Path LoadPath(const Collection& list, std::size_t start, Command code) {
    // The short commands have exactly one key, so their path ends at position 3 and the stored
    // length isn't read.
    const bool hasOneKey = code == Command::recShortSet1 || code == Command::recShortSet2;
    // Undoes the shortfall: [3, 3, a, b] of a recSet1 ends at 3 + 1 = 4, which includes b.
    const auto end = static_cast<std::size_t>(hasOneKey ? 3 : ExpectInt(list.At(start)) + PathLengthShortfall(code));
    Path path{.slot = ExpectInt(list.At(start + 1))};
    // An end beyond the list is cut to the list's size.
    for (std::size_t i = start + 2; i < std::min(end, list.Count()); ++i) path.keys.push_back(list.At(i));
    return path;
}

Formula LoadFormula(const Collection& steps, std::size_t count) {
    using enum Enum_GSFormularCommand;
    Formula formula;
    for (std::size_t i = 0; i < count; ++i) {
        const Collection& stored = ExpectList(steps.At(i));
        FormulaStep step{.code = static_cast<Enum_GSFormularCommand>(ExpectInt(stored.At(0)))};
        if (step.code == push1) step.constant = LoadConstant(stored.At(1));
        if (step.code == pushv1) step.path.slot = ExpectInt(stored.At(1));
        // Position 0 holds the step's code, so the path starts at 1. nop0 selects the plain length
        // rule, whatever command the formula belongs to.
        if (step.code == pushRec1 || step.code == pushRecEx1) step.path = LoadPath(stored, 1, Command::nop0);
        formula.push_back(std::move(step));
    }
    return formula;
}

CaseTable LoadCases(const Collection& pairs) {
    CaseTable cases;
    for (std::size_t i = 0; i < pairs.Count(); i += 2) {
        cases.push_back({.value = LoadConstant(pairs.At(i)), .line = ExpectInt(pairs.At(i + 1))});
    }
    return cases;
}

// Loads the operand that follows those which `line` already has.
Operand LoadOperand(const Value& stored, const Line& line) {
    const CommandInfo* info = FindCommand(line.code);
    // The role depends on the position, so operands have to be loaded in order, and line.code must
    // be set before.
    const std::size_t position = line.operands.size();
    if (info == nullptr || stored.GetCollection() == nullptr) return stored;
    switch (info->RoleAt(position)) {
        case Role::Path: return LoadPath(ExpectList(stored), 0, line.code);
        case Role::CaseTable: return LoadCases(ExpectList(stored));
        // The operand just before a formula is its number of steps, as AddOperand of the builder
        // writes it. If that isn't an int32 constant, the formula is empty.
        case Role::Formula: return LoadFormula(ExpectList(stored), line.IntAt(position - 1).value_or(0));
        default: return LoadConstant(stored);
    }
}

void LoadOperands(Line& line, const Value& stored, std::size_t count) {
    // The path of a recSet1 may be stored as the line's operand list.
    if (line.code == Command::recSet1 && count > 1) count = 1;
    // Also covers a count of 0, which leaves the line without operands.
    if (!StoresOperandList(line.code, count)) {
        if (count == 1) line.operands.push_back(LoadOperand(stored, line));
        return;
    }
    const Collection& list = ExpectList(stored);
    // A longer list is accepted, and what lies beyond `count` is ignored.
    if (count > list.Count()) throw FormatException(Format("expected {0} operands, got {1}", count, list.Count()));
    for (std::size_t i = 0; i < count; ++i) line.operands.push_back(LoadOperand(list.At(i), line));
}

void LoadPatchList(Line& line, const Collection& patches) {
    // A lone operand has a list with just the slot, as StoredPatchList writes it.
    if (line.operands.size() == 1) {
        line.operands.front() = Variable{ExpectInt(patches.At(0))};
        return;
    }
    // Starts at 1 to skip the stored length. From [5, 0, 7, 2, 2], operand 0 becomes the variable
    // in slot 7 and operand 2 the one in slot 2.
    for (std::size_t i = 1; i + 1 < patches.Count(); i += 2) {
        // A negative position turns into a huge one here and fails the same check.
        const auto position = static_cast<std::size_t>(ExpectInt(patches.At(i)));
        if (position >= line.operands.size())
            throw FormatException("a variable is given for an operand that is missing");
        line.operands[position] = Variable{ExpectInt(patches.At(i + 1))};
    }
}

std::vector<Line> LoadLines(const Collection& lists, std::int32_t commandSeed) {
    const Collection& codes = ExpectList(lists.At(codeList));
    const Collection& arguments = ExpectList(lists.At(argumentList));
    const Collection& patches = ExpectList(lists.At(patchList));
    const Collection& counts = ExpectList(lists.At(countList));
    const Collection* sourceLines = lists.At(sourceLineList).GetCollection();
    std::vector<Line> lines(codes.Count());
    for (std::size_t i = 1; i < lines.size(); ++i) {
        Line& line = lines[i];
        try {
            // The same XOR undoes the one from writing: with seed 5, code 12 is stored as 9, and 9
            // ^ 5 is 12 again.
            line.code = static_cast<Command>(ExpectInt(codes.At(i)) ^ commandSeed);
            // Without a list of source lines, -1 marks the line as unknown.
            line.sourceLine = sourceLines == nullptr ? -1 : as3r::WideCast::ToInt(sourceLines->At(i));
            LoadOperands(line, arguments.At(i), static_cast<std::size_t>(ExpectInt(counts.At(i))));
            // Comes after the operands, because it replaces slot numbers that LoadOperands has put
            // there.
            if (!patches.At(i).IsNull()) LoadPatchList(line, ExpectList(patches.At(i)));
        } catch (Exception& error) {
            error.AddPlace(Format("compiled line {0}", i));
            throw;
        }
    }
    return lines;
}

void LoadComments(std::vector<Line>& lines, const Collection& comments) {
    comments.Each([&](const Value& key, const Value& words) {
        const auto line = static_cast<std::size_t>(as3r::WideCast::ToInt(key));
        // Comments for lines that don't exist are skipped, negative numbers included, since they
        // become huge when converted.
        if (line >= lines.size()) return;
        ExpectList(words).EachItem([&](const Value& word) { lines[line].comment.push_back(TextOf(word)); });
    });
}

NameTable LoadNames(const Value& stored) {
    NameTable names;
    ExpectMap(stored).Each([&](const Value& name, const Value& number) { names.Set(TextOf(name), ExpectInt(number)); });
    return names;
}

void LoadMeta(Script& script, const Collection& meta) {
    script.version = as3r::WideCast::ToInt(meta.FindMember("version"));
    for (const auto& [name, member] : numberMetaKeys) {
        // A missing key leaves the member empty, which differs from 0: a script with private
        // stacks has no stack size.
        if (meta.HasKey(name)) script.*member = ExpectInt(meta.FindMember(name));
    }
    for (const auto& [name, member] : textMetaKeys) script.*member = meta.FindMember(name).Text();
    for (const auto& [name, member] : flagMetaKeys) script.*member = as3r::WideCast::ToBoolean(meta.FindMember(name));
}

void LoadVariableTables(Script& script, const Collection& tables) {
    script.variables = LoadNames(tables.At(0));
    for (std::size_t i = 1; i < tables.Count(); ++i) {
        const Value entry = tables.At(i);
        const auto line = static_cast<std::int32_t>(i);
        // Entries that are neither a number nor a collection belong to lines without a label and
        // are passed over.
        if (entry.IsNumber()) script.parameterSlots.Set(line, ExpectInt(entry));
        if (entry.GetCollection() != nullptr) script.privateVariables.Set(line, LoadNames(entry));
    }
}

}  // namespace

Value ScriptToLists(const Script& script, std::int32_t commandSeed) {
    auto codes = MakeShared<IntSeq>(), sourceLines = MakeShared<IntSeq>(), counts = MakeShared<IntSeq>();
    auto arguments = MakeShared<ValueSeq>(), patches = MakeShared<ValueSeq>();
    for (const Line& line : script.Lines()) {
        codes->Add(static_cast<std::int32_t>(line.code) ^ commandSeed);
        arguments->Add(StoredArguments(line));
        patches->Add(StoredPatchList(line));
        sourceLines->Add(line.sourceLine);
        counts->Add(static_cast<std::int32_t>(line.operands.size()));
    }
    // The source lines end with a 0, which the placeholder already provides if it is the only
    // line. The list may thus be one longer than the codes; LoadLines goes by the number of codes.
    if (sourceLines->Last() != 0) sourceLines->Add(0);

    auto header = MakeShared<ValueSeq>(), lists = MakeShared<ValueSeq>();
    header->push(StoredNames(script.labels), StoredMeta(script), StoredComments(script.Lines()),
                 StoredVariableTables(script), Value());
    lists->push(header, codes, arguments, patches, sourceLines, counts, Value());
    return lists;
}

// `lists` has to stay alive during the call, as the loaders work on references into it. Comments
// are loaded after the lines they attach to, and SetLines comes last, because a script's lines are
// constant once they are set.
Shared<Script> ScriptFromLists(const Value& lists, std::int32_t commandSeed) {
    const Collection& header = ExpectList(ExpectList(lists).At(headerList));
    auto script = MakeShared<Script>();
    script->labels = LoadNames(header.At(labelEntry));
    LoadMeta(*script, ExpectMap(header.At(metaEntry)));
    LoadVariableTables(*script, ExpectList(header.At(variableEntry)));
    std::vector<Line> lines = LoadLines(ExpectList(lists), commandSeed);
    if (!header.At(commentEntry).IsNull()) LoadComments(lines, ExpectMap(header.At(commentEntry)));
    script->SetLines(std::move(lines));
    return script;
}

}  // namespace rail::gs
