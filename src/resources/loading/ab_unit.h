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

// What the bundle loader knows of one bundle, loaded or not.
class ABUnit final : public Object {
public:
    enum class Unload : std::int8_t { AsMarked = -1, KeepAssets = 0, WithAssets = 1 };

    explicit ABUnit(std::string_view name);

    void Destroy(Unload unloadType);  // closes the bundle if it is open

    bool IsLoaded() const { return static_cast<bool>(assetBundle); }
    bool IsRoot() const { return !keys.empty(); }  // someone holds it
    std::string SizeText() const;                  // of its open file
    Object* GetSpriteFromCache(std::string_view spriteId) const;
    void CacheSprite(std::string_view path, Object& sprite) { spriteCache.Set(path, &sprite); }

    const String bundleName;
    Ref<engine::AssetBundle> assetBundle;
    std::vector<ABUnit*> dependencies;            // the indirect ones too
    std::vector<GCKeyStruct> keys;                // in the order they were added
    std::vector<GCKeyStruct> nameKeys;            // given by the bundle's name: they hold it from each load on
    std::int32_t gcToken = -1;                    // the collection that last found it in use
    std::int32_t dependencyLoadedToken = -1;      // and the one before which its dependencies were last loaded
    const bool softUnload;                        // what was taken from it outlives it
    OrderedMap<String, Ref<Object>> spriteCache;  // sprites found in its atlases, by the paths asked for
};

}  // namespace rail
