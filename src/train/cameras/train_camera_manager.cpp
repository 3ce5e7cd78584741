/*
 * Keeps one camera object per type, switches between them, and gives them post-processing
 * profiles. CameraTypeSettings registers its object on waking and removes it on destruction. A
 * change for a type without a camera is queued, and AddCamera applies it once the camera arrives.
 * `curCameraType` may therefore name a camera that is not there yet, and the calls that act on the
 * open camera must cope with null.
 */
#include "train/cameras/train_camera_manager.h"

#include <algorithm>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "resources/effects/vj_uber.h"
#include "resources/loading/held_assets.h"
#include "resources/lod/free_camera.h"
#include "train/cameras/touch_camera.h"
#include "train/world/home_peers.h"

namespace rail::train {

namespace {

// Passes null through, so callers can chain it to a lookup and test only the result.
template <class T>
T* ControllerOn(const engine::GameObject* camera) {
    return camera == nullptr ? nullptr : camera->GetComponent<T>();
}

// The FreeCamera sits on the parent of the camera's object, so a camera without a parent has no
// rig.
FreeCamera* RigOf(const engine::GameObject* camera) {
    const engine::Transform* rig = camera == nullptr ? nullptr : camera->GetTransform().Parent();
    return rig == nullptr ? nullptr : rig->GetComponent<FreeCamera>();
}

// Gives null without a bus, so a camera object can wake or be destroyed when there is none.
TrainCameraManager* FindCameraManager() {
    return CBus::HasInstance() ? CBus::Instance().Find<TrainCameraManager>() : nullptr;
}

}  // namespace

void TrainCameraManager::Clear() {
    HOT_PATCH(TrainCameraManager, Clear);
    ManagerBase::Clear();
    // The held profiles are not dropped here; they stay recorded until UnloadPost, which Destroy
    // calls.
    camsDic.clear();
    cameraPostRequset.clear();
}

void TrainCameraManager::Destroy() {
    HOT_PATCH(TrainCameraManager, Destroy);
    UnloadPost();
    ManagerBase::Destroy();
}

void TrainCameraManager::AddCamera(enCameraType type, engine::GameObject& cam) {
    HOT_PATCH(TrainCameraManager, AddCamera, type, cam);
    // `second` is true only for a type that had no entry, so replacing a registered camera leaves
    // the queue alone.
    if (camsDic.insert_or_assign(type, cam).second) CheckRequset(type, cam);
}

void TrainCameraManager::RemoveCamera(enCameraType type) {
    HOT_PATCH(TrainCameraManager, RemoveCamera, type);
    camsDic.erase(type);
}

void TrainCameraManager::OpenCamera(enCameraType type) {
    HOT_PATCH(TrainCameraManager, OpenCamera, type);
    if (enCameraLock) return;
    curCameraType = type;
    if (!CheckCameraExsit(type)) {
        // Opening Env before its scene is loaded queues Active for Env and UnActive for World,
        // CoachInner, Store and CoachFactory. The null path leaves their profiles as they are.
        for (int i = 0; i < static_cast<int>(enCameraType::Max); ++i) {
            const auto other = static_cast<enCameraType>(i);
            AddRequest(other, nullptr, other == type ? enCameraActiveSta::Active : enCameraActiveSta::UnActive);
        }
    }
    const auto cameras = camsDic;  // an activation may wake more cameras
    for (const auto& [other, camera] : cameras) {
        if (camera) camera->SetActive(other == type);
    }
}

void TrainCameraManager::AddRequest(enCameraType type, const String& path, enCameraActiveSta active) {
    HOT_PATCH(TrainCameraManager, AddRequest, type, path, active);
    // Only the newest request of the type counts as a repeat. Active, UnActive, Active are all
    // kept, and replaying them in order ends with the camera active.
    const auto latest =
        std::ranges::find(cameraPostRequset.rbegin(), cameraPostRequset.rend(), type, &CameraPostRequset::type);
    if (latest != cameraPostRequset.rend() && latest->postPath == path && latest->active == active) return;
    cameraPostRequset.push_back({.type = type, .postPath = path, .active = active});
}

void TrainCameraManager::CheckRequset(enCameraType type, engine::GameObject& cam) {
    const bool hasEffect = cam.GetComponent<VJUBer>() != nullptr;
    // A request with a profile stays queued until the type's camera has a VJUBer to take it; one
    // without a path needs no effect.
    const auto isDue = [&](const CameraPostRequset& request) {
        return request.type == type && (request.postPath.IsNull() || hasEffect);
    };
    // The due requests leave the queue before the first is applied, because SetActive can wake a
    // camera that registers itself and so comes back here. Copying keeps their order, so the
    // latest one wins.
    std::vector<CameraPostRequset> due;
    std::ranges::copy_if(cameraPostRequset, std::back_inserter(due), isDue);
    std::erase_if(cameraPostRequset, isDue);
    for (const CameraPostRequset& request : due) {
        if (!request.postPath.IsNull()) SetProfile(type, cam, request.postPath);
        if (request.active != enCameraActiveSta::None) cam.SetActive(request.active == enCameraActiveSta::Active);
    }
}

void TrainCameraManager::SetPostProcessing(enCameraType type, const String& path) {
    HOT_PATCH(TrainCameraManager, SetPostProcessing, type, path);
    UnloadPost();
    if (engine::GameObject* camera = GetCameraObj(type)) {
        SetProfile(type, *camera, path);
    } else {
        // `active` stays None, so applying this later sets the profile without switching the
        // camera on or off.
        cameraPostRequset.push_back({.type = type, .postPath = path});
    }
}

void TrainCameraManager::SetProfile(enCameraType type, engine::GameObject& cam, const String& path) {
    auto* effect = cam.GetComponent<VJUBer>();
    if (effect == nullptr) return;
    // `extract` gives an empty node if the type holds no profile, and then there is nothing to
    // release. Otherwise the old entry is gone before the new path is recorded, which keeps one
    // held profile per type.
    if (const auto held = camsPPPathDic.extract(type)) ReleaseAsset(held.mapped(), *this);
    effect->SetProfile(LoadAsset<engine::PostProfile>(path, *this));
    camsPPPathDic[type] = path;
}

void TrainCameraManager::UnloadPost() {
    HOT_PATCH(TrainCameraManager, UnloadPost);
    for (const auto& [type, path] : camsPPPathDic) ReleaseAsset(path, *this);
    // Each entry stands for one load. Emptying the map keeps a second call from releasing the same
    // profiles again.
    camsPPPathDic.clear();
}

void TrainCameraManager::SetCurCameraIgnoreUI(bool isIgnore) {
    HOT_PATCH(TrainCameraManager, SetCurCameraIgnoreUI, isIgnore);
    // Generic because the three controllers are different classes that share only the name of this
    // member.
    const auto set = [&](auto* controller) {
        if (controller != nullptr) controller->ignoreUI = isIgnore;
    };
    if (curCameraType == enCameraType::World) set(RigOf(GetCurCamera()));
    if (curCameraType == enCameraType::Env) set(ControllerOn<TouchCamera>(GetCurCamera()));
    if (curCameraType == enCameraType::CoachInner) set(ControllerOn<InnerCamera>(GetCurCamera()));
}

void TrainCameraManager::SetCameraDragEnable(enCameraType type, bool enabled) {
    HOT_PATCH(TrainCameraManager, SetCameraDragEnable, type, enabled);
    // The open camera's type decides which kind of controller is looked for, while `type` decides
    // on which object. If that object lacks the controller, nothing happens.
    switch (curCameraType) {
        case enCameraType::Env:
        case enCameraType::CoachFactory:
            if (auto* controller = ControllerOn<TouchCamera>(ChosenOrCurrent(type))) controller->canDrag = enabled;
            break;
        case enCameraType::CoachInner:
        case enCameraType::Store:
        case enCameraType::Passenger:
            // `isLock` has the opposite sense: enabling the drag clears it.
            if (auto* controller = ControllerOn<InnerCamera>(ChosenOrCurrent(type))) controller->isLock = !enabled;
            break;
        default: break;
    }
}

void TrainCameraManager::SetCameraClickObjEnable(enCameraType type, bool enabled) {
    HOT_PATCH(TrainCameraManager, SetCameraClickObjEnable, type, enabled);
    // Clicks on objects depend on the camera's raycaster, so this works for any type and leaves
    // dragging as it is.
    if (auto* raycaster = ControllerOn<engine::PhysicsRaycaster>(ChosenOrCurrent(type))) raycaster->SetEnabled(enabled);
}

bool TrainCameraManager::IsCurCameraMoving() const {
    const engine::GameObject* camera = GetCurCamera();
    if (curCameraType == enCameraType::World) {
        const FreeCamera* rig = RigOf(camera);
        return rig != nullptr && rig->IsMoving();
    }
    if (curCameraType == enCameraType::Env) {
        const auto* controller = ControllerOn<TouchCamera>(camera);
        return controller != nullptr && controller->isDrag;
    }
    // Types other than World, Env and CoachInner report false, even if their camera has an
    // InnerCamera.
    const auto* controller = ControllerOn<InnerCamera>(camera);
    return curCameraType == enCameraType::CoachInner && controller != nullptr && controller->IsMoving();
}

engine::GameObject* TrainCameraManager::GetCameraObj(enCameraType type) const {
    const auto found = camsDic.find(type);
    // Null can also mean an entry whose object is gone, so CheckCameraExsit may be true where this
    // gives null.
    return found == camsDic.end() ? nullptr : found->second.Get();
}

engine::Camera* TrainCameraManager::GetCamera(enCameraType type) const {
    return ControllerOn<engine::Camera>(GetCameraObj(type));
}

engine::GameObject* TrainCameraManager::ChosenOrCurrent(enCameraType type) const {
    return GetCameraObj(CheckCameraExsit(type) ? type : curCameraType);
}

void CameraTypeSettings::Awake() {
    if (TrainCameraManager* cameras = FindCameraManager()) cameras->AddCamera(cameraType, Owner());
}

void CameraTypeSettings::OnDestroy() {
    TrainCameraManager* cameras = FindCameraManager();
    if (cameras == nullptr) return;
    // The next scene's camera of this type may be registered already.
    const engine::GameObject* registered = cameras->GetCameraObj(cameraType);
    // A null means there is no entry or its object is gone; removing is right for both, as erasing
    // an absent type does nothing.
    if (registered == nullptr || registered == &Owner()) cameras->RemoveCamera(cameraType);
}

}  // namespace rail::train
