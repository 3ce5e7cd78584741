#pragma once

#include <string_view>

#include "core/settings/game_setting.h"

namespace rail {

// A split package ships only the tutorial's assets, in separate bundles, and downloads the rest while the player plays
// the tutorial.
class SplitPackageController {
public:
    static inline bool IsGuideAsset = false;  // only the guide's assets are installed so far

    static bool IsSplitPackage() { return GameSetting::Instance().IsSplitPackage(); }
    static std::string_view Prefix() { return IsSplitPackage() ? "generate_guide/" : ""; }
    static void ReadGuideAssetBinary(bool) {}
    static bool HasGuideFiles() { return false; }  // whether `IsGuideFile` can ever be true
    static bool IsGuideFile(std::string_view) { return false; }
};

}  // namespace rail
