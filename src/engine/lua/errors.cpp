/*
 * Carries errors between Lua and C++ with their place and stack trace. On the way out,
 * `DescribeError` runs as message handler while the failed stack still exists and packs message
 * and trace into one string, which `ThrowDescribed` splits into a `ScriptException`. On the way
 * in, `RaiseError` turns an exception into a Lua string. A string has no room for a script error's
 * earlier trace, so that waits in the state's `passing` until `Describe` meets the same error
 * again.
 */
#include "engine/lua/errors.h"

#include <algorithm>
#include <lua.hpp>

#include "base/error/exception.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

// Separates the message from the trace in a protected call's error string.
constexpr char divider = '\0';

// Pushes the location ("Main.lua:12: ") of the innermost script frame in `failed`.
void PushPlace(lua_State* lua, lua_State* failed) {
    lua_Debug caller;
    for (int level = 0; lua_getstack(failed, level, &caller) != 0; ++level) {
        lua_getinfo(failed, "Sl", &caller);
        // C functions have no current line (-1), so the walk goes on to the script that called
        // them.
        if (caller.currentline > 0) {
            lua_pushfstring(lua, "%s:%d: ", caller.short_src, caller.currentline);
            return;
        }
    }
    lua_pushliteral(lua, "");
}

// The view points into Lua's own string, so it is valid only while that value stays on the stack.
std::string_view MessageAt(lua_State* lua, int index) {
    std::size_t size = 0;
    const char* text = lua_tolstring(lua, index, &size);
    return {text, size};
}

// Combines the error on top of the stack and `failed`'s traceback into one string.
void Describe(lua_State* lua, lua_State* failed, int firstLevel) {
    if (lua_type(lua, -1) != LUA_TSTRING) {
        PushPlace(lua, failed);
        luaL_tolstring(lua, -2, nullptr);
        lua_concat(lua, 2);
        lua_replace(lua, -2);
    }
    const auto& passing = LuaState::Of(lua).passing;
    // The address alone isn't enough: once the string is collected, another error may get the same
    // one.
    const bool isPassing =
        !passing.trace.empty() && lua_topointer(lua, -1) == passing.text && MessageAt(lua, -1) == passing.message;
    lua_pushlstring(lua, &divider, 1);
    if (isPassing) {
        lua_pushlstring(lua, passing.trace.data(), passing.trace.size());
    } else {
        luaL_traceback(lua, failed, nullptr, firstLevel);
    }
    lua_concat(lua, 3);
}

}  // namespace

void ThrowDescribed(lua_State* lua) {
    const std::string_view all = MessageAt(lua, -1);
    // An error that no handler described, such as a syntax error, has no divider: `find` gives
    // `npos`, `end` becomes the size and the trace stays empty. With "ab", divider, "cd", `end` is
    // 2 and the trace starts at 3.
    const std::size_t end = std::min(all.find(divider), all.size());
    throw ScriptException(std::string(all.substr(0, end)), std::string(all.substr(std::min(end + 1, all.size()))));
}

int DescribeError(lua_State* lua) {
    // Level 1 leaves this handler out of the trace.
    Describe(lua, lua, 1);
    return 1;
}

void CallProtected(lua_State* lua, int argumentCount, int resultCount) {
    // With the handler at 4, the function at 5 and two arguments, the top is 7, and 7 - 2 - 1 = 4.
    const int handler = lua_gettop(lua) - argumentCount - 1;
    if (lua_pcall(lua, argumentCount, resultCount, handler) != LUA_OK) ThrowDescribed(lua);
}

void LoadChunk(lua_State* lua, std::string_view text, const std::string& name) {
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";  // some editors write it
    if (text.starts_with(byteOrderMark)) text.remove_prefix(byteOrderMark.size());
    if (luaL_loadbufferx(lua, text.data(), text.size(), name.c_str(), "t") != LUA_OK) ThrowDescribed(lua);
}

void ThrowFailure(lua_State* lua, lua_State* coroutine) {
    lua_xmove(coroutine, lua, 1);
    // The failed coroutine keeps its frames until it is reset, so the trace must be taken first.
    // No handler runs on it, hence level 0.
    Describe(lua, coroutine, 0);
    lua_resetthread(coroutine);
    lua_settop(coroutine, 0);
    ThrowDescribed(lua);
}

ScriptException ErrorIn(lua_State* lua, std::string_view message) {
    const int top = lua_gettop(lua);
    luaL_checkstack(lua, LUA_MINSTACK, nullptr);
    PushPlace(lua, lua);
    luaL_traceback(lua, lua, nullptr, 0);
    // Copies both strings before `lua_settop` takes them off the stack.
    ScriptException error(std::string(MessageAt(lua, -2)).append(message), std::string(MessageAt(lua, -1)));
    lua_settop(lua, top);
    return error;
}

int RaiseError(lua_State* lua, const std::exception& error) {
    const auto* own = dynamic_cast<const Exception*>(&error);
    if (own != nullptr && own->Kind() == ErrorKind::Script) {
        // It already includes its location.
        lua_pushlstring(lua, own->Message().data(), own->Message().size());
        LuaState::Of(lua).passing = {.text = lua_topointer(lua, -1), .message = own->Message(), .trace = own->Trace()};
    } else {
        PushPlace(lua, lua);
        const std::string_view kind = own != nullptr ? own->TypeName() : "Exception";
        lua_pushlstring(lua, kind.data(), kind.size());
        lua_pushfstring(lua, ": %s", error.what());
        lua_concat(lua, 3);
    }
    return lua_error(lua);
}

}  // namespace rail::engine
