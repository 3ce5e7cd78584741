#pragma once

#include "base/registry/type.h"
#include "base/value/value.h"

struct lua_State;

namespace rail::engine {

// How values cross between program and scripts. For the sources of this folder only.
//
// Integers of all widths stay integers, floats become doubles, null and the undefined marker nil.
// Lists and maps that left typed members become new tables; a script's own tables and functions
// come back as themselves.

void PushValue(lua_State* lua, const Value& value);
Value ReadValue(lua_State* lua, int index);

// Scripts are loose about some kinds, and so is the program with them: nil is false where a bool is
// wanted, a number serves as a text.
bool NeedsAdapting(const Value& value, const Type& wanted);
Value Adapted(const Value& value, const Type& wanted);

}  // namespace rail::engine
