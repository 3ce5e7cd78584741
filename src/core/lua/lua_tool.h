/*
 * Lets callers fetch a Lua environment's stack trace as a string, without keeping any state.
 */
#pragma once

#include <string>

#include "engine/lua/environment.h"

namespace rail {

class LuaTool {
public:
    static std::string _GetLuaStack(const engine::LuaEnvironment& L) { return L.StackTrace(); }
};

}  // namespace rail
