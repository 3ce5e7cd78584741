/*
 * Loads the bundles below a folder and maps the path of each entry to its bundle, so that a lookup
 * asks a single bundle. The map's keys are views that own no text.
 */
#include "app/commands/packed_assets.h"

#include <filesystem>

#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_file.h"

namespace rail {

using engine::AssetBundle;

PackedAssets::PackedAssets(const std::string& folder) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (!file.is_regular_file()) continue;
        AssetBundle* bundle = AssetBundle::LoadFromFile(file.path().string());
        if (bundle == nullptr) continue;
        _bundles.push_back(bundle);
        // If two bundles hold the same path, the one visited last wins, and the iterator promises
        // no order.
        for (const engine::BundleFile::Entry& entry : bundle->File().Entries()) _bundleOf[entry.path] = bundle;
    }
}

PackedAssets::~PackedAssets() { AssetBundle::UnloadAll(true); }

Object* PackedAssets::Find(std::string_view path, const Class& type) const {
    const auto found = _bundleOf.find(path);
    return found == _bundleOf.end() ? nullptr : found->second->LoadAsset(engine::AssetNameOf(path), &type);
}

}  // namespace rail
