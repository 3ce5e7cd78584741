#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/containers/ordered_set.h"

namespace rail {

// The content of "GuideAsset.bin".
struct SplitPackageData {
    std::size_t Count() const { return specialPathList.size() + removeSpecialPathList.size() + maskedFileList.Size(); }
    void Clear() { *this = {}; }

    std::vector<std::string> specialPathList;
    std::vector<std::string> removeSpecialPathList;
    OrderedSet<std::string> maskedFileList;  // the guide's assets: lower case, without extension
};

// A split package installs only the tutorial's assets, in separate bundles, and downloads the rest while the player
// plays the tutorial. File problems are logged, never thrown.
class SplitPackageController {
public:
    static constexpr std::string_view GUIDEASSET = "GuideAsset.bin";

    struct Phase {
        bool IsGuideAsset = false;         // only the guide's assets are installed so far
        bool IsDownloading = false;        // the rest is being downloaded
        bool IsInsideDownloading = false;  // the rest is being compared with the server's list
    };
    static Phase& CurrentPhase();

    static bool IsSplitPackage();
    static void SetIsSplitPackage(bool isSplit);  // overrides the setting
    static std::string_view Prefix() { return IsSplitPackage() ? "generate_guide/" : ""; }

    static bool ReadGuideAssetBinary(bool isRefreshData = false);
    static SplitPackageData* GuideAssetData();  // reads it if needed; null unless this is a split package
    static std::string guideAssetPath();
    static bool HasGuideFiles();  // whether `IsGuideFile` can be true
    static bool IsGuideFile(std::string_view path);
    static std::string RemoveExtension(std::string_view path);

    // "Config.bin" keeps the phase across runs. A damaged file reads as empty.
    static OrderedMap<std::string, bool> ReadHotfixConfigBinary();
    static bool WriteHotfixConfigBinary(std::string_view key, bool value);

    static std::int32_t CalculateChecksum(const std::vector<std::string>& texts);
};

}  // namespace rail
