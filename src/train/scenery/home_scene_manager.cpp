/*
 * Owns the landscape group outside the home and the sky material of the current road section.
 * InitEnvironment builds a group under `sceneTran`, and Update then passes the player train's
 * speed on to it and moves it. The sky and fog are set separately by LoadOutSceneEffect. Clear
 * gives back both the group and the sky.
 */
#include "train/scenery/home_scene_manager.h"

#include <utility>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/render/render_settings.h"
#include "resources/loading/held_assets.h"
#include "train/environment/train_envir_param_manager.h"
#include "train/scenery/time_line.h"
#include "train/world/home_peers.h"
#include "train/world/player_train.h"

namespace rail::train {

void HomeSceneManager::InitParams() {
    HOT_PATCH(HomeSceneManager, InitParams);
    OEF::Instance().Add(*this, {"HomeSceneManager.Update", [this] { Update(); }});
}

void HomeSceneManager::Clear() {
    HOT_PATCH(HomeSceneManager, Clear);
    RecycleGroup();
    UnLoadSkyBox();
    sceneTran = nullptr;
    ManagerBase::Clear();
}

void HomeSceneManager::InitEnvironment(std::int32_t id, bool isActive) {
    HOT_PATCH(HomeSceneManager, InitEnvironment, id, isActive);
    if (!sceneTran) return;
    // The span has to be set before LoadGroup, which reads it from this manager to know how far to
    // fill the layers.
    trainLeftX = 0;
    trainRightX = _cbus->Get<HomeExtent>().GetTotalRoomSize();
    RecycleGroup();
    group = _cbus->GetFactory("HomeTrainSceneGroupFactory")->Produce<HomeTrainSceneGroup>(id);
    _groupRoot = sceneTran;
    try {
        group->LoadGroup();
    } catch (...) {
        // LoadGroup can throw with some layers already built. Recycling the group leaves `group`
        // null, so Update doesn't run a half-built landscape.
        RecycleGroup();
        throw;
    }
    ActiveEnviroment(isActive);
}

void HomeSceneManager::RecycleGroup() {
    // Empties `group` before recycling, so a second call does nothing.
    if (const auto old = std::exchange(group, nullptr)) old->Recycle();
}

void HomeSceneManager::ActiveEnviroment(bool isActive) {
    HOT_PATCH(HomeSceneManager, ActiveEnviroment, isActive);
    if (!group) return;
    // Recording the speed here as well keeps the next UpdateSpeed from seeing a change and
    // applying it again.
    if (isActive) group->ResetSpeed(recordSpeed = PlayerTrainSpeed());
    group->isActive = isActive;
}

void HomeSceneManager::TweenStopScene(float time) {
    HOT_PATCH(HomeSceneManager, TweenStopScene, time);
    // Leaves `recordSpeed` alone, so the landscape stays stopped until the train's speed changes
    // or the group is activated again.
    if (group) group->TweenStopSpeed(time);
}

void HomeSceneManager::ShowOutScene(bool isShow) {
    HOT_PATCH(HomeSceneManager, ShowOutScene, isShow);
    if (sceneTran) sceneTran->Owner().SetActive(isShow);
}

void HomeSceneManager::Update() {
    HOT_PATCH(HomeSceneManager, Update);
    if (group && !_groupRoot) RecycleGroup();  // its objects were unloaded with the home
    // While the landscape is hidden `recordSpeed` isn't updated either, so a change of speed is
    // noticed once it is shown again.
    if (!group || !_groupRoot->Owner().IsActiveSelf()) return;
    UpdateSpeed();
    group->Update();
}

void HomeSceneManager::UpdateSpeed() {
    HOT_PATCH(HomeSceneManager, UpdateSpeed);
    const float speed = PlayerTrainSpeed();
    // Passes on changes only. Doing so every frame would cancel a stop that is under way.
    if (std::exchange(recordSpeed, speed) != speed) group->ChangeSpeed(speed);
}

void HomeSceneManager::LoadOutSceneEffect(std::int32_t id) {
    HOT_PATCH(HomeSceneManager, LoadOutSceneEffect, id);
    UnLoadSkyBox();
    if (id < 1) return;
    const auto& section = _cbus->GetFactory("TrainRoadMsgFactory")->GetCA<TrainRoadMsgCA>(id);
    // Kept because UnLoadSkyBox releases the material by its path.
    skyBoxPath = section.skyBoxPath;
    // If the material can't be loaded, the render settings keep the sky they had.
    if (const auto sky = LoadAsset<engine::Material>(skyBoxPath, *this)) engine::RenderSettings::Get().skybox = sky;
    ApplySectionFog(section);
    TimeLine::KeepLooksInFront();
}

void HomeSceneManager::UnLoadSkyBox() {
    HOT_PATCH(HomeSceneManager, UnLoadSkyBox);
    // Clears the path as it releases, so the same sky isn't given back twice.
    ReleaseAsset(std::exchange(skyBoxPath, {}), *this);
}

}  // namespace rail::train
