#pragma once

#include <span>
#include <vector>

#include "base/value/value.h"

namespace rail {
class Class;
class Method;
struct Type;
}  // namespace rail

namespace rail::as3r {

// Converts script values to the types of reflected parameters and members.

// True for numbers, bools and strings, but not enums.
bool IsPlain(const Type& type);

// Like `ConvertTo` with a run-time type. Rejects objects, and null unless the target is a string.
Value ChangeType(ValueKind kind, const Value& given);

// Returns exactly `count` arguments: extra ones are dropped, and missing ones take their declared default or are
// undefined.
std::vector<Value> Complete(const Method& method, std::span<const Value> given, std::size_t count);

// Calls with the arguments unchanged if they match, else converts each to its parameter's type.
Value InvokeAdapted(const Method& method, const Value& self, std::span<const Value> arguments);
// Throws ArgumentException if the arguments don't match.
Value Invoke(const Method& method, const Value& self, std::span<const Value> arguments);

}  // namespace rail::as3r
