#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "base/registry/convert.h"
#include "engine/assets/asset.h"
#include "engine/assets/asset_file.h"
#include "engine/assets/bundle_file.h"
#include "engine/time/routine.h"

namespace rail::engine {

// An asynchronous load. Completes in a later frame, with a null asset on failure.
class AssetLoad final : public Object, public Awaitable {
public:
    bool IsOver() override { return isDone; }

    bool isDone = false;
    Ref<Object> asset;
    std::function<void(AssetLoad* load)> completed;
};

// An open bundle. While it is open, the same name and type always return the same asset, and its scenes can be loaded
// by name.
class AssetBundle final : public Object {
public:
    // Returns null if the file is missing, corrupt (which is logged) or already open. The engine owns open bundles.
    static AssetBundle* LoadFromFile(const std::string& path, BundleFile::Spare spare = {});
    static void UnloadAll(bool withAssets);
    // Closes the bundle. With `withAssets` its loaded assets expire too; otherwise they live until unused.
    void Unload(bool withAssets);

    // Returns the first asset with that name whose class is or derives from `type`. Null if it is missing or corrupt. A
    // template is returned as a game object to instantiate.
    Object* LoadAsset(std::string_view name, const Class* type = nullptr);
    template <class T>
    T* LoadAsset(std::string_view name) {
        return static_cast<T*>(LoadAsset(name, &ClassIn(slotOf<T>)));
    }
    Shared<AssetLoad> LoadAssetAsync(std::string_view name, const Class* type = nullptr);

    const BundleFile& File() const { return *_file; }

private:
    friend class AssetStore;

    struct Place {
        const Class* type = nullptr;  // resolved on first use
        Shared<Asset> asset;          // null until loaded
    };

    explicit AssetBundle(std::shared_ptr<const BundleFile> file);

    const BundleFile::Entry* FindEntry(std::string_view name, const Class* type);
    bool IsA(const BundleFile::Entry& entry, const Class& type);
    Object* FindLinked(std::string_view path, const Class& type);  // searches this bundle and its dependencies
    Object* FindAt(std::string_view path, const Class& type);
    Object* Load(const BundleFile::Entry& entry);
    // Loading is split in two so that `Decode` can run on a worker thread. It logs and returns nullopt for a corrupt
    // file.
    static std::optional<AssetFile> Decode(const BundleFile& bundle, const BundleFile::Entry& entry);
    Object* Take(const BundleFile::Entry& entry, const std::optional<AssetFile>& file);
    Place& PlaceOf(const BundleFile::Entry& entry);
    void OfferScenes();
    void End();

    const std::shared_ptr<const BundleFile> _file;  // shared with loads on other threads
    std::vector<Place> _places;                     // parallel to the file's entries
};

}  // namespace rail::engine
