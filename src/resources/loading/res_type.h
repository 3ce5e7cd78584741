#pragma once

#include <cstdint>

namespace rail {

// How an asset is requested. This affects its bundle name.
enum class ResType : std::int32_t {
    Prefab,
    Scene,
    Other,
    Material,
    AssetBundle,  // the path is already a bundle name
};

}  // namespace rail
