#pragma once

#include <cstddef>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "resources/loading/bundle_names.h"

namespace rail {

// Packs the project's assets into bundles, by the same rules that the loader uses. Also writes the dependency manifest
// and the list of sprite atlases.
class BundlePacker {
public:
    struct CompiledFile {
        std::string path, bytes;
    };
    // Returns what to pack in place of the file at `path` below `from`, or nullopt to pack it as it is.
    using Compiler = std::function<std::optional<CompiledFile>(const std::string& from, const std::string& path)>;

    // `from` is the resource root. Throws if it is missing.
    BundlePacker(const std::string& from, std::string_view strategy, const Compiler& compile = {});

    struct Fault {
        std::string path;  // the file that is invalid or missing
        std::string text;
    };
    const std::vector<Fault>& Faults() const { return _faults; }

    // Replaces the folder's previous contents, but only after everything is written. Throws with one message line per
    // fault.
    void Write(const std::string& folder) const;
    void WriteValid(const std::string& folder) const;  // leaves out invalid files
    std::string AtlasDictionary() const;

    std::size_t FileCount() const { return _bundleOf.size(); }
    std::size_t BundleCount() const { return _bundles.size(); }

private:
    struct File {
        std::string path;
        std::vector<std::string> classNames;  // the asset classes it yields
        std::vector<std::string> links;       // the paths it references
    };
    struct Bundle {
        std::vector<File> files;
        std::vector<std::string> dependencies;
    };

    void Add(const std::string& path);
    std::string Read(const std::string& path) const;
    File Examine(const std::string& path) const;
    void FindDependencies(const std::string& name, Bundle& bundle);
    void CheckNames(const std::string& name, const Bundle& bundle);
    void WriteManifest(const std::string& path) const;

    std::string _from;
    BundleNames _names;
    std::map<std::string, Bundle> _bundles;        // by name
    std::map<std::string, std::string> _bundleOf;  // file path to bundle name
    std::map<std::string, std::string> _compiled;  // file path to contents
    std::vector<Fault> _faults;
};

}  // namespace rail
