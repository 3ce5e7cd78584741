#pragma once

#include <string>
#include <string_view>

namespace rail {

// Asset paths below the resource folder. Callers may use either slash and any case, and usually omit the extension.
class ResourcePath {
public:
    static constexpr std::string_view sceneExtension = ".scene";

    static std::string Normalise(std::string_view path);
};

}  // namespace rail
