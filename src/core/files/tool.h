#pragma once

#include <string_view>

namespace rail {

class Tool {
public:
    // Whether `targetVersion` is the higher one. Versions of another length than the game's are an error
    // line and never higher.
    static bool CheckVersion(std::string_view targetVersion, std::string_view currentVersion);
};

}  // namespace rail
