#pragma once

#include <cstdint>

namespace rail {

// What an asset is asked for as; the bundle's name depends on it.
enum class ResType : std::int32_t {
    Prefab,
    Scene,
    Other,
    Material,
    AssetBundle,  // the path already is a bundle's name
};

}  // namespace rail
