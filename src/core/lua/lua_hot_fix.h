#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "core/util/better_behaviour.h"

namespace rail {

// Reloads scripts that are edited while the game runs. For development.
class LuaHotFix : public BetterBehaviour {
public:
    using WriteTimes = std::map<std::string, std::filesystem::file_time_type>;  // keyed by full path

    // Scans the folder recursively. Files that are new to `list` are recorded but not reloaded.
    void Director(const std::string& dir, WriteTimes& list);

    WriteTimes luaTimeDic;
};

}  // namespace rail
