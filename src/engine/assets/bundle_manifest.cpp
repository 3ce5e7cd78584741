/*
 * Answers dependency queries from the `bundles` map with copies; an unlisted bundle has no
 * dependencies.
 */
#include "engine/assets/bundle_manifest.h"

#include <algorithm>

namespace rail::engine {

std::vector<std::string> BundleManifest::AllBundles() const {
    std::vector<std::string> names;
    for (const auto& [bundle, dependencies] : bundles) names.push_back(bundle);
    return names;
}

std::vector<std::string> BundleManifest::DirectDependencies(std::string_view bundle) const {
    const auto found = bundles.find(bundle);
    return found == bundles.end() ? std::vector<std::string>() : found->second;
}

std::vector<std::string> BundleManifest::AllDependencies(std::string_view bundle) const {
    std::vector<std::string> all = DirectDependencies(bundle);
    // The list is also the queue and grows during the walk, hence the index. If A needs B, and B
    // needs C and A, then A gives B, C: skipping known names ends cycles.
    for (std::size_t i = 0; i < all.size(); ++i) {
        for (std::string& further : DirectDependencies(all[i])) {
            if (further != bundle && std::ranges::find(all, further) == all.end()) all.push_back(std::move(further));
        }
    }
    return all;
}

}  // namespace rail::engine
