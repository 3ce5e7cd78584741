#pragma once

#include <cstdint>

#include "engine/lua/value.h"

namespace rail {

class CABase;

namespace engine {
class LuaEnvironment;
}

// A record as scripts read it: fixed-point numbers as they are meant, references as ids, and beside
// each option its number from 0, under the column's name and "Int". `id` may be that of a copy.
Shared<engine::LuaTable> MakeLuaTable(const engine::LuaEnvironment& scripts, const CABase& record, std::int32_t id);

}  // namespace rail
