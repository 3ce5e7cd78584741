/*
 * Writes members of script objects and creates objects, arrays, typed lists, instances and regular
 * expressions. The owner of a member comes from the register, from a chain of keys or from a path
 * that starts at a local slot, and members are read and written through FRef. Commands that create
 * a value finish it before they put it in the register.
 */
#include "script/vm/commands/member_commands.h"

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "script/containers/seq.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/regex_handler.h"
#include "script/vm/commands/operations.h"

namespace rail::gs {

namespace {

// A last key without a value gets null.
void WriteRemainingPairs(Step& step, const Value& owner) {
    while (step.Remaining() > 0) {
        const Value& key = step.Next();
        as3r::FRef::setProperty(owner, key, step.Next());
    }
}

template <class Element>
Value SeqOfLength(std::int32_t length) {
    constexpr std::int32_t longest = 1 << 24;  // a slip in a script must not fill the memory
    if (length > longest) throw OverflowException(Format("a new list of {0} items; {1} is the most", length, longest));
    // A negative length gives an empty list.
    return MakeShared<as3r::Seq<Element>>(Element(), std::max(length, 0));
}

Value NewTypedList(std::string_view type, std::int32_t length) {
    if (type == "int") return SeqOfLength<std::int32_t>(length);
    if (type == "String") return SeqOfLength<String>(length);
    if (type == "Number") return SeqOfLength<double>(length);
    if (type == "Boolean") return SeqOfLength<bool>(length);
    if (type == "*") return SeqOfLength<Value>(length);
    return SeqOfLength<Shared<as3r::AS3DynamicObject>>(length);
}

String NextTextOrNull(Step& step) {
    const Value& operand = step.Next();
    return operand.IsNull() ? String() : ExpectKind(ValueKind::Text, operand).Text();
}

}  // namespace

void WritePath(Step& step, const Path& path, const Value& value) {
    // Without this check the subtraction below would wrap around and back() would read from an
    // empty list.
    if (path.keys.empty()) throw OutOfRangeException("a path that is written to has no key");
    Value owner = step.Local(path.slot);
    // Stops one key early: for the keys a, b, c it reads a and b, then sets c on what b gave.
    for (const Value& key : std::span(path.keys).first(path.keys.size() - 1))
        owner = as3r::FRef::getProperty(owner, key);
    as3r::FRef::setProperty(owner, path.keys.back(), value);
}

void SetMembers(Step& step) { WriteRemainingPairs(step, Reg::Read(step)); }

void AddToMember(Step& step) {
    const Value owner = Reg::Read(step);
    const Value& key = step.Next();
    as3r::FRef::setProperty(owner, key, Sum(as3r::FRef::getProperty(owner, key), step.Next()));
}

// Unlike the other updates of a chain, it leaves the member's owner in the register.
void RemainderInChain(Step& step) {
    // Leaves two operands for the key and the divisor: slot, a, b, 3 takes the owner from slot.a,
    // then updates its b with 3.
    const Value owner = Chain<Var, 2>::Read(step);
    const Value& key = step.Next();
    step.vm.reg = as3r::FRef::selfMod(owner, key, step.Next());
}

void LoadOwnMemberOrOther(Step& step) {
    const Value owner = Reg::Read(step);
    const Value name = NextTextOrNull(step);
    // The second operand is consumed only when the first isn't an own member, and it is a name
    // too, not a default value.
    step.vm.reg = as3r::FRef::getProperty(owner, as3r::FRef::hasOwnProperty(owner, name) ? name : step.Next());
}

Value NewInstance(const Value& type, std::span<const Value> arguments) {
    return ExpectKind(ValueKind::Class, type).GetClass()->Make(arguments);
}

void CreateObject(Step& step) {
    Value object = MakeShared<as3r::AS3DynamicObject>();
    WriteRemainingPairs(step, object);
    step.vm.reg = std::move(object);
}

void CreateArray(Step& step) { step.vm.reg = MakeShared<as3r::AS3Array>(step.Rest()); }

void CreateVector(Step& step) {
    const std::string_view type = ExpectKind(ValueKind::Text, step.Next()).TextView();
    Value list = NewTypedList(type, as3r::WideCast::ToInt(step.Next()));
    // An "int" list of length 3 with the items 5 and 6 becomes 5, 6, 0.
    for (std::int32_t i = 0; step.Remaining() > 0; ++i) as3r::FRef::setProperty(list, i, step.Next());
    step.vm.reg = std::move(list);
}

void CreateRegExp(Step& step) {
    // Taken in its own statement, since two reads among the arguments below could run in either
    // order.
    const String pattern = NextTextOrNull(step);
    step.vm.reg = MakeShared<as3r::RegexHandler>(pattern, NextTextOrNull(step));
}

}  // namespace rail::gs
