#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"

namespace rail::engine {

// Lists all bundles of a build with their dependencies.
class BundleManifest final : public Asset {
public:
    std::vector<std::string> AllBundles() const;
    std::vector<std::string> DirectDependencies(std::string_view bundle) const;
    std::vector<std::string> AllDependencies(std::string_view bundle) const;  // direct dependencies first

    std::map<std::string, std::vector<std::string>, std::less<>> bundles;  // bundle name to direct dependencies
};

}  // namespace rail::engine
