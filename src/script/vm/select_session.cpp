/*
 * Runs the bodies of select and sort blocks by moving the machine's line pointer. The opening
 * command stores the elements and the body's first line, and puts the first element into $__it.
 * Each time a closing command is reached, RecordAndAdvance takes the body's result from the
 * register and either jumps back with the next element or reports the end, and then Close builds
 * the block's result. While a handler runs, the pointer already stands on the line after its
 * command.
 */
#include "script/vm/select_session.h"

#include <algorithm>
#include <cmath>

#include "base/registry/convert.h"
#include "base/text/lower_case.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

namespace {

constexpr std::string_view elementVariable = "$__it";

// A list's elements or a map's values; none for anything else.
std::vector<Value> ElementsOfSource(const Value& source) {
    // The result is a copy, so later changes to the collection don't affect it.
    std::vector<Value> elements;
    const Collection* collection = source.GetCollection();
    if (collection == nullptr) return elements;
    if (collection->IsMap()) {
        collection->Each([&](const Value&, const Value& value) { elements.push_back(value); });
    } else {
        for (std::size_t i = 0; i < collection->Count(); ++i) elements.push_back(collection->At(i));
    }
    return elements;
}

// Names are compared without regard to case. "sort" is among them because it ends an open select
// before it starts its own block.
bool ClosesSelectBlock(const Line& line) {
    constexpr std::string_view names[] = {"endselect", "selectend", "endsort", "sortend", "sort"};
    const Value* name = line.code == Command::intN ? line.ConstantAt(0) : nullptr;
    return name != nullptr && std::ranges::count(names, ToLowerAscii(name->TextView())) > 0;
}

// The first closing command from that line on, or the end of the script.
std::size_t ClosingLineFrom(const Script& script, std::int32_t line) {
    const std::vector<Line>& lines = script.Lines();
    auto i = static_cast<std::size_t>(line);
    while (i < lines.size() && !ClosesSelectBlock(lines[i])) ++i;
    return i;
}

// Whether the line closes the select whose body starts there.
bool ClosesSelectAt(const Script& script, std::int32_t bodyLine, std::int32_t closingLine) {
    const auto head = static_cast<std::size_t>(bodyLine - 1);
    if (head >= script.Lines().size()) return false;
    const Line& line = script.Lines()[head];
    const Value* name = line.ConstantAt(0);
    return name != nullptr && name->TextView().starts_with("select") && !ClosesSelectBlock(line) &&
           ClosingLineFrom(script, bodyLine) == static_cast<std::size_t>(closingLine);
}

}  // namespace

// Equal values must hash alike, or _weights would miss them. A constant hash is allowed and only
// costs speed.
std::size_t ValueHash::operator()(const Value& value) const {
    switch (value.Kind()) {
        case ValueKind::Null: return 0;
        case ValueKind::Text: return std::hash<std::string_view>()(value.TextView());
        case ValueKind::Float:
        // NaN can have different bit patterns, so all of them get one hash.
        case ValueKind::Double: return std::isnan(value.Real()) ? 0 : std::hash<double>()(value.Real());
        case ValueKind::Struct: return 0;  // compared by content
        case ValueKind::Object:
        case ValueKind::Callable: return std::hash<const void*>()(value.GetObject());
        default: return static_cast<std::size_t>(value.Integer());
    }
}

Value SelectSession::StartSelect(GSVirtualMachine& vm, Arguments args) {
    // A word before the collection, as in "select from $list", is ignored.
    const Value& source = args.Count() == 1 ? vm.reg : args[args[1].Kind() == ValueKind::Text ? 2 : 1];
    const std::vector<Value> elements = ElementsOfSource(source);
    Open(vm, SelectSessionType::ALL, MakeShared<as3r::AS3Array>(elements));
    // Without elements the body is skipped, but the closing command still runs and closes the
    // session, which gives an empty array.
    if (elements.empty()) {
        JumpToSelectEnd(vm);
    } else {
        vm.setMem(elementVariable, elements.front());
    }
    return {};
}

Value SelectSession::StartSort(GSVirtualMachine& vm, Arguments args) {
    Value source = vm.reg;
    // Not a select that an earlier run left open by a return or an error.
    if (_type == SelectSessionType::ALL && ClosesSelectAt(*vm.script(), _bodyLine, vm.getPtr() - 1)) {
        if (RecordAndAdvance(vm)) return {};
        source = Close();
    }
    // A collection written in the command wins over the register and over the select's result.
    if (args[1].GetCollection() != nullptr) source = args[1];
    const Collection* collection = source.GetCollection();
    if (collection == nullptr) {
        // With the session closed, an end command at the jump target leaves the register alone, so
        // the source passes through unchanged.
        Close();
        JumpToSelectEnd(vm);
        return source;
    }
    // A list is sorted in place.
    if (collection->IsMap()) source = MakeShared<as3r::AS3Array>(ElementsOfSource(source));
    collection = source.GetCollection();
    Open(vm, SortTypeOf(args[args.Count() - 1]), source);
    // Unlike an empty select, an empty sort runs its body once, with $__it undefined.
    vm.setMem(elementVariable, collection->Count() > 0 ? collection->At(0) : Value::Undefined());
    return {};
}

Value SelectSession::End(GSVirtualMachine& vm, Arguments) {
    // An end command without an open block keeps the register as it is.
    if (_type == SelectSessionType::NONE) return vm.reg;
    return RecordAndAdvance(vm) ? Value() : Close();
}

// Any other word, or a collection in the last position, means ascending order.
SelectSession::SelectSessionType SelectSession::SortTypeOf(const Value& word) {
    const std::string name = ToLowerAscii(word.TextView());
    if (name == "desc") return SelectSessionType::SORT_DESC;
    if (name == "min") return SelectSessionType::SORT_MIN;
    return name == "max" ? SelectSessionType::SORT_MAX : SelectSessionType::SORT_ASC;
}

void SelectSession::JumpToSelectEnd(GSVirtualMachine& vm) {
    const Shared<Script> script = vm.script();
    const std::size_t line = ClosingLineFrom(*script, vm.getPtr());
    // The target is the closing command itself, not the line after it, so that it still runs. If
    // there is none, the pointer stays where it is.
    if (line < script->Lines().size()) vm.setPtr(static_cast<std::int32_t>(line));
}

// Resetting first keeps selections, weights and the position of an abandoned block out of the new
// one.
void SelectSession::Open(GSVirtualMachine& vm, SelectSessionType type, Value elements) {
    *this = {};
    _type = type;
    _elements = std::move(elements);
    _bodyLine = vm.getPtr();
}

// Takes the body's result for the current element. Returns false if that was the last one.
bool SelectSession::RecordAndAdvance(GSVirtualMachine& vm) {
    if (_type != SelectSessionType::ALL) {
        const double weight = as3r::WideCast::ToDouble(vm.reg);
        // NaN would make every comparison false and so upset the sort; it counts as 0.
        _weights[vm.getMem(elementVariable)] = std::isnan(weight) ? 0 : weight;
    } else if (as3r::WideCast::ToBoolean(vm.reg)) {
        // The variable is read again, so a body that assigns $__it changes what is selected.
        _selected.push_back(vm.getMem(elementVariable));
    }
    const Collection& elements = convert::CollectionOf(_elements);
    // With three elements the position becomes 1, 2 and then 3, where it stops. The count is read
    // each time, so elements that the body appends to a list being sorted are visited too.
    if (++_position >= elements.Count()) return false;
    vm.setMem(elementVariable, elements.At(_position));
    vm.setPtr(_bodyLine);
    return true;
}

Value SelectSession::Close() {
    // The session is free again before the result is built. The copy keeps the type, which
    // WeightOf needs for the sign.
    const SelectSession done = std::exchange(*this, {});
    switch (done._type) {
        case SelectSessionType::NONE: return {};
        case SelectSessionType::ALL: return MakeShared<as3r::AS3Array>(done._selected);
        case SelectSessionType::SORT_MIN:
        case SelectSessionType::SORT_MAX: return done.BestElement(convert::CollectionOf(done._elements));
        default: done.SortElements(convert::CollectionOf(done._elements)); return done._elements;
    }
}

// An exchange sort, because the order that it gives to equal weights decides battles.
void SelectSession::SortElements(Collection& elements) const {
    // Not a stable sort: weights a=2, b=2, c=1 first swap a with c, and the result is c, b, a,
    // where a stable sort would give c, a, b. Replacing the algorithm would change such results.
    std::vector<std::pair<double, Value>> weighed;
    for (const Value& element : ElementsOfSource(&elements)) weighed.emplace_back(WeightOf(element), element);
    for (std::size_t i = 0; i < weighed.size(); ++i) {
        for (std::size_t j = i + 1; j < weighed.size(); ++j) {
            if (weighed[i].first > weighed[j].first) std::swap(weighed[i], weighed[j]);
        }
    }
    for (std::size_t i = 0; i < weighed.size(); ++i) elements.Set(static_cast<std::int32_t>(i), weighed[i].second);
}

Value SelectSession::BestElement(const Collection& elements) const {
    const std::vector<Value> all = ElementsOfSource(&elements);
    // Among equal weights the first element wins. For max, weights 3 and 5 count as -3 and -5, so
    // the one with 5 is the minimum.
    const auto best = std::ranges::min_element(all, {}, [&](const Value& element) { return WeightOf(element); });
    return best == all.end() ? Value::Undefined() : *best;
}

// Signed so that the lowest comes first. An element that the body replaced in $__it weighs 0.
double SelectSession::WeightOf(const Value& element) const {
    const auto found = _weights.find(element);
    const double weight = found == _weights.end() ? 0 : found->second;
    return _type == SelectSessionType::SORT_DESC || _type == SelectSessionType::SORT_MAX ? -weight : weight;
}

}  // namespace rail::gs
