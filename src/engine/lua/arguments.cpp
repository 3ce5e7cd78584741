#include "engine/lua/arguments.h"

#include <algorithm>
#include <lua.hpp>
#include <memory>

#include "engine/lua/stack.h"

namespace rail::engine {

LuaArguments::LuaArguments(lua_State* lua, int first)
    : _count(static_cast<std::size_t>(std::max(lua_gettop(lua) - first + 1, 0))),
      _values(reinterpret_cast<Value*>(_few)) {
    if (_count > fewCount) {
        _many.resize(_count);
        _values = _many.data();
    } else {
        std::uninitialized_default_construct_n(_values, _count);
    }
    for (std::size_t i = 0; i < _count; ++i) _values[i] = ReadValue(lua, first + static_cast<int>(i));
}

LuaArguments::~LuaArguments() {
    if (_many.empty()) std::destroy_n(_values, _count);
}

}  // namespace rail::engine
