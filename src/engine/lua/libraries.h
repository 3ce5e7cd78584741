#pragma once

struct lua_State;

namespace rail::engine {

// Gives scripts Lua's own functions, without those that reach outside; see environment.h.
void AddLibraries(lua_State* lua);

}  // namespace rail::engine
