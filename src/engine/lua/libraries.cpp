#include "engine/lua/libraries.h"

#include <initializer_list>
#include <lua.hpp>
#include <string>

#include "engine/log/log.h"
#include "engine/lua/errors.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

// Removes all but the named functions from the global table `library`.
void KeepOnly(lua_State* lua, const char* library, std::initializer_list<const char*> names) {
    lua_getglobal(lua, library);
    lua_createtable(lua, 0, static_cast<int>(names.size()));
    for (const char* name : names) {
        lua_getfield(lua, -2, name);
        lua_setfield(lua, -2, name);
    }
    lua_pushvalue(lua, -1);
    lua_setglobal(lua, library);
    lua_getfield(lua, LUA_REGISTRYINDEX, LUA_LOADED_TABLE);
    lua_pushvalue(lua, -2);
    lua_setfield(lua, -2, library);
    lua_pop(lua, 3);
}

int Print(lua_State* lua) {
    const int count = lua_gettop(lua);
    luaL_Buffer line;
    luaL_buffinit(lua, &line);
    for (int i = 1; i <= count; ++i) {
        if (i > 1) luaL_addchar(&line, '\t');
        luaL_tolstring(lua, i, nullptr);
        luaL_addvalue(&line);
    }
    luaL_pushresult(&line);
    std::size_t size = 0;
    const char* text = lua_tolstring(lua, -1, &size);
    Log::Info({text, size});
    return 0;
}

// `load(text, name, mode, environment)`, restricted to source text: bytecode can crash the interpreter.
int LoadText(lua_State* lua) {
    lua_settop(lua, lua_gettop(lua) < 4 ? 3 : 4);
    lua_pushliteral(lua, "t");
    lua_replace(lua, 3);
    lua_pushvalue(lua, lua_upvalueindex(1));
    lua_insert(lua, 1);
    lua_call(lua, lua_gettop(lua) - 1, LUA_MULTRET);
    return lua_gettop(lua);
}

// `debug.getinfo` without the field `func`, which would expose C functions that trust their arguments.
int GetInfo(lua_State* lua) {
    // Runs in this call's frame, so that stack levels don't shift.
    lua_tocfunction(lua, lua_upvalueindex(1))(lua);
    if (lua_istable(lua, -1)) {
        lua_pushnil(lua);
        lua_setfield(lua, -2, "func");
    }
    return 1;
}

// `coroutine.resume` and `close`, which both run the coroutine.
int RunCoroutineOf(lua_State* lua) {
    lua_State* coroutine = lua_tothread(lua, 1);
    const LuaSwitch entry(coroutine == nullptr ? lua : coroutine);
    return lua_tocfunction(lua, lua_upvalueindex(1))(lua);
}

// Calls the function that Lua's own `coroutine.wrap` made, which also finds the coroutine in upvalue 1.
int ResumeWrapped(lua_State* lua) {
    const LuaSwitch entry(lua_tothread(lua, lua_upvalueindex(1)));
    return lua_tocfunction(lua, lua_upvalueindex(2))(lua);
}

int WrapCoroutine(lua_State* lua) {
    lua_tocfunction(lua, lua_upvalueindex(1))(lua);
    lua_getupvalue(lua, -1, 1);
    lua_pushcfunction(lua, lua_tocfunction(lua, -2));
    lua_pushcclosure(lua, ResumeWrapped, 2);
    return 1;
}

// Replaces `library.name` by a function with the original in upvalue 1.
void Replace(lua_State* lua, const char* library, const char* name, lua_CFunction function) {
    lua_getglobal(lua, library);
    lua_getfield(lua, -1, name);
    lua_pushcclosure(lua, function, 1);
    lua_setfield(lua, -2, name);
    lua_pop(lua, 1);
}

// Returns false if the loader doesn't know the module, otherwise pushes its compiled chunk.
bool LoadModule(lua_State* lua, const LuaState::ModuleLoader& loader, const std::string& name) {
    const String module = loader.read(name);
    if (module.IsNull()) return false;
    try {
        LoadChunk(lua, module, "@" + name + ".lua");
        return true;
    } catch (const Exception& error) {
        if (!loader.onBroken || !loader.onBroken(name)) throw;
        Log::Error(error.Message());
    }
    return LoadModule(lua, loader, name);
}

// The searcher for `require`: returns the module's loader function.
int FindModule(lua_State* lua) {
    std::size_t size = 0;
    const char* text = luaL_checklstring(lua, 1, &size);
    const std::string name(text, size);
    for (const LuaState::ModuleLoader& loader : LuaState::Of(lua).loaders) {
        if (!LoadModule(lua, loader, name)) continue;
        lua_pushvalue(lua, 1);
        return 2;
    }
    lua_pushfstring(lua, "no loader knows '%s'", name.c_str());
    return 1;
}

// Modules come only from `package.preload` and our loaders, never from Lua's own file search.
void RestrictModuleSearch(lua_State* lua) {
    lua_getglobal(lua, LUA_LOADLIBNAME);
    lua_getfield(lua, -1, "searchers");
    const int count = static_cast<int>(lua_rawlen(lua, -1));
    lua_pushcfunction(lua, Guarded<FindModule>);
    lua_rawseti(lua, -2, 2);
    for (int i = 3; i <= count; ++i) {
        lua_pushnil(lua);
        lua_rawseti(lua, -2, i);
    }
    lua_pop(lua, 2);
}

// Lua reports uncatchable errors, such as those in finalizers, as warnings, which arrive in pieces.
void Warn(void* pieces, const char* text, int isContinued) {
    auto& line = *static_cast<std::string*>(pieces);
    line += text;
    if (isContinued != 0) return;
    if (!line.starts_with('@')) Log::Warning(line);
    line.clear();
}

}  // namespace

void AddLibraries(lua_State* lua) {
    constexpr luaL_Reg libraries[] = {
        {LUA_GNAME, luaopen_base},       {LUA_LOADLIBNAME, luaopen_package}, {LUA_COLIBNAME, luaopen_coroutine},
        {LUA_TABLIBNAME, luaopen_table}, {LUA_STRLIBNAME, luaopen_string},   {LUA_MATHLIBNAME, luaopen_math},
        {LUA_UTF8LIBNAME, luaopen_utf8}, {LUA_OSLIBNAME, luaopen_os},        {LUA_DBLIBNAME, luaopen_debug},
    };
    for (const luaL_Reg& library : libraries) {
        luaL_requiref(lua, library.name, library.func, 1);
        lua_pop(lua, 1);
    }
    KeepOnly(lua, LUA_OSLIBNAME, {"clock", "date", "difftime", "time"});
    KeepOnly(lua, LUA_DBLIBNAME, {"traceback", "getinfo"});
    RestrictModuleSearch(lua);
    KeepOnly(lua, LUA_LOADLIBNAME, {"loaded", "preload"});
    for (const char* name : {"dofile", "loadfile"}) {
        lua_pushnil(lua);
        lua_setglobal(lua, name);
    }

    lua_setwarnf(lua, Warn, &LuaState::Of(lua).warning);
    lua_pushcfunction(lua, Print);
    lua_setglobal(lua, "print");
    Replace(lua, LUA_GNAME, "load", LoadText);
    Replace(lua, LUA_DBLIBNAME, "getinfo", GetInfo);
    Replace(lua, LUA_COLIBNAME, "resume", RunCoroutineOf);
    Replace(lua, LUA_COLIBNAME, "close", RunCoroutineOf);
    Replace(lua, LUA_COLIBNAME, "wrap", WrapCoroutine);
}

}  // namespace rail::engine
