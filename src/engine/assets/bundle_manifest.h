#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"

namespace rail::engine {

// Lists all bundles of a build, with those that each one needs.
class BundleManifest final : public Asset {
public:
    std::vector<std::string> AllBundles() const;
    std::vector<std::string> DirectDependencies(std::string_view bundle) const;
    std::vector<std::string> AllDependencies(std::string_view bundle) const;  // the direct ones first

    std::map<std::string, std::vector<std::string>, std::less<>> bundles;  // their direct dependencies by name
};

}  // namespace rail::engine
