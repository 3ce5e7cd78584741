#include "engine/lua/state.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "engine/lua/reference.h"

namespace rail::engine {

LuaState& LuaState::Of(lua_State* lua) { return **static_cast<LuaState**>(lua_getextraspace(lua)); }

void LuaState::Dispose() {
    const std::scoped_lock guard(lock);
    if (main == nullptr) return;
    isDisposed = true;
    if (visits > 0) {
        untilClosed = shared_from_this();
        return;
    }
    lua_close(main);
    main = running = nullptr;
}

LuaScope::LuaScope(LuaState& state, int slots) : _guard(state.lock), _state(state), _lua(state.running) {
    if (state.isDisposed) throw InvalidOperationException("the Lua environment has been disposed of");
    if (!lua_checkstack(_lua, slots)) throw OutOfRangeException("the Lua stack is full");
    _top = lua_gettop(_lua);
    ++state.visits;
}

LuaScope::LuaScope(const LuaReference& reference) : LuaScope(reference.State()) { reference.Push(_lua); }

LuaScope::~LuaScope() {
    lua_settop(_lua, _top);
    if (--_state.visits > 0 || !_state.isDisposed) return;
    _closed = std::move(_state.untilClosed);
    _state.Dispose();
}

}  // namespace rail::engine
