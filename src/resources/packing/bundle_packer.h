#pragma once

#include <cstddef>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "resources/loading/bundle_names.h"

namespace rail {

// Packs the project's assets into the bundles that the bundle loader opens: by the same rules, with a
// manifest of what each bundle needs, and a list of where the sprite atlases are.
class BundlePacker {
public:
    // `from` holds the files by their resource paths. Throws with a line for each faulty one.
    BundlePacker(const std::string& from, std::string_view strategy);

    // Takes the place of what an earlier packing left in the folder, once all is written.
    void Write(const std::string& folder) const;
    std::string AtlasDictionary() const;

    std::size_t FileCount() const { return _bundleOf.size(); }
    std::size_t BundleCount() const { return _bundles.size(); }

private:
    struct File {
        std::string path;
        std::vector<std::string> classNames;  // what it becomes
        std::vector<std::string> links;       // the paths of others
    };
    struct Bundle {
        std::vector<File> files;
        std::vector<std::string> dependencies;
    };

    File Examine(const std::string& path) const;
    void FindDependencies(const std::string& name, Bundle& bundle);
    void CheckNames(const std::string& name, const Bundle& bundle);
    void WriteManifest(const std::string& path) const;

    std::string _from;
    BundleNames _names;
    std::map<std::string, Bundle> _bundles;        // by name
    std::map<std::string, std::string> _bundleOf;  // by the file's path
    std::string _faults;
};

}  // namespace rail
