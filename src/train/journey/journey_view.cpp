/*
 * Manages what the player sees of the journey: the map's effect objects, the camera and the skins
 * of trains and events. InitBase takes the scene objects and notes where each belongs, and
 * TakeMapObjectsOff uses those notes to put them back. The effect switches work on the objects
 * stored by InitBase and go through SetObjActive, which tolerates missing ones. The camera
 * settings look up the camera node again on each call through FindMainCamera, so they need the
 * FreeCamera found by InitBase.
 */
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/render/camera.h"
#include "engine/scene/scene_manager.h"
#include "records/train_camera_config_ca.h"
#include "records/train_camera_list_fvo.h"
#include "resources/effects/vj_uber.h"
#include "resources/lod/free_camera.h"
#include "train/coaches/display_train_ctrl.h"
#include "train/coaches/inner_train_ctrl.h"
#include "train/events/event_ctrl.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

using engine::Camera;
using engine::GameObject;
using engine::Transform;

void InternalTrainManager::InitBase(GameObject* go_brakeEffect, GameObject* goSpeedEffect, GameObject* goSpeedHide,
                                    Transform* tranCamera, GameObject* goCar, GameObject* goLightingEffect) {
    HOT_PATCH(InternalTrainManager, InitBase, go_brakeEffect, goSpeedEffect, goSpeedHide, tranCamera, goCar,
              goLightingEffect);
    GoBrakeEffect = go_brakeEffect;
    GoSpeedEffect = goSpeedEffect;
    GoSpeedHide = goSpeedHide;
    GoLightingEffect = goLightingEffect;
    TranCamera = tranCamera;
    GameObject* rig = tranCamera != nullptr ? &tranCamera->Owner() : nullptr;
    // A second call replaces the notes, so objects of an earlier map are no longer put back.
    _mapObjects.clear();
    for (const GameObject* object : {go_brakeEffect, goSpeedEffect, goSpeedHide, goLightingEffect, rig}) {
        if (object == nullptr) continue;
        Transform& node = object->GetTransform();
        // Parent and scene are read now, while the objects are still in their original places.
        _mapObjects.push_back({.object = node, .parent = node.Parent(), .scene = object->GetScene()});
    }
    // The effects work without a camera, but everything below needs its rig.
    if (rig == nullptr) return;

    rig->SetActive(true);
    FreeCamera = rig->GetComponent<rail::FreeCamera>();
    // Inactive children are included, so a camera that is switched off at this moment is still
    // found.
    Camera* camera = rig->GetComponentInChildren<Camera>(engine::Inactive::Include);
    rushView.MainCamera = camera;
    rushView.PostProcessVol = camera != nullptr ? camera->GetComponent<VJUBer>() : nullptr;
    MainCameraTransform = camera != nullptr ? &camera->GetTransform() : nullptr;
}

// Puts the map's objects that now hang under `model` back under their recorded parents, so they
// don't share whatever happens to the model next. Outside the train map it does nothing.
void InternalTrainManager::TakeMapObjectsOff(const Transform& model) const {
    if (!IsInTrainMap) return;
    for (const MapObject& lent : _mapObjects) {
        // Skips objects that are gone, that hang elsewhere, or whose scene has been unloaded and
        // can't take them back.
        if (!lent.object || !lent.object->IsChildOf(model) || !lent.scene || !lent.scene->IsLoaded()) continue;
        lent.object->SetParent(lent.parent.Get());
        // An object without a parent, because it had none or because that parent is gone, has
        // nothing to tie it to its scene, so it is moved to the recorded one.
        if (lent.object->Parent() == nullptr)
            engine::SceneManager::Get().MoveToScene(lent.object->Owner(), *lent.scene);
    }
}

// The trains' controllers and the event controller must exist by now, since the loaders called
// here use them without a check.
void InternalTrainManager::InitAllSkin() {
    HOT_PATCH(InternalTrainManager, InitAllSkin);
    InitTrainSkin();
    InitDisplayTrainSkin();
    InitPolluteSkin();
    InitDungeonSkin();
    InitResidentSkin();
    InitAllBoxSkin();
}

void InternalTrainManager::InitTrainSkin() { InnerTrainCtrl->LoadTrainsSkin(); }
void InternalTrainManager::InitDisplayTrainSkin() { DisplayTrainCtrl->LoadTrainsSkin(); }
void InternalTrainManager::InitPolluteSkin() { EventCtrl->PolluteClickEventCtrl.LoadAll(); }
void InternalTrainManager::InitDungeonSkin() { EventCtrl->DungeonClickEventCtrl.LoadAll(); }
void InternalTrainManager::InitResidentSkin() { EventCtrl->ResidentClickLevelCtrl.LoadAll(); }
void InternalTrainManager::InitAllBoxSkin() { EventCtrl->BoxCtrl.LoadAllBox(); }

void InternalTrainManager::ClearAllSkin() {
    HOT_PATCH(InternalTrainManager, ClearAllSkin);
    // Without an event controller nothing is cleared, not even the coaches' skins.
    if (!EventCtrl) return;
    ClearTrainSkin();
    ClearDisplayTrainSkin();
    ClearPolluteSkin();
    ClearDungeonSkin();
    ClearResidentSkin();
    ClearAllBoxSkin();
}

void InternalTrainManager::ClearTrainSkin() {
    if (InnerTrainCtrl) InnerTrainCtrl->ClearSkin();
}

void InternalTrainManager::ClearDisplayTrainSkin() { DisplayTrainCtrl->ClearSkin(); }
void InternalTrainManager::ClearPolluteSkin() { EventCtrl->PolluteClickEventCtrl.ClearSkin(); }
void InternalTrainManager::ClearDungeonSkin() { EventCtrl->DungeonClickEventCtrl.ClearSkin(); }
void InternalTrainManager::ClearResidentSkin() { EventCtrl->ResidentClickLevelCtrl.ClearSkin(); }
void InternalTrainManager::ClearAllBoxSkin() { EventCtrl->BoxCtrl.ClearAllBoxSkin(); }

// Compares the object's own flag, not whether its parents are active, and leaves an object alone
// if the flag already matches.
void InternalTrainManager::SetObjActive(GameObject* obj, bool sta) {
    if (obj != nullptr && obj->IsActiveSelf() != sta) obj->SetActive(sta);
}

// The scripts may show these two effects themselves. Switching off always reaches the scene's objects.
void InternalTrainManager::SetSpeedEffect(bool sta) {
    HOT_PATCH(InternalTrainManager, SetSpeedEffect, sta);
    // `sta` is tested last so that the scripts are called for switching off too. If they return
    // true for switching on, they have taken over and the scene's objects stay untouched. For
    // switching off their answer doesn't matter.
    if (Lua().SetSpeedEffect && Lua().SetSpeedEffect(sta) && sta) return;
    SetObjActive(GoSpeedEffect.Get(), sta);
    // This object is the opposite of the effect: it is visible exactly while the effect is off.
    SetObjActive(GoSpeedHide.Get(), !sta);
}

void InternalTrainManager::SetBrakeEffect(bool sta) {
    HOT_PATCH(InternalTrainManager, SetBrakeEffect, sta);
    if (Lua().SetBreakEffect && Lua().SetBreakEffect(sta) && sta) return;
    SetObjActive(GoBrakeEffect.Get(), sta);
}

void InternalTrainManager::SetLightingEffect(bool sta) {
    HOT_PATCH(InternalTrainManager, SetLightingEffect, sta);
    SetObjActive(GoLightingEffect.Get(), sta);
}

void InternalTrainManager::SetSpotLightActive(bool isActive) {
    HOT_PATCH(InternalTrainManager, SetSpotLightActive, isActive);
    // The spot light belongs to the inner train, so without that train there is nothing to switch.
    if (InnerTrainCtrl) SetObjActive(InnerTrainCtrl->SpotLight.Get(), isActive);
}

// Searches by name under the free camera and refreshes MainCameraTransform on the way, which
// becomes null if no such node is found. Without a free camera it returns null and leaves the
// stored transform alone.
Transform* InternalTrainManager::FindMainCamera() {
    if (!FreeCamera) return nullptr;
    MainCameraTransform = FreeCamera->GetTransform().Find("Main_Camera");
    return MainCameraTransform.Get();
}

void InternalTrainManager::SetCameraFar(int far) {
    HOT_PATCH(InternalTrainManager, SetCameraFar, far);
    const Transform* node = FindMainCamera();
    if (node == nullptr) return;
    // The rush view gets the camera found now, in place of the one from InitBase. If the node has
    // no camera, the rush view has none either.
    rushView.MainCamera = node->GetComponent<Camera>();
    if (rushView.MainCamera) rushView.MainCamera->farClipPlane = static_cast<float>(far);
}

void InternalTrainManager::SetProfileIsBloom(bool isBloom) {
    HOT_PATCH(InternalTrainManager, SetProfileIsBloom, isBloom);
    const Transform* node = FindMainCamera();
    // A missing node or component simply leaves the setting unapplied. It isn't stored for a later
    // camera.
    if (auto* effects = node != nullptr ? node->GetComponent<VJUBer>() : nullptr) effects->isEnableBLOOM = isBloom;
}

void InternalTrainManager::SetProfileAntiAliasing(bool isAA) {
    HOT_PATCH(InternalTrainManager, SetProfileAntiAliasing, isAA);
    const Transform* node = FindMainCamera();
    if (auto* camera = node != nullptr ? node->GetComponent<Camera>() : nullptr) camera->allowMSAA = isAA;
}

void InternalTrainManager::SetTrainMapDayTime(float time, float duration) {
    HOT_PATCH(InternalTrainManager, SetTrainMapDayTime, time, duration);
    // Both values are only stored here, so nothing in the scene changes during this call.
    curTime = time;
    dayDuration = duration;
}

// Looks the preset up at each call, so a new cameraIndex takes effect at the next one. The
// reference points into the shared configuration, so don't keep it longer than that.
const TrainCameraListFVO& InternalTrainManager::CameraPreset() const {
    return TrainCameraCA->trainCameraList[cameraIndex];
}

void InternalTrainManager::FaceCamera(Transform& label) const {
    if (!TranCamera || TranCamera->ChildCount() == 0) return;
    // The direction runs from the camera to the label, so the label's forward axis points away
    // from the viewer. With the camera at z 0 and the label at z 10, it looks towards positive z.
    // The position is that of the first child, not of TranCamera itself.
    label.SetRotation(engine::Quaternion::LookRotation(label.Position() - TranCamera->GetChild(0).Position()));
}

}  // namespace rail::train
