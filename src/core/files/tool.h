#pragma once

#include <cstdint>
#include <string_view>

namespace rail {

class Tool {
public:
    // Whether the target version is newer. Logs and returns false if either has the wrong number of components.
    static bool CheckVersion(std::string_view targetVersion, std::string_view currentVersion);
    // The same without the last component, which only counts patches.
    static bool IsUpdateClient(std::string_view targetVersion, std::string_view currentVersion);

    static std::int32_t CheckNetwork();  // 0 on a local network, 1 on mobile data, -1 without either
};

}  // namespace rail
