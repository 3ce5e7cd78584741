/*
 * Implements the metamethods through which scripts use a C++ list in place. The list is the first
 * argument, and its length and items are read at the time of each call, so a loop sees changes
 * made while it runs. `ListPairs` gives Lua the iterator `NextListItem`, whose only state is the
 * last index.
 */
#include "engine/lua/lists.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "engine/lua/errors.h"
#include "engine/lua/stack.h"

namespace rail::engine {

namespace {

lua_Integer LengthOf(const Collection& list) { return static_cast<lua_Integer>(list.Count()); }

int ListLength(lua_State* lua) {
    lua_pushinteger(lua, LengthOf(convert::ListOf(ReadValue(lua, 1))));
    return 1;
}

int NextListItem(lua_State* lua) {
    const Value held = ReadValue(lua, 1);
    const Collection& list = convert::ListOf(held);
    // `ListPairs` starts at -1, so the first index is 0. In a list of 3, index 2 is followed by 3,
    // and returning nothing ends the loop.
    const lua_Integer index = lua_tointeger(lua, 2) + 1;
    if (index < 0 || index >= LengthOf(list)) return 0;
    lua_pushinteger(lua, index);
    PushValue(lua, list.At(static_cast<std::size_t>(index)));
    return 2;
}

int ListPairs(lua_State* lua) {
    lua_pushcfunction(lua, Guarded<NextListItem>);
    lua_pushvalue(lua, 1);
    lua_pushinteger(lua, -1);
    return 3;
}

}  // namespace

void AddListEvents(lua_State* lua) {
    lua_pushcfunction(lua, Guarded<ListLength>);
    lua_setfield(lua, -2, "__len");
    lua_pushcfunction(lua, ListPairs);
    lua_setfield(lua, -2, "__pairs");
}

bool PushListItem(lua_State* lua) {
    int isInteger = 0;
    // The type check keeps out the string "1", which Lua would convert. 2.0 counts as 2, but 2.5
    // leaves `isInteger` at 0.
    const lua_Integer index = lua_type(lua, 2) == LUA_TNUMBER ? lua_tointegerx(lua, 2, &isInteger) : 0;
    const Value held = ReadValue(lua, 1);
    const Collection* list = held.GetCollection();
    if (isInteger == 0 || list == nullptr || list->IsMap()) return false;
    if (index < 0 || index >= LengthOf(*list)) {
        throw OutOfRangeException(Format("there is no item {0} in a list of {1}; indices start at 0",
                                         static_cast<std::int64_t>(index), list->Count()));
    }
    PushValue(lua, list->At(static_cast<std::size_t>(index)));
    return true;
}

}  // namespace rail::engine
