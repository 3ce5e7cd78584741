#pragma once

#include <string_view>

#include "core/settings/game_setting.h"

namespace rail {

// A split package brings only the assets of the game's beginning, in bundles of their own, and downloads
// the rest while the player learns the game.
class SplitPackageController {
public:
    static inline bool IsGuideAsset = false;  // only the guide's assets are installed so far

    static bool IsSplitPackage() { return GameSetting::Instance().IsSplitPackage(); }
    static std::string_view Prefix() { return IsSplitPackage() ? "generate_guide/" : ""; }
    static void ReadGuideAssetBinary(bool) {}
    static bool HasGuideFiles() { return false; }  // whether `IsGuideFile` can hold for any
    static bool IsGuideFile(std::string_view) { return false; }
};

}  // namespace rail
