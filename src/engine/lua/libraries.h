#pragma once

struct lua_State;

namespace rail::engine {

// Opens the sandboxed standard libraries; see environment.h.
void AddLibraries(lua_State* lua);

}  // namespace rail::engine
