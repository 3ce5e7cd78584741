#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/containers/ordered_set.h"

namespace rail {

// For developers: which bundles go into the first-install package. It lists bundles with their sizes,
// compares lists, finds what the listed ones need, and copies them from a build's output. What it has to
// say is an error line, so that it stands out.
class OriginPackAssetTool {
public:
    // A list of its own, written by `Print`.
    static void Init();  // begins it anew
    static void Add(std::string_view path, std::int64_t length);
    static void AddAssetPath(std::string_view assetPath, std::string_view bundlePath);  // which assets a bundle has
    static void Print();

    static void ResListDiff();         // list1.txt and list2.txt to AssetDiff.txt
    static void GetDependenceAsset();  // of list.txt to AssetDependence.txt, with the reasons beside it
    static void GetOriginPackAsset();  // both lists' bundles from ResTemp to ResTempOut

    static inline std::string originFolder = "I:/OriginPack/";
    static inline std::string listFolder = "I:/AssetList/";

private:
    static inline std::string _sb;
    static inline std::int64_t _totalSize = 0;
    static inline OrderedSet<std::string> _pathList;
    static inline OrderedMap<std::string, std::vector<std::string>> _assetDic;  // by bundle
};

}  // namespace rail
