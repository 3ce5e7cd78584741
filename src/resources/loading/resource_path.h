#pragma once

#include <string>
#include <string_view>

namespace rail {

// Paths of assets below the game's resource folder, as callers write them: with either slash, in any
// letter case, and mostly without the file's extension.
class ResourcePath {
public:
    static constexpr std::string_view sceneExtension = ".scene";

    static std::string Normalise(std::string_view path);
};

}  // namespace rail
