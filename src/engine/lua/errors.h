#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <utility>

#include "engine/lua/state.h"

struct lua_State;

namespace rail::engine {

// Translation between Lua errors and C++ exceptions. Internal to this folder.

// The message handler to push below a function for `CallProtected`.
int DescribeError(lua_State* lua);

// Calls the function and arguments above the handler. A Lua error is thrown as `ScriptException`, with file and line in
// the message and the Lua stack as its trace.
void CallProtected(lua_State* lua, int argumentCount, int resultCount);
// For callers of `lua_pcall` with that handler: throws the error on top of the stack.
[[noreturn]] void ThrowDescribed(lua_State* lua);

// Compiles a chunk and pushes it. Rejects bytecode, which can crash the interpreter. `name` starts with "@" or "=", and
// the rest appears in errors.
void LoadChunk(lua_State* lua, std::string_view text, const std::string& name);

// Throws a failed coroutine's error as `ScriptException`.
[[noreturn]] void ThrowFailure(lua_State* lua, lua_State* coroutine);

// Raises a C++ exception as a Lua error, which `pcall` sees as a string: "Main.lua:12: MissingKeyException: there is no
// class Foo".
int RaiseError(lua_State* lua, const std::exception& error);

// While it is in scope, calls into Lua use the coroutine that called into C++.
class LuaEntry {
public:
    explicit LuaEntry(lua_State* lua) : _running(LuaState::Of(lua).running), _before(std::exchange(_running, lua)) {}
    ~LuaEntry() { _running = _before; }

private:
    lua_State*& _running;
    lua_State* _before;
};

// Wraps a C function for Lua, turning exceptions into Lua errors.
template <int (*function)(lua_State*)>
int Guarded(lua_State* lua) {
    const LuaEntry entry(lua);
    try {
        return function(lua);
    } catch (const std::exception& error) {
        return RaiseError(lua, error);
    }
}

}  // namespace rail::engine
