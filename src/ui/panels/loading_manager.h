#pragma once

#include <functional>
#include <span>

#include "base/containers/ordered_map.h"
#include "core/bus/peers.h"
#include "resources/scenes/scene_info.h"

namespace rail::ui {

class LuaBehaviour;

// The loading screen: a panel that outlives scenes, and shows the mean progress of everything that reports to it. The
// game is paused while it is open. If the panel or its animation is missing, the callbacks run at once.
class LoadingManager : public LoadingScreen {
public:
    using Callback = std::function<void()>;

    // Sources of progress that are no scene: the scripts, and a placeholder for the main interface.
    static SceneInfo& DEFUALT_SCENE_INFO();
    static SceneInfo& MAIN_SCENE_INFO();
    static std::span<const String> GCWhiteAry();  // the screen's own bundles, which must survive the change behind it

    void Destroy() override;

    // An empty path selects the default screen. The callback runs when the panel's "Init" animation ends.
    void OpenLoading(const String& loadingPath, const String& initParams, Callback loadingInitAniCallBack,
                     const String& text);
    void CloseLoading(Callback callback);  // calls back after the "complete" animation; ignored while closed
    void SetLoadingPercent(float targetPercent) { SetLoadingPercent(DEFUALT_SCENE_INFO(), targetPercent); }
    void SetLoadingPercent(SceneInfo& sceneInfo, float targetPercent) override;
    void RemoveSceneInfo(const SceneInfo& sceneInfo);
    void Pause(bool isPause);

    bool isLoading = false;  // false from the start of the closing animation
    bool isLoadingInitAniFinish = false;

    // For the panel's script.
    float loadingPercent = 0;  // 0 to 1; never falls while the screen is open
    bool isShowPercentBar = false;
    String loadingText;
    bool autoCloseLoading = true;

private:
    LuaBehaviour* FindOrCreatePanel(const String& path);
    void Play(const String& state, void (LoadingManager::*onComplete)());
    void LoadingOpenCallBack();
    void LoadingCloseCallBack();
    void AddAccompanyInfo(const SceneInfo& sceneInfo);
    void KeepBundles(bool areKept) const;

    OrderedMap<String, Ref<LuaBehaviour>> _loadingCacheDic;
    Ref<LuaBehaviour> _loading;
    Ref<engine::Camera> _loadingCamera;
    OrderedMap<Ref<const SceneInfo>, float> _loadingInfoDic;  // each source's progress
    Callback _loadingInitAniCompleteFunc;
    Callback _loadingCloseCallBack;
};

}  // namespace rail::ui
