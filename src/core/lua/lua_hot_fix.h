#pragma once

#include <filesystem>
#include <map>
#include <string>

#include "core/util/better_behaviour.h"

namespace rail {

// Loads scripts again that were edited while the game runs. For development.
class LuaHotFix : public BetterBehaviour {
public:
    using WriteTimes = std::map<std::string, std::filesystem::file_time_type>;  // by the file's full path

    // Goes through the folder and those below. A file that `list` doesn't know yet is only noted there.
    void Director(const std::string& dir, WriteTimes& list);

    WriteTimes luaTimeDic;
};

}  // namespace rail
