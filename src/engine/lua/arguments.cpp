/*
 * Copies a call's arguments from the Lua stack into values, with up to eight held inside the
 * object and a longer list in a vector.
 */
#include "engine/lua/arguments.h"

#include <algorithm>
#include <lua.hpp>
#include <memory>

#include "engine/lua/stack.h"

namespace rail::engine {

LuaArguments::LuaArguments(lua_State* lua, int first) : _values(reinterpret_cast<Value*>(_few)) {
    const int count = std::max(lua_gettop(lua) - first + 1, 0);
    _count = static_cast<std::size_t>(count);
    if (_count <= fewCount) {
        for (int i = 0; i < count; ++i) std::construct_at(_values + i, ReadValue(lua, first + i));
        return;
    }
    _many.reserve(_count);
    for (int i = 0; i < count; ++i) _many.push_back(ReadValue(lua, first + i));
    _values = _many.data();
}

LuaArguments::~LuaArguments() {
    // With nine or more arguments `_values` points into `_many`, which destroys its own elements.
    if (_count <= fewCount) std::destroy_n(_values, _count);
}

}  // namespace rail::engine
