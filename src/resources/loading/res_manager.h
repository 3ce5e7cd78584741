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

// The one place where the game asks for assets, by their paths below the resource folder. Whoever asks
// hands over a key, mostly itself: while a key lives, the bundle of its asset stays loaded.
//
//     _picture = resources.GetRes<engine::Sprite>("UI/Icon/Coal", *this);
//
// Paths lead to the current language's variant where there is one.
class ResManager : public ManagerBase {
public:
    using ResType = rail::ResType;

    static inline std::int32_t DEFAULT_PRELOAD_THREADS = 5;

    ResManager();
    ~ResManager() override;

    void Init() override;
    void InitParams() override;
    void Clear() override;
    void Destroy() override;

    // Null when there is none. Without a key the bundle goes at the next collection; with the default one,
    // which is the path itself, when as many calls of `UnloadRes` name it.
    template <class T>
    T* GetRes(std::string_view path, const ResKey& gcKey, bool useDefaultGCKey = false) {
        return static_cast<T*>(GetRes(path, ClassIn(slotOf<T>), gcKey, useDefaultGCKey));
    }
    Object* GetRes(std::string_view path, const Class& type, const ResKey& gcKey, bool useDefaultGCKey = false);
    engine::SkeletonData* GetSkeletonData(std::string_view path, const ResKey& gcKey, bool useDefaultGCKey = false);

    // Give up holds; what nobody holds goes at a later collection.
    void UnloadRes(std::string_view path, bool isPrefab, const ResKey& andReleaseGCKey);
    void UnloadResByType(std::string_view path, ResType resType, const ResKey& andReleaseGCKey);
    void BatchUnload(bool gcNow, bool weakGCKeysOnly, std::string_view prefix = {});
    void AssignGCKeyByAssetUrl(std::string_view url, ResType resType, const ResKey& gcKey, bool isGuideFile);
    void ReleaseGCKey(const ResKey& gcKey, ResType resType, std::string_view url = {});  // without a url: everywhere

    void OnLogin();
    void LoadScene(std::string_view path, std::string_view sceneName);  // its bundle; throws when it is missing
    void UnloadScene(std::string_view path, std::string_view sceneName);
    static std::string KeyOfScene(std::string_view sceneName);  // which holds its bundle

    // Loading ahead of need, see PreloadOrder. Orders with `needTranslate` get their language's paths.
    using WhenLoaded = std::function<void(PreloadOrder& order, engine::AssetLoad& request)>;
    void AddPreloadList(PreloadOrders preloadList, bool andStartLoadQueue, bool needTranslate);
    Shared<PreloadOrder> AddPreload(std::string_view resPath, const Class* type, ResType resType, const ResKey& gcKey,
                                    const WhenLoaded& callback = {}, const Value& callbackArgs = {},
                                    bool andStartLoadQueue = true);
    void StartPreloadQueue(std::int32_t maxThreads = -1);  // -1 for the default
    void StopPreload();
    void PrewarmSyn(PreloadOrders prewarmList, bool needTranslate);

    bool IsResInCurrentLanguage(std::string_view path);
    String GetBundlePathFromAsset(std::string_view assetPath);
    // Whether the asset belongs to the first download of a split package.
    static bool IsGuideFile(std::string_view path, ResType resType);
    static bool IsGuideFile(std::string_view path, const Class& type);

    void OnAtlasRequested(std::string_view atlas, const GiveAtlas& callback);
    void AddBuildInMaterial(std::string_view key, engine::Material& material);  // the first one of a name stays
    bool CheckBuildInMaterial(std::string_view key) const { return _buildInMaterilDic.Contains(key); }
    engine::Material& GetBuildInMaterial(std::string_view key) const;

    IResLoader* resloader() const { return _resloader.get(); }

    ResourceTranslator* translateManager = nullptr;

private:
    IResLoader& Loader() const;  // throws after `Destroy`
    // Where an asset is in the current language.
    struct Address {
        std::string_view path;
        bool isGuideFile;
        String kept;  // the path's text when it isn't the caller's
    };
    Address Translate(std::string_view path, bool isGuideFile) const;
    void Prepare(PreloadOrders orders, bool needTranslate) const;
    ResLoaderBundle* BundleLoader() const;  // null while the editor's loader serves

    std::unique_ptr<IResLoader> _resloader;
    OrderedMap<String, Ref<engine::Material>> _buildInMaterilDic;
};

}  // namespace rail
