#pragma once

#include <array>
#include <cstddef>
#include <span>
#include <vector>

#include "base/value/value.h"

struct lua_State;

namespace rail::engine {

// A script's arguments, from stack index `first` on. Internal to this folder.
class LuaArguments {
public:
    LuaArguments(lua_State* lua, int first);
    ~LuaArguments();
    LuaArguments(const LuaArguments&) = delete;

    std::span<const Value> All() const { return {_values, _count}; }

private:
    static constexpr std::size_t fewCount = 8;

    std::size_t _count;
    Value* _values;
    std::vector<Value> _many;
    alignas(Value) std::byte _few[fewCount * sizeof(Value)];  // only the first `_count` are constructed
};

}  // namespace rail::engine
