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

// An asset on its way. Done in a later frame, with none when it couldn't be loaded.
class AssetLoad final : public Object, public Awaitable {
public:
    bool IsOver() override { return isDone; }

    bool isDone = false;
    Ref<Object> asset;
    std::function<void(AssetLoad* load)> completed;
};

// An open bundle. While it is, one name and type always give the same asset. Its scenes can be
// loaded by name.
class AssetBundle final : public Object {
public:
    // None when the file is missing, damaged (that is an error line) or open already. The engine owns what is open.
    static AssetBundle* LoadFromFile(const std::string& path);
    static void UnloadAll(bool withAssets);
    // Ends this bundle. The assets taken from it end too, or live on until nobody uses them.
    void Unload(bool withAssets);

    // The first one of the name that is or derives from the type; null when there is none or it is damaged.
    // Templates come as game objects to be copied.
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
        const Class* type = nullptr;  // known from its first use on
        Shared<Asset> asset;          // once it is loaded
    };

    explicit AssetBundle(std::shared_ptr<const BundleFile> file);

    const BundleFile::Entry* FindEntry(std::string_view name, const Class* type);
    bool IsA(const BundleFile::Entry& entry, const Class& type);
    Object* FindLinked(std::string_view path, const Class& type);  // here or in the bundles that this one depends on
    Object* FindAt(std::string_view path, const Class& type);
    Object* Load(const BundleFile::Entry& entry);
    // In two steps for loads that read on another thread; none for a damaged file, which is an error line.
    static std::optional<AssetFile> Decode(const BundleFile& bundle, const BundleFile::Entry& entry);
    Object* Take(const BundleFile::Entry& entry, const std::optional<AssetFile>& file);
    Place& PlaceOf(const BundleFile::Entry& entry);
    void OfferScenes();
    void End();

    const std::shared_ptr<const BundleFile> _file;  // shared with loads on other threads
    std::vector<Place> _places;                     // beside the file's entries
};

}  // namespace rail::engine
