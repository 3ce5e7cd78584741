/*
 * Handles the rarer paths of entering and leaving a Lua environment: closing it late when it is in
 * use, and carrying tick counts across nested visits.
 */
#include "engine/lua/state.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "engine/lua/reference.h"

namespace rail::engine {

static_assert(LUA_EXTRASPACE == sizeof(LuaState*), "see LuaState::Of");

void LuaState::Dispose() {
    const std::scoped_lock guard(lock);
    if (main == nullptr) return;
    isDisposed = true;
    if (visits > 0) {
        // The state keeps itself alive until EndVisit closes it.
        untilClosed = shared_from_this();
        return;
    }
    // The timer goes first, because its signals carry a pointer to this state.
    runLimit.reset();
    lua_close(main);
    running = main = nullptr;
}

// Unlocks by hand, since the destructor doesn't run for an object whose constructor throws.
void LuaLock::UnlockAndThrow() {
    _state.lock.unlock();
    throw InvalidOperationException("the Lua environment has been disposed of");
}

void LuaLock::EndVisit() {
    std::shared_ptr<LuaState> closed;  // must outlive the unlock
    if (_state.visits > 0) {
        // However many ticks the nested visit used, the outer script is charged one: with 7 before
        // and 40 inside, 7 is restored and the hook makes it 8.
        if (_state.ticks > 0) LuaRunLimit::CountNext(_state.running);
        _state.ticks = _ticksBefore;
    } else {
        closed = std::move(_state.untilClosed);
        _state.ticks = 0;
        _state.overrun.reset();
        if (_state.isDisposed) _state.Dispose();
    }
    _state.lock.unlock();
}

// The lock is the first member, so `running` is read only under it, and the stack is restored
// before it is released.
LuaScope::LuaScope(LuaState& state, int slots) : _lock(state), _lua(state.running), _top(lua_gettop(_lua)) {
    if (!lua_checkstack(_lua, slots)) ThrowStackFull();
}

LuaScope::LuaScope(const LuaReference& reference) : LuaScope(reference.State()) { reference.Push(_lua); }

LuaScope::~LuaScope() { lua_settop(_lua, _top); }

void ThrowStackFull() { throw OutOfRangeException("the Lua stack is full"); }

}  // namespace rail::engine
