/*
 * Carries the train map's loading report from 0 to 1 in a single call: StartLoading posts both
 * values and hands over to LoadOver, which tells TrainScenes. The static state is shared with
 * Update, which acts only during Loading: it finds the map's camera, remembers whether it was
 * active and keeps it on until LoadOver restores that.
 */
#include "resources/lod/lod_asset_load_manager.h"

#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail {

void LodAssetLoadManager::Init() {
    HOT_PATCH(LodAssetLoadManager, Init);
    ManagerBase::Init();
    sceneInfo = EntitiesPool<SceneInfo>::Pop();
    sceneInfo->SetLoadInfo("TrainMapAsset",
                           {.activate = false, .unload = SceneUnloadOptions::UnloadAllEmbeddedSceneObjects});
    _loadingManager = _cbus->Find<LoadingScreen>();
}

void LodAssetLoadManager::InitParams() {
    HOT_PATCH(LodAssetLoadManager, InitParams);
    ManagerBase::InitParams();
    OEF::Instance().Add(*this, {.name = "LodAssetLoadManager.Update", .run = [this] { Update(); }});
}

void LodAssetLoadManager::Update() {
    if (state != LoadState::Loading) return;
    FindCamera();
    if (watchCamera && !watchCamera->IsActiveSelf()) watchCamera->SetActive(true);
}

void LodAssetLoadManager::FindCamera() {
    if (watchCamera) return;
    const engine::Transform* rig = _cbus->Get<TrainView>().CameraRig();
    if (rig == nullptr) {
        watchCamera = engine::GameObject::Find("Main_Camera");
    } else if (rig->ChildCount() > 0) {
        // A rig without children leaves watchCamera empty, so the next update searches again.
        watchCamera = rig->GetChild(0).Owner();
    }
    // Taken before Update can switch the camera on, or LoadOver would restore the forced value.
    if (watchCamera) cameraStats = watchCamera->IsActiveSelf();
}

void LodAssetLoadManager::StartLoading() {
    HOT_PATCH(LodAssetLoadManager, StartLoading);
    if (_loadingManager) _loadingManager->SetLoadingPercent(*sceneInfo, 0);
    state = LoadState::Loaded;
    if (_loadingManager) _loadingManager->SetLoadingPercent(*sceneInfo, 1);
    LoadOver();
}

void LodAssetLoadManager::LoadOver() {
    HOT_PATCH(LodAssetLoadManager, LoadOver);
    firstLoadProcess = false;
    state = LoadState::Loaded;
    if (watchCamera) watchCamera->SetActive(cameraStats);
    _cbus->Get<TrainScenes>().OnTrainMapLoaded();
}

}  // namespace rail
