/*
 * Owns one Lua interpreter and offers C++ callers operations on it. The constructor ties the
 * interpreter to a shared `LuaState`; most operations open a `LuaScope` on that state, work on the
 * Lua stack and hand the results out as values or references. References share the state, so it
 * can outlive this object. Registry slots that another thread couldn't free wait in `dropped`
 * until `Tick` releases them.
 */
#include "engine/lua/environment.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "engine/lua/binder.h"
#include "engine/lua/errors.h"
#include "engine/lua/libraries.h"
#include "engine/lua/stack.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

// Reached only outside a protected call, when Lua runs out of memory.
int Panic(lua_State* lua) {
    const char* message = lua_tostring(lua, -1);
    throw ScriptException(message != nullptr ? message : "the Lua interpreter failed", "");
}

}  // namespace

LuaEnvironment::LuaEnvironment() : _state(std::make_shared<LuaState>()) {
    lua_State* lua = luaL_newstate();
    if (lua == nullptr) throw std::bad_alloc();
    *static_cast<LuaState**>(lua_getextraspace(lua)) = _state.get();
    // No coroutine runs yet, so the running thread is the main one.
    _state->running = _state->main = lua;
    lua_atpanic(lua, Panic);
    // Looks up the `LuaState` through `lua`, so the pointer in the extra space must be set by now.
    AddLibraries(lua);
    AddBinder(lua);
    _state->runLimit.emplace(*_state);
}

void LuaEnvironment::AddLoader(Loader loader, BrokenHandler onBroken) {
    const auto guard = Lock();
    _state->loaders.push_back({.read = std::move(loader), .onBroken = std::move(onBroken)});
}

std::vector<Value> LuaEnvironment::DoString(std::string_view text, std::string_view chunkName,
                                            const LuaTable* globals) {
    const LuaScope lua(*_state);
    lua_pushcfunction(lua, DescribeError);
    const int handler = lua_gettop(lua);
    LoadChunk(lua, text, "=" + std::string(chunkName));
    if (globals != nullptr) {
        // The first upvalue of a loaded chunk is its `_ENV`, so this swaps the global table for
        // this chunk alone.
        globals->Reference().Push(lua);
        lua_setupvalue(lua, -2, 1);
    }
    CallProtected(lua, 0, LUA_MULTRET);
    std::vector<Value> results;
    // The call replaces the chunk by its results, just above the handler: with the handler at 1
    // and three results, this reads 2 to 4.
    for (int i = handler + 1; i <= lua_gettop(lua); ++i) results.push_back(ReadValue(lua, i));
    return results;
}

Value LuaEnvironment::Require(std::string_view module) {
    return Global()->GetFunction("require")->Call(std::vector<Value>{module});
}

void LuaEnvironment::Forget(std::string_view module) {
    const Shared<LuaTable> package = Global()->GetTable("package");
    // Without its `loaded` entry the module runs again on the next `require`; without its
    // `preload` entry, its source comes from the loaders.
    for (const char* list : {"loaded", "preload"}) package->GetTable(list)->Set(module, nullptr);
}

Shared<LuaTable> LuaEnvironment::Global() const {
    const LuaScope lua(*_state);
    lua_pushglobaltable(lua);
    return LuaReference::Keep<LuaTable>(lua, -1);
}

Shared<LuaTable> LuaEnvironment::NewTable(int itemCount, int memberCount) const {
    const LuaScope lua(*_state);
    lua_createtable(lua, itemCount, memberCount);
    return MakeShared<LuaTable>(lua, -1);
}

void LuaEnvironment::Tick() {
    const LuaScope lua(*_state);
    // Guards `dropped` too, as a reference destroyed on another thread appends to it without the
    // environment's lock.
    const std::scoped_lock guard(_state->keptLock);
    for (const int place : _state->dropped) luaL_unref(lua, LUA_REGISTRYINDEX, place);
    _state->dropped.clear();
}

void LuaEnvironment::FullGc() {
    // A registry slot keeps its value alive, so the dropped ones must go before the collection.
    Tick();
    const LuaScope lua(*_state);
    lua_gc(lua, LUA_GCCOLLECT);
}

std::string LuaEnvironment::StackTrace() const {
    const LuaScope lua(*_state);
    luaL_traceback(lua, lua, nullptr, 0);
    return lua_tostring(lua, -1);
}

std::unique_lock<std::recursive_mutex> LuaEnvironment::Lock() const { return std::unique_lock(_state->lock); }

void LuaEnvironment::Dispose() { _state->Dispose(); }

}  // namespace rail::engine
