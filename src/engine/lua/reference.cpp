/*
 * Lets C++ hold a Lua value through a registry slot, which keeps it from being collected. The
 * state's `kept` map leads from the value's address to its C++ owner, so `FindOwner` can return an
 * existing owner.
 */
#include "engine/lua/reference.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "engine/lua/state.h"

namespace rail::engine {

LuaReference::LuaReference(lua_State* lua, int index, Object* owner)
    : _state(LuaState::Of(lua).shared_from_this()), _owner(owner), _identity(lua_topointer(lua, index)) {
    // `luaL_ref` pops what it stores, so a copy keeps the caller's stack unchanged.
    lua_pushvalue(lua, index);
    _place = luaL_ref(lua, LUA_REGISTRYINDEX);
    const std::scoped_lock guard(_state->keptLock);
    _state->kept[_identity] = owner;
}

LuaReference::~LuaReference() {
    // This may run on any thread. If a script is running elsewhere, the registry slot is freed later.
    const std::unique_lock atOnce(_state->lock, std::try_to_lock);
    const std::scoped_lock guard(_state->keptLock);
    const auto found = _state->kept.find(_identity);
    // A newer owner of the same value may have taken over the entry, which must then stay.
    if (found != _state->kept.end() && found->second == _owner) _state->kept.erase(found);
    if (!atOnce) {
        _state->dropped.push_back(_place);
    } else if (_state->main != nullptr) {
        luaL_unref(_state->running, LUA_REGISTRYINDEX, _place);
    }
}

void LuaReference::Push(lua_State* lua) const {
    if (&LuaState::Of(lua) != _state.get()) {
        throw InvalidOperationException("a table or function of one Lua environment was given to another");
    }
    lua_rawgeti(lua, LUA_REGISTRYINDEX, _place);
}

Shared<Object> LuaReference::FindOwner(lua_State* lua, int index) {
    LuaState& state = LuaState::Of(lua);
    // Held until `Join` is done, because the owner's destructor needs this lock to remove its
    // entry.
    const std::scoped_lock guard(state.keptLock);
    const auto found = state.kept.find(lua_topointer(lua, index));
    return found == state.kept.end() ? Shared<Object>() : Shared<Object>::Join(found->second);
}

}  // namespace rail::engine
