#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "base/error/exception.h"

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

// Returns the error with the running script's place and trace.
ScriptException ErrorIn(lua_State* lua, std::string_view message);

// Raises a C++ exception as a Lua error, which `pcall` sees as a string: "Main.lua:12: MissingKeyException: there is no
// class Foo".
int RaiseError(lua_State* lua, const std::exception& error);

// Wraps a C function for Lua, turning exceptions into Lua errors.
template <int (*function)(lua_State*)>
int Guarded(lua_State* lua) {
    try {
        return function(lua);
    } catch (const std::exception& error) {
        return RaiseError(lua, error);
    }
}

}  // namespace rail::engine
