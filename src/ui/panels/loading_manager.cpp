/*
 * Opens and closes the loading screen and merges the progress of several sources into one number.
 * OpenLoading protects the screen's bundles, shows a cached or new panel, pauses the game and
 * plays the opening animation; CloseLoading resumes the game and plays the closing one, after
 * which the panel is hidden and the bundles are given up. Both store their callback and flags
 * before calling Play, since Play may complete at once. In between, SetLoadingPercent collects one
 * value per source, and opening or closing clears them.
 */
#include "ui/panels/loading_manager.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/canvas.h"
#include "resources/loading/res_manager.h"
#include "resources/lod/lod_asset_load_manager.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/ui_manager.h"

namespace rail::ui {

namespace {

// Lets a function-local static be set up in one step: the constructor fills in the load info once,
// and later calls return the same object, so a source keeps one identity in the progress map.
struct NamedSource {
    explicit NamedSource(std::string_view name) {
        info.SetLoadInfo(name, {.unload = SceneUnloadOptions::UnloadAllEmbeddedSceneObjects});
    }
    SceneInfo info;
};

}  // namespace

SceneInfo& LoadingManager::DEFUALT_SCENE_INFO() {
    static NamedSource source("Lua默认");
    return source.info;
}

SceneInfo& LoadingManager::MAIN_SCENE_INFO() {
    static NamedSource source("Main界面占位符");
    return source.info;
}

// The stored callbacks are dropped without being run.
void LoadingManager::Destroy() {
    HOT_PATCH(LoadingManager, Destroy);
    if (_loading) _loading->Clear();
    _loading = nullptr;
    _loadingCacheDic.Clear();
    _loadingInitAniCompleteFunc = _loadingCloseCallBack = nullptr;
    ManagerBase::Destroy();
}

void LoadingManager::OpenLoading(const String& loadingPath, const String& initParams, Callback loadingInitAniCallBack,
                                 const String& text) {
    HOT_PATCH(LoadingManager, OpenLoading, loadingPath, initParams, loadingInitAniCallBack, text);
    // Comes before the panel is created, so the bundles are already on the list when the panel
    // loads from them.
    KeepBundles(true);
    loadingPercent = 0;
    isShowPercentBar = false;
    loadingText = text;
    // May be null if the panel can't be created. The screen then still counts as open and the game
    // is paused, but Play finds nothing to animate and runs the callback at once.
    const Ref<LuaBehaviour> panel =
        FindOrCreatePanel(loadingPath.IsNullOrEmpty() ? GameSetting::Instance().loadingPath : loadingPath);
    if (_loading && _loading != panel) _loading->SetActive(false);  // nothing else would hide it
    _loading = panel;
    if (panel) {
        if (_loadingCamera) _loadingCamera->Owner().SetActive(true);
        // Drawn last among its siblings, and so on top of other panels on the loading canvas.
        panel->GetTransform().SetAsLastSibling();
        panel->SetActive(true);
        panel->Deserialize(initParams);
    }
    Pause(true);
    isLoadingInitAniFinish = false;
    isLoading = true;
    _loadingInitAniCompleteFunc = std::move(loadingInitAniCallBack);
    // Progress left from an earlier opening would otherwise enter the new mean.
    _loadingInfoDic.Clear();
    autoCloseLoading = true;
    Play("Init", &LoadingManager::LoadingOpenCallBack);
}

LuaBehaviour* LoadingManager::FindOrCreatePanel(const String& path) {
    // A cached reference can be empty because its panel has been destroyed; the panel is then
    // created again and replaces the entry.
    if (const Ref<LuaBehaviour>* cached = _loadingCacheDic.Find(path); cached != nullptr && *cached)
        return cached->Get();
    auto& panels = _cbus->Get<UIManager>();
    engine::Transform& canvas = panels.LoadingCanvas();
    LuaBehaviour* panel = panels.InstantiateNewUI(path, true);
    if (panel == nullptr) return nullptr;
    engine::Transform& transform = panel->GetTransform();
    transform.SetParent(&canvas);
    transform.SetLocalPosition({});
    transform.SetLocalScale({1, 1, 1});
    _loadingCacheDic.Set(path, panel);
    // Keeps the canvas's camera so that opening can switch it on and closing can switch it off. It
    // stays null if the canvas component is missing, and both places check for that.
    if (const auto* settings = canvas.GetComponent<engine::Canvas>()) _loadingCamera = settings->worldCamera;
    return panel;
}

void LoadingManager::Play(const String& state, void (LoadingManager::*onComplete)()) {
    if (!_loading || !_loading->CanPlayAnim(state)) return (this->*onComplete)();
    // The animation may end after the manager is gone, so the lambda holds a Ref and checks it
    // before the call.
    _loading->PlayAnim(state, [manager = Ref(this), onComplete] {
        if (manager) (manager.Get()->*onComplete)();
    });
}

void LoadingManager::LoadingOpenCallBack() {
    isLoadingInitAniFinish = true;
    // The member is emptied before the call, so a callback that opens the screen again can store a
    // new one without it being wiped afterwards, and none runs twice.
    if (const Callback callback = std::exchange(_loadingInitAniCompleteFunc, nullptr)) callback();
}

void LoadingManager::CloseLoading(Callback callback) {
    HOT_PATCH(LoadingManager, CloseLoading, callback);
    if (!isLoading) return;
    _loadingInfoDic.Clear();
    // Cleared before the animation, so a second CloseLoading during it returns early and its
    // callback is dropped.
    isLoading = false;
    _loadingCloseCallBack = std::move(callback);
    Pause(false);
    // Without a playable animation the whole closing step, callback included, runs inside this
    // call and therefore before the broadcast.
    Play("complete", &LoadingManager::LoadingCloseCallBack);
    _cbus->Get<EventManager>().Broadcast(Events::CloseLoading);
}

void LoadingManager::LoadingCloseCallBack() {
    if (_loadingCamera) _loadingCamera->Owner().SetActive(false);
    _loadingInfoDic.Clear();
    if (_loading) _loading->SetActive(false);
    if (_loading && !UIManager::default_keepResOnClose) _loading->ReleaseRes();
    if (const Callback callback = std::exchange(_loadingCloseCallBack, nullptr)) callback();
    if (!isLoading) KeepBundles(false);  // the callback may have opened the screen again
}

// The mean is taken over the sources known so far, and the maximum stops the bar from going back.
// One source at 0.8 shows 0.8; a second one joining at 0 lowers the mean to 0.4, but 0.8 stays
// until the mean passes it.
void LoadingManager::SetLoadingPercent(SceneInfo& sceneInfo, float targetPercent) {
    HOT_PATCH(LoadingManager, SetLoadingPercent, sceneInfo, targetPercent);
    const bool isNew = !_loadingInfoDic.Contains(sceneInfo);
    _loadingInfoDic.Set(sceneInfo, targetPercent);
    // Must follow the Set above and precede the sum: the scenery then counts as a source at 0 from
    // the map's first report, and the map alone can't fill the bar.
    if (isNew) AddAccompanyInfo(sceneInfo);
    float sum = 0;
    for (const auto& [source, progress] : _loadingInfoDic) sum += progress;
    loadingPercent = std::max(loadingPercent, sum / static_cast<float>(_loadingInfoDic.Size()));
}

// A train map that loads in slices isn't done until its scenery is.
void LoadingManager::AddAccompanyInfo(const SceneInfo& sceneInfo) {
    if (sceneInfo.SceneName != TrainScenes::TRAIN_MAP_SCENE_NAME() || !GameSetting::Instance().IsUseTrainMap2()) return;
    const auto* scenery = _cbus->Find<LodAssetLoadManager>();
    if (scenery != nullptr && !_loadingInfoDic.Contains(scenery->LoadingSource()))
        _loadingInfoDic.Set(scenery->LoadingSource(), 0);
}

// The percentage isn't recomputed here; the smaller set of sources takes effect at the next
// SetLoadingPercent.
void LoadingManager::RemoveSceneInfo(const SceneInfo& sceneInfo) {
    HOT_PATCH(LoadingManager, RemoveSceneInfo, sceneInfo);
    _loadingInfoDic.Erase(sceneInfo);
}

// The pause is registered under this manager as its owner.
void LoadingManager::Pause(bool isPause) {
    HOT_PATCH(LoadingManager, Pause, isPause);
    OEF::Instance().pauses.Set(*this, isPause);
}

std::span<const String> LoadingManager::GCWhiteAry() {
    static const String bundles[] = {
        "shader/spine.asset",
        "ui/font.asset",
        "ui/font/originpack.asset",
        "ui/loading/loading.asset",
        "originpack/ui/loading.asset",
        "originpack/ui/loading/ui_jiazai.asset",
        "originpack/ui/loading/ui_jiazai_shuzi.asset",
        "sound/ui/loading.asset",
        "ui/loading.asset",
        "ui/loading/black_tip.asset",
        "ui/loading/blacktip.asset",
        "ui/dialog/back.asset",
        "ui/dialog/cg.asset",
        "ui/uieffect/ui_jiazai.asset",
        "ui/uieffect/ui_jiazai_shuzi.asset",
    };
    return bundles;
}

// The tag's list is cleared first in both cases, so opening twice in a row replaces the entries,
// and a call with false leaves none under this tag.
void LoadingManager::KeepBundles(bool areKept) const {
    constexpr std::string_view tag = "#Loading";
    IResLoader* loader = _cbus->Get<ResManager>().resloader();
    if (loader == nullptr) return;
    loader->ClearWhiteList(tag);
    if (areKept) loader->SetWhiteList(GCWhiteAry(), tag);
}

}  // namespace rail::ui
