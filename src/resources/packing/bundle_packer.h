#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/bundle_file.h"
#include "resources/loading/bundle_names.h"

namespace rail {

// Packs the project's assets into the bundles that the bundle loader opens: by the same rules, with a
// manifest of what each bundle needs, and a list of where the sprite atlases are.
class BundlePacker {
public:
    // `from` holds the files by their resource paths. Throws with a line for each faulty one.
    BundlePacker(const std::string& from, std::string_view strategy);

    // Replaces what an earlier packing left in the folder, once all is written.
    void Write(const std::string& folder) const;
    std::string AtlasDictionary() const;

    std::size_t FileCount() const { return _bundleOf.size(); }
    const std::map<std::string, engine::BundleContent, std::less<>>& Bundles() const { return _bundles; }

private:
    void Add(const std::string& path, std::string bytes);
    void FindDependencies(engine::BundleContent& bundle);
    void CheckNames(const engine::BundleContent& bundle);
    engine::BundleContent Manifest() const;

    BundleNames _names;
    std::map<std::string, engine::BundleContent, std::less<>> _bundles;
    std::map<std::string, std::string, std::less<>> _bundleOf;  // by the file's path
    std::string _faults;
};

}  // namespace rail
