#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/object.h"
#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/assets/asset_bundle.h"
#include "resources/loading/reference_key.h"

namespace rail {

// The loader's state for one bundle, loaded or not.
class ABUnit final : public Object {
public:
    enum class Unload : std::int8_t { AsMarked = -1, KeepAssets = 0, WithAssets = 1 };

    explicit ABUnit(std::string_view name);

    void Destroy(Unload unloadType);  // closes the bundle if it is open

    bool IsLoaded() const { return static_cast<bool>(assetBundle); }
    bool IsRoot() const { return !keys.empty(); }  // a key holds it
    std::string SizeText() const;                  // of its open file
    Object* GetSpriteFromCache(std::string_view spriteId) const;
    void CacheSprite(std::string_view path, Object& sprite) { spriteCache.Set(path, &sprite); }

    const String bundleName;
    Ref<engine::AssetBundle> assetBundle;
    std::vector<ABUnit*> dependencies;            // including indirect ones
    std::vector<GCKeyStruct> keys;                // in insertion order
    std::vector<GCKeyStruct> nameKeys;            // assigned by bundle name; reapplied on every load
    std::int32_t gcToken = -1;                    // the last collection that found it in use
    std::int32_t dependencyLoadedToken = -1;      // the collection count when its dependencies were last loaded
    const bool softUnload;                        // its loaded assets survive its unloading
    OrderedMap<String, Ref<Object>> spriteCache;  // sprites from its atlases, by requested path
};

}  // namespace rail
