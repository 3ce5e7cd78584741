#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/containers/ordered_set.h"

namespace rail {

// A developer tool for choosing the bundles of the first-install package. It lists bundles with their sizes, compares
// lists, finds dependencies and copies bundles from a build. It logs at error level so that its output stands out.
class OriginPackAssetTool {
public:
    // An accumulated list, which `Print` writes.
    static void Init();  // clears it
    static void Add(std::string_view path, std::int64_t length);
    // Records that a bundle contains an asset.
    static void AddAssetPath(std::string_view assetPath, std::string_view bundlePath);
    static void Print();

    static void ResListDiff();         // compares list1.txt and list2.txt into AssetDiff.txt
    static void GetDependenceAsset();  // writes list.txt's dependencies, with reasons, to AssetDependence.txt
    static void GetOriginPackAsset();  // copies both lists' bundles from ResTemp to ResTempOut

    static inline std::string originFolder = "I:/OriginPack/";
    static inline std::string listFolder = "I:/AssetList/";

private:
    static inline std::string _sb;
    static inline std::int64_t _totalSize = 0;
    static inline OrderedSet<std::string> _pathList;
    static inline OrderedMap<std::string, std::vector<std::string>> _assetDic;  // by bundle
};

}  // namespace rail
