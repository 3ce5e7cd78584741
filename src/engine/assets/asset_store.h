#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/assets/asset_bundle.h"
#include "engine/time/listeners.h"
#include "engine/time/service.h"

namespace rail::engine {

class SpriteAtlas;

// Owns the open bundles, the assets that outlived their bundle, and the assets of the resources folder.
class AssetStore : public Service<AssetStore> {
public:
    AssetStore();
    ~AssetStore();

    AssetBundle* Open(const std::string& path, BundleFile::Spare spare = {});
    void Close(AssetBundle& bundle, bool withAssets);
    void CloseAll(bool withAssets);
    AssetBundle* FindBundle(std::string_view name) const;

    Object* LoadResource(std::string_view path, const Class* type);
    // Registers the packaged scenes under their file names.
    void OfferPackagedScenes();
    // Unloads every asset that has no weak or strong references.
    void UnloadUnused();

    // Asks the `atlasRequested` listeners. Returns null if none supplies the atlas.
    SpriteAtlas* RequestAtlas(const std::string& name);

    using ProvideAtlas = std::function<void(SpriteAtlas& atlas)>;
    Listeners<const std::string&, const ProvideAtlas&> atlasRequested;

    void FinishLater(Shared<AssetLoad> load, AssetBundle& bundle, const BundleFile::Entry* entry);
    bool IsLoading() const;  // whether any such load is unfinished

private:
    struct Loading;

    Object* LoadResourceFile(const std::string& path, const Class* type);
    void FinishLoads();

    std::map<std::string_view, std::unique_ptr<AssetBundle>> _bundles;        // by name
    std::vector<Shared<Asset>> _taken;                                        // from closed bundles
    std::map<std::pair<std::string, std::string>, Shared<Asset>> _resources;  // by path and class
    std::vector<Loading> _loading;                                            // in request order
};

}  // namespace rail::engine
