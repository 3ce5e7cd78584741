#include "resources/loading/res_manager.h"

#include "base/error/exception.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/assets/asset_store.h"
#include "engine/render/material.h"
#include "engine/skeleton/skeleton_data.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/editor_loader.h"
#include "resources/loading/patched.h"
#include "resources/loading/preload_order.h"
#include "resources/loading/resource_path.h"
#include "resources/loading/split_package_controller.h"

namespace rail {

ResManager::ResManager() = default;
ResManager::~ResManager() = default;

void ResManager::Init() {
    HOT_PATCH(ResManager, Init);
    ManagerBase::Init();
    const GameSetting& setting = GameSetting::Instance();
    if (!setting.IsOnlineMode() && !setting.debug_useBundleInEditor) {
        _resloader = std::make_unique<ResLoaderEditor>();
    } else {
        if (setting.IsUseAtlasData) {
            engine::AssetStore::Get().atlasRequested.Add(
                *this,
                [this](const std::string& atlas, const ProvideAtlas& callback) { OnAtlasRequested(atlas, callback); });
        }
        _resloader = std::make_unique<ResLoaderBundle>();
    }
    SplitPackageController::ReadGuideAssetBinary(false);
}

void ResManager::InitParams() {
    HOT_PATCH(ResManager, InitParams);
    ManagerBase::InitParams();
    Loader().InitParams();
    translateManager = _cbus->Find<ResourceTranslator>();
}

void ResManager::Clear() {
    ManagerBase::Clear();
    if (_resloader != nullptr) _resloader->Clear();
    translateManager = nullptr;
}

void ResManager::Destroy() {
    HOT_PATCH(ResManager, Destroy);
    ManagerBase::Destroy();
    _buildInMaterilDic.Clear();
    if (_resloader != nullptr) _resloader->Destroy();
    _resloader = nullptr;
    if (auto* assets = engine::AssetStore::Find()) assets->atlasRequested.Remove(*this);
}

IResLoader& ResManager::Loader() const {
    if (_resloader == nullptr) throw NullReferenceException("ResManager is used before its Init or after its Destroy");
    return *_resloader;
}

ResLoaderBundle* ResManager::BundleLoader() const { return dynamic_cast<ResLoaderBundle*>(_resloader.get()); }

ResManager::Address ResManager::Translate(std::string_view path, bool isGuideFile) const {
    const TranslateFileInfo* info = translateManager == nullptr ? nullptr : translateManager->MapResPath(path);
    if (info == nullptr) return {.path = path, .isGuideFile = isGuideFile};
    return {.path = info->path, .isGuideFile = isGuideFile && info->isDefaultLanguage, .kept = info->path};
}

Object* ResManager::GetRes(std::string_view path, const Class& type, const ResKey& gcKey, bool useDefaultGCKey) {
    HOT_PATCH(ResManager, GetRes, path, type, gcKey, useDefaultGCKey);
    if (!_cbus) return nullptr;
    const Address address = Translate(path, IsGuideFile(path, type));
    const bool isOwnKey = useDefaultGCKey && gcKey.IsNone();
    Object* asset = Loader().GetRes(address.path, type, isOwnKey ? ResKey(address.path) : gcKey, address.isGuideFile);
    // Until the hot update is over, only packaged files are used, and the language's variant may not be among them.
    const bool hasOriginal = !address.kept.IsNullOrEmpty() && !GameSetting::Instance().isDownloadingFinish;
    if (asset == nullptr && hasOriginal) asset = Loader().GetRes(path, type, gcKey, IsGuideFile(path, type));
    return asset;
}

engine::SkeletonData* ResManager::GetSkeletonData(std::string_view path, const ResKey& gcKey, bool useDefaultGCKey) {
    HOT_PATCH(ResManager, GetSkeletonData, path, gcKey, useDefaultGCKey);
    if (!_cbus || path.empty()) return nullptr;
    const Class& type = ClassIn(slotOf<engine::SkeletonData>);
    const ResKey& key = useDefaultGCKey && gcKey.IsNone() ? ResKey(path) : gcKey;
    return static_cast<engine::SkeletonData*>(Loader().GetRes(path, type, key, IsGuideFile(path, type)));
}

void ResManager::UnloadRes(std::string_view path, bool isPrefab, const ResKey& andReleaseGCKey) {
    HOT_PATCH(ResManager, UnloadRes, path, isPrefab, andReleaseGCKey);
    UnloadResByType(path, isPrefab ? ResType::Prefab : ResType::Other, andReleaseGCKey);
}

void ResManager::UnloadResByType(std::string_view path, ResType resType, const ResKey& andReleaseGCKey) {
    HOT_PATCH(ResManager, UnloadResByType, path, resType, andReleaseGCKey);
    if (!_cbus) return;
    const Address address = Translate(path, IsGuideFile(path, resType));
    Loader().UnloadRes(address.path, resType, andReleaseGCKey, address.isGuideFile);
}

void ResManager::BatchUnload(bool gcNow, bool weakGCKeysOnly, std::string_view prefix) {
    HOT_PATCH(ResManager, BatchUnload, gcNow, weakGCKeysOnly, prefix);
    Loader().BatchRelease(gcNow, weakGCKeysOnly, prefix);
}

void ResManager::AssignGCKeyByAssetUrl(std::string_view url, ResType resType, const ResKey& gcKey, bool isGuideFile) {
    HOT_PATCH(ResManager, AssignGCKeyByAssetUrl, url, resType, gcKey, isGuideFile);
    ResLoaderBundle* bundles = BundleLoader();
    if (bundles != nullptr) bundles->AssignGCKeyOnAB(bundles->FindAssetBundle(url, resType, isGuideFile), gcKey);
}

void ResManager::ReleaseGCKey(const ResKey& gcKey, ResType resType, std::string_view url) {
    HOT_PATCH(ResManager, ReleaseGCKey, gcKey, resType, url);
    ResLoaderBundle* bundles = BundleLoader();
    if (bundles == nullptr) return;
    if (url.empty()) {
        bundles->ReleaseGCKeyBroadCast(gcKey);
    } else {
        const std::string path = ResourcePath::Normalise(url);
        // Whether it is a guide file may have changed since the key was given.
        for (const bool isGuideFile : {false, true}) {
            if (isGuideFile && !SplitPackageController::IsSplitPackage()) break;
            bundles->ReleaseGCKeyOnAB(bundles->FindAssetBundle(path, resType, isGuideFile), gcKey);
        }
    }
}

void ResManager::OnLogin() {
    HOT_PATCH(ResManager, OnLogin);
    Loader().OnLogin();
}

std::string ResManager::KeyOfScene(std::string_view sceneName) { return "#[scene]" + std::string(sceneName); }

void ResManager::LoadScene(std::string_view path, std::string_view sceneName) {
    HOT_PATCH(ResManager, LoadScene, path, sceneName);
    if (ResLoaderBundle* bundles = BundleLoader()) {
        bundles->LoadAssetBundleByType(path, ResType::Scene, KeyOfScene(sceneName), IsGuideFile(path, ResType::Scene));
    }
}

void ResManager::UnloadScene(std::string_view path, std::string_view sceneName) {
    HOT_PATCH(ResManager, UnloadScene, path, sceneName);
    if (auto* panels = _cbus->Find<PanelHost>()) panels->DisposeClosedPanels();
    Loader().BatchRelease(true, true, {});
}

void ResManager::Prepare(PreloadOrders orders, bool needTranslate) const {
    for (const Shared<PreloadOrder>& order : orders) {
        order->isGuideFile = IsGuideFile(order->path, order->resType);
        if (!needTranslate) continue;
        const Address address = Translate(order->path, order->isGuideFile);
        order->path = address.path;
        order->isGuideFile = address.isGuideFile;
    }
}

void ResManager::AddPreloadList(PreloadOrders preloadList, bool andStartLoadQueue, bool needTranslate) {
    if (IsInterceptedByPatch("ResManager", "beforeAddPreloadList", *this, this)) return;
    Prepare(preloadList, needTranslate);
    Loader().AddPreloadList(preloadList);
    if (andStartLoadQueue) Loader().StartPreloadQueue(DEFAULT_PRELOAD_THREADS);
}

Shared<PreloadOrder> ResManager::AddPreload(std::string_view resPath, const Class* type, ResType resType,
                                            const ResKey& gcKey, const WhenLoaded& callback, const Value& callbackArgs,
                                            bool andStartLoadQueue) {
    const auto order = MakeShared<PreloadOrder>(resPath, resType, gcKey, type, callback, callbackArgs);
    Prepare({&order, 1}, true);
    if (IsInterceptedByPatch("ResManager", "beforeAddPreload", *this, order)) return order;
    Loader().AddPreload(order);
    if (andStartLoadQueue) Loader().StartPreloadQueue(DEFAULT_PRELOAD_THREADS);
    return order;
}

void ResManager::StartPreloadQueue(std::int32_t maxThreads) {
    if (IsInterceptedByPatch("ResManager", "beforeStartPreload", *this, maxThreads)) return;
    Loader().StartPreloadQueue(maxThreads == -1 ? DEFAULT_PRELOAD_THREADS : maxThreads);
}

void ResManager::StopPreload() {
    HOT_PATCH(ResManager, StopPreload);
    Loader().StopPreload(true);
}

void ResManager::PrewarmSyn(PreloadOrders prewarmList, bool needTranslate) {
    if (IsInterceptedByPatch("ResManager", "beforePrewarm", *this, this)) return;
    Prepare(prewarmList, needTranslate);
    Loader().PrewarmSyn(prewarmList);
}

bool ResManager::IsResInCurrentLanguage(std::string_view path) {
    if (IsInterceptedByPatch("ResManager", "IsResInCurrentLanguage", *this, path))
        return Convert<bool>::Unbox(BDHUManager::SaveRt());
    return Translate(path, false).path != path;
}

String ResManager::LocalizedPath(std::string_view path) const { return Translate(path, false).path; }

String ResManager::GetBundlePathFromAsset(std::string_view assetPath) {
    HOT_PATCH(ResManager, GetBundlePathFromAsset, assetPath);
    ResLoaderBundle* bundles = BundleLoader();
    if (bundles == nullptr) return nullptr;
    const Address address = Translate(assetPath, IsGuideFile(assetPath, ResType::Other));
    return bundles->GetBundleName(address.path, ResType::Other, address.isGuideFile);
}

bool ResManager::IsGuideFile(std::string_view path, ResType resType) {
    return !path.empty() && SplitPackageController::HasGuideFiles() &&
           SplitPackageController::IsGuideFile(ResLoaderEditor::GetFinalPath(path, nullptr, resType));
}

bool ResManager::IsGuideFile(std::string_view path, const Class& type) {
    return !path.empty() && SplitPackageController::HasGuideFiles() &&
           SplitPackageController::IsGuideFile(ResLoaderEditor::GetFinalPath(path, &type, ResType::AssetBundle));
}

void ResManager::OnAtlasRequested(std::string_view atlas, const ProvideAtlas& callback) {
    if (IsInterceptedByPatch("ResManager", "beforeOnAtlasRequested", *this, atlas)) return;
    if (_resloader != nullptr) _resloader->OnAtlasRequested(atlas, callback);
}

void ResManager::AddBuildInMaterial(std::string_view key, engine::Material& material) {
    HOT_PATCH(ResManager, AddBuildInMaterial, key, material);
    if (!_buildInMaterilDic.Contains(key)) _buildInMaterilDic.Add(key, Shared(&material));
}

engine::Material& ResManager::GetBuildInMaterial(std::string_view key) const { return *_buildInMaterilDic.Get(key); }

}  // namespace rail
