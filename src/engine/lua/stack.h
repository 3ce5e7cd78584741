#pragma once

#include "base/registry/type.h"
#include "base/value/value.h"

struct lua_State;

namespace rail::engine {

// Conversion between `Value` and the Lua stack. Internal to this folder.
//
// Integers of all widths stay integers, floats become doubles, and null and undefined become nil. C++ lists and maps
// are copied into new tables; Lua's own tables and functions keep their identity.

void PushValue(lua_State* lua, const Value& value);
Value ReadValue(lua_State* lua, int index);

// Lua-style coercions: nil converts to false, and a number to a string.
bool NeedsAdapting(const Value& value, const Type& wanted);
Value Adapted(const Value& value, const Type& wanted);

}  // namespace rail::engine
