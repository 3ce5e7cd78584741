#pragma once

struct lua_State;

namespace rail::engine {

// Lets scripts read a C++ list in place, such as a record's, instead of a copy: `#list`, `list[i]` and `pairs(list)`.
// Indices start at 0, as in C++. Internal to this folder.

// Sets `__len` and `__pairs` in the metatable on top. Both throw for an object that isn't a list.
void AddListEvents(lua_State* lua);

// For `__index`: pushes the item and returns true if the object is a list and the key an integer. Throws for an index
// out of range, so `ipairs` fails instead of silently skipping item 0.
bool PushListItem(lua_State* lua);

}  // namespace rail::engine
