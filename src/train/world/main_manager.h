#pragma once

#include <cstdint>
#include <functional>

#include "core/bus/peers.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "engine/tween/tween.h"

namespace rail::train {

// Shows one more scene inside the main scene: the train map, the home or the coach factory.
class MainManager : public TrainScenes {
public:
    static bool isSliceLoad();  // whether the train map streams its terrain

    void Start();

    // Switches the inner scene after `delayPer` fixed steps. "TrainMap" means whichever train map is in use. `sta` is
    // ignored. A scene that is already shown doesn't load again; the callback is kept, but the next request drops it.
    void SetTrainMode(bool sta, const String& scene, std::int32_t delayPer, std::function<void()> sceneLoadCallback);
    // The same without those rules or a callback. Unless `isAdd`, it replaces the main scene too.
    void DelayLoading(const String& scene, std::int32_t delayPer, bool isAdd);
    void DelayLoadScene(String scene, bool isAdd);  // switches now
    void UnloadLastScene(const String& scene);
    // Fades the scan lines in or out over `time` frames.
    void SetTrainViewFilter(float time, bool status);
    bool IsShown(const String& scene) const;  // perhaps only until a delayed switch

    void CantPauseUpdate();
    void AfterSceneLoaded(engine::Scene& scene, engine::LoadMode mode);
    void AfterSceneUnloaded(engine::Scene& scene);
    void OnTrainMapLoaded() override;
    void SetBgSceneName(const String& scene) override;

    Ref<engine::GameObject> cam;  // the environment camera
    bool cameraTween = false;     // an animation is moving it
    String curSceneName = "";     // shown or loading
    String readyLoadScene;        // waiting for its delay

private:
    void SwitchAfter(const String& scene, std::int32_t delayPer, bool isAdd);
    void ForgetSwitch();
    void RequestScene(const String& scene, bool isAdd);
    void RunLoadCallback();

    std::function<void()> luaAfterSceneLoad;
    Shared<engine::Tween> tween;
    std::int32_t curDelayLoadingTime = 0;
    std::int32_t changeSceneEffectPre = 0;
    bool isAddScene = true;
    bool _watchesUnloads = false;
    bool _isAwaitingScene = false;  // `curSceneName` is being added and hasn't arrived
};

// Receives the event with which the environment camera's animation ends.
class CameraTweenCallBack final : public engine::Behaviour {
public:
    void CameraAniCallBack();
};

}  // namespace rail::train
