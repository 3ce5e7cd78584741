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

// Owns the open bundles, what was taken from closed ones, and the assets of the resources folder.
class AssetStore : public Service<AssetStore> {
public:
    AssetStore();
    ~AssetStore();

    AssetBundle* Open(const std::string& path);
    void Close(AssetBundle& bundle, bool withAssets);
    void CloseAll(bool withAssets);
    AssetBundle* FindBundle(std::string_view name) const;

    Object* LoadResource(std::string_view path, const Class* type);
    // Makes the scenes known that are packaged with the program, by the names of their files.
    void OfferPackagedScenes();
    // Ends all assets that nobody links to or owns a share of.
    void UnloadUnused();

    // Of whoever listens to `atlasRequested`, null when none has it.
    SpriteAtlas* RequestAtlas(const std::string& name);

    using GiveAtlas = std::function<void(SpriteAtlas& atlas)>;
    Listeners<const std::string&, const GiveAtlas&> atlasRequested;

    void FinishLater(Shared<AssetLoad> load, AssetBundle& bundle, const BundleFile::Entry* entry);

private:
    struct Loading;

    Object* LoadResourceFile(const std::string& path, const Class* type);
    void FinishLoads();

    std::map<std::string_view, std::unique_ptr<AssetBundle>> _bundles;        // by name
    std::vector<Shared<Asset>> _taken;                                        // from bundles that are closed
    std::map<std::pair<std::string, std::string>, Shared<Asset>> _resources;  // by path and class
    std::vector<Loading> _loading;                                            // in the order they were asked for
};

}  // namespace rail::engine
