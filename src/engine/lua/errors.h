#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <utility>

#include "engine/lua/state.h"

struct lua_State;

namespace rail::engine {

// How errors cross between scripts and program. For the sources of this folder only.

// The handler to push below a function for `CallProtected`.
int DescribeError(lua_State* lua);

// Calls what lies above the handler: a function, then its arguments. What the script raises leaves
// as `ScriptException`, with the script's file and line in the message and all callers in the trace.
void CallProtected(lua_State* lua, int argumentCount, int resultCount);
// For callers of `lua_pcall` with that handler: throws the error on top of the stack.
[[noreturn]] void ThrowDescribed(lua_State* lua);

// Pushes the chunk's function. Compiled chunks are refused: they can break the interpreter. The name
// is shown in errors behind its first character, "@" or "=".
void LoadChunk(lua_State* lua, std::string_view text, const std::string& name);

// Throws what ended the coroutine, likewise.
[[noreturn]] void ThrowFailure(lua_State* lua, lua_State* coroutine);

// Ends the running function of the program with a script error that `pcall` sees as a text:
// "Main.lua:12: MissingKeyException: there is no class Foo".
int RaiseError(lua_State* lua, const std::exception& error);

// While it lives, the program's visits use the coroutine that called the program.
class LuaEntry {
public:
    explicit LuaEntry(lua_State* lua) : _running(LuaState::Of(lua).running), _before(std::exchange(_running, lua)) {}
    ~LuaEntry() { _running = _before; }

private:
    lua_State*& _running;
    lua_State* _before;
};

// A function of the program as scripts call it: what it throws becomes the script's error.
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
