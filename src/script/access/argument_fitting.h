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

// How script values become what a described method or member wants.

// Whether the type is a number, a truth or a text; enumerations are types of their own.
bool IsPlain(const Type& type);

// As `ConvertTo` for a type that is only known now, which refuses objects, and null unless a text is wanted.
Value ChangeType(ValueKind kind, const Value& given);

// As many arguments as wanted: what is too much is dropped, what is missing takes its declared
// default, or is undefined where none is declared.
std::vector<Value> Complete(const Method& method, std::span<const Value> given, std::size_t count);

// Calls with the arguments as they are if they can be passed, else with each converted to its
// parameter's type.
Value InvokeAdapted(const Method& method, const Value& self, std::span<const Value> arguments);
// Throws Argument if they can't be passed.
Value Invoke(const Method& method, const Value& self, std::span<const Value> arguments);

}  // namespace rail::as3r
