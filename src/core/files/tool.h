#pragma once

#include <string_view>

namespace rail {

class Tool {
public:
    // Returns whether `targetVersion` is higher. A version with the wrong number of components is logged as an error
    // and is never higher.
    static bool CheckVersion(std::string_view targetVersion, std::string_view currentVersion);
};

}  // namespace rail
