#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/registry/type.h"
#include "data/framework/manager_base.h"
#include "resources/loading/reference_key.h"
#include "resources/loading/res_loader.h"

namespace rail {

class ResLoaderBundle;
class ResourceTranslator;

namespace engine {
class AssetLoad;
class Material;
class SkeletonData;
}  // namespace engine

// Loads assets by their path below the resource folder. The caller passes a GC key, usually itself; the asset's bundle
// stays loaded while the key lives.
//
//     _picture = resources.GetRes<engine::Sprite>("UI/Icon/Coal", *this);
//
// Paths resolve to the current language's variant if there is one.
class ResManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "ResManager";
    using ResType = rail::ResType;

    static inline std::int32_t DEFAULT_PRELOAD_THREADS = 5;

    ResManager();
    ~ResManager() override;

    void Init() override;
    void InitParams() override;
    void Clear() override;
    void Destroy() override;

    // Returns null if not found. Without a key, the next collection unloads the bundle. With the default key (the path
    // itself), each call needs a matching `UnloadRes`.
    template <class T>
    T* GetRes(std::string_view path, const ResKey& gcKey, bool useDefaultGCKey = false) {
        return static_cast<T*>(GetRes(path, ClassIn(slotOf<T>), gcKey, useDefaultGCKey));
    }
    Object* GetRes(std::string_view path, const Class& type, const ResKey& gcKey, bool useDefaultGCKey = false);
    engine::SkeletonData* GetSkeletonData(std::string_view path, const ResKey& gcKey, bool useDefaultGCKey = false);

    // These release keys. A later collection unloads bundles that have none left.
    void UnloadRes(std::string_view path, bool isPrefab, const ResKey& andReleaseGCKey);
    void UnloadResByType(std::string_view path, ResType resType, const ResKey& andReleaseGCKey);
    void BatchUnload(bool gcNow, bool weakGCKeysOnly, std::string_view prefix = {});
    void ReleaseSoftKeys() { BatchUnload(true, true); }  // of all bundles, and unloads the unused ones now
    void AssignGCKeyByAssetUrl(std::string_view url, ResType resType, const ResKey& gcKey, bool isGuideFile);
    // An empty url releases it from all bundles.
    void ReleaseGCKey(const ResKey& gcKey, ResType resType, std::string_view url = {});

    void OnLogin();
    void LoadScene(std::string_view path, std::string_view sceneName);  // loads its bundle; throws if that is missing
    void UnloadScene(std::string_view path, std::string_view sceneName);
    static std::string KeyOfScene(std::string_view sceneName);  // the GC key for its bundle

    // Preloading, see PreloadOrder. With `needTranslate`, orders use the localized path.
    using WhenLoaded = std::function<void(PreloadOrder& order, engine::AssetLoad& request)>;
    void AddPreloadList(PreloadOrders preloadList, bool andStartLoadQueue = true, bool needTranslate = true);
    Shared<PreloadOrder> AddPreload(std::string_view resPath, const Class* type, ResType resType, const ResKey& gcKey,
                                    const WhenLoaded& callback = {}, const Value& callbackArgs = {},
                                    bool andStartLoadQueue = true);
    void StartPreloadQueue(std::int32_t maxThreads = -1);  // -1 for the default
    void StopPreload();
    void PrewarmSyn(PreloadOrders prewarmList, bool needTranslate = true);

    bool IsResInCurrentLanguage(std::string_view path);
    String LocalizedPath(std::string_view path) const;  // `path` itself without a variant in the current language
    String GetBundlePathFromAsset(std::string_view assetPath);
    // Whether the asset is in the initial download of a split package.
    static bool IsGuideFile(std::string_view path, ResType resType);
    static bool IsGuideFile(std::string_view path, const Class& type);

    void OnAtlasRequested(std::string_view atlas, const ProvideAtlas& callback);
    void AddBuildInMaterial(std::string_view key, engine::Material& material);  // the first one with a name wins
    bool CheckBuildInMaterial(std::string_view key) const { return _buildInMaterilDic.Contains(key); }
    engine::Material& GetBuildInMaterial(std::string_view key) const;

    IResLoader* resloader() const { return _resloader.get(); }

    ResourceTranslator* translateManager = nullptr;

private:
    IResLoader& Loader() const;  // throws after `Destroy`
    // An asset's localized path.
    struct Address {
        std::string_view path;
        bool isGuideFile;
        String kept;  // owns the string if `path` isn't the caller's
    };
    Address Translate(std::string_view path, bool isGuideFile) const;
    void Prepare(PreloadOrders orders, bool needTranslate) const;
    ResLoaderBundle* BundleLoader() const;  // null if the editor loader is in use

    std::unique_ptr<IResLoader> _resloader;
    OrderedMap<String, Shared<engine::Material>> _buildInMaterilDic;
};

}  // namespace rail
