#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "resources/loading/ab_unit.h"
#include "resources/loading/atlas_dictionary.h"
#include "resources/loading/bundle_names.h"
#include "resources/loading/res_loader.h"

namespace rail {

namespace engine {
class AssetBundle;
class AssetLoad;
}  // namespace engine

// Loads assets from packed bundles: derives the bundle name from the packing strategy, opens the bundle after its
// dependencies, and loads the asset by file name.
//
// A bundle stays loaded while it, or a bundle that depends on it, has a GC key. Every 10 seconds, if anything changed,
// a collection closes the others.
class ResLoaderBundle final : public IResLoader {
public:
    ResLoaderBundle();  // throws if the manifest or the packing strategy is missing
    ~ResLoaderBundle() override;

    void Clear() override;
    void Destroy() override;  // closes every bundle

    // Loading, see bundle_loader.cpp.
    Object* GetRes(std::string_view iPath, const Class& type, const ResKey& gcKey, bool isGuideFile) override;
    engine::AssetBundle* LoadAssetBundleByType(std::string_view iPath, ResType resType, const ResKey& gcKey,
                                               bool isGuideFile);
    ABUnit* LoadAssetBundle(ABUnit& wanted, const ResKey& gcKey, const ABUnit* parent, std::string_view iPath);
    void LoadDependency(ABUnit& aBUnit, std::string_view iPath);
    void ReloadAB(ABUnit& ab);
    void OnAtlasRequested(std::string_view name, const ProvideAtlas& callback) override;
    void OnLogin() override;
    String GetBundleName(std::string_view resPath, ResType resType);
    String GetBundleName(std::string_view resPath, ResType resType, bool isGuideFile);
    ABUnit& BundleOf(std::string_view resPath, ResType resType, bool isGuideFile);     // loaded or not
    ABUnit* FindAssetBundle(std::string_view url, ResType resType, bool isGuideFile);  // null unless it is loaded
    std::vector<String> GetDepends(std::string_view bundleName) const;                 // including indirect ones
    std::int32_t debug_numGetResInFrame() const override;
    static bool& echoOn();  // verbose logging

    // Keys, see reference_keys.cpp.
    void AssignGCKeyOnAB(ABUnit* ab, const ResKey& gcKey);
    void ReleaseGCKeyOnAB(ABUnit* aBUnit, const ResKey& gcKey);
    // Returns whether the bundle is loaded. A persistent key is also reapplied on every later load.
    bool AssignGCKeyOnABName(std::string_view abName, const ResKey& gcKey, bool presistent);
    void AssignPersistentKey(std::string_view abName, const ResKey& key) { AssignGCKeyOnABName(abName, key, true); }
    void ReleaseGCKeyOnABName(std::string_view abName, const ResKey& gcKey);
    void ReleaseABRefsDirectly(ABUnit& ab);
    void ReleaseABNameRefsDirectly(std::string_view abName);
    void ReleaseGCKeyBroadCast(const ResKey& gcKey, bool clearABRef = true, bool clearNameRef = true);
    void SoftReleaseGCKeyOnABUnit(ABUnit& ab);
    void BatchRelease(bool gcNow, bool weakGCKeysOnly, std::string_view prefix) override;
    void UnloadRes(std::string_view path, ResType resType, const ResKey& andReleaseGCKey, bool isGuideFile) override;
    void UnloadResRestart(bool gcNow);
    void SetWhiteList(std::span<const String> list, std::string_view key) override;  // keys begin with "#"
    void ClearWhiteList(std::string_view key) override;

    // Garbage collection, see bundle_collection.cpp.
    void Update();                                  // every fixed step, even while paused
    void GCCollection(bool flushNow, bool forced);  // unless forced, only if anything changed
    void CollectIfChanged() { GCCollection(true, false); }
    void CollectNow() { GCCollection(true, true); }
    void GCFlush();
    std::string dump(bool gcFirst, bool detail = false);  // lists bundles and their keys, for debugging
    void dumpToFile(const String& filePath, bool gcFirst, bool detail = false, bool andOpen = false);

    // Preloading, see preload_queue.cpp.
    void PrewarmSyn(PreloadOrders prewarmList) override;
    void AddPreload(const Shared<PreloadOrder>& order) override;
    void AddPreloadList(PreloadOrders preloadList) override;
    void StartPreloadQueue(std::int32_t numThreads) override;
    void StopPreload(bool clearQueue) override;

    static constexpr std::string_view SP_GC_KEY_PREWARM = "#__prewarm";
    const float gcInterval = 10;  // seconds

private:
    struct PreloadQueueThreadUnit;

    void ReadManifest();
    void ReadAtlasDictionary();
    ABUnit& UnitOf(std::string_view bundleName);
    bool Open(ABUnit& unit, const ResKey& gcKey, const ABUnit* parent, std::string_view iPath);
    Object* TakeSprite(ABUnit& unit, std::string_view iPath);
    void CountGetRes();

    void LoadNext(PreloadQueueThreadUnit slot);
    void OnPreloaded(const PreloadQueueThreadUnit& slot, PreloadOrder& order, engine::AssetLoad& request);

    BundleNames _names;
    OrderedMap<String, std::unique_ptr<ABUnit>> _units;     // every bundle in the manifest or ever requested
    std::vector<ABUnit*> _loaded;                           // in load order
    using Bundles = std::array<ABUnit*, 2>;                 // the main package's and the guide package's
    OrderedMap<String, Bundles> assetBundleNameDic_prefab;  // by requested path
    OrderedMap<String, Bundles> assetBundleNameDic_other;
    std::optional<AtlasDictionary> _atlasDic;  // empty if atlas data is disabled
    std::vector<Ref<Object>> persistentShaders;
    OrderedMap<String, GCKeyStruct> whiteListGCKeyCache;

    float lastGCCollectionTimeStamp = 10;  // in real seconds since startup
    bool assetChangedFlag_oneoff = false;
    std::int32_t gcExepmtToken_inc = 1;  // incremented by each collection

    std::deque<Shared<PreloadOrder>> preloadList;
    std::int32_t runningPreloadQueueThreads = 0;
    std::int32_t _preloadGeneration = 0;  // incremented on stop, to ignore loads still in flight
    std::int32_t clearAsynPreloadTimestamp = -1;

    std::int32_t debug_lastSampleTimeStamp = 0;
    std::int32_t debug_getResCounter = 0;
};

}  // namespace rail
