#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "base/object/ref.h"
#include "core/bus/peers.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"

namespace rail::train {

enum class enCameraType : std::int32_t { World, Env, CoachInner, Store, CoachFactory, Max, Passenger };
enum class enCameraActiveSta : std::int32_t { None, Active, UnActive };

// A change that waits for a camera whose scene isn't loaded yet.
struct CameraPostRequset {
    enCameraType type = enCameraType::World;
    String postPath;  // null keeps the profile
    enCameraActiveSta active = enCameraActiveSta::None;
};

// The cameras of the train's scenes, one per type, of which one is open.
class TrainCameraManager : public TrainCameras {
public:
    void Clear() override;
    void Destroy() override;

    void AddCamera(enCameraType type, engine::GameObject& cam);
    void RemoveCamera(enCameraType type);
    void OpenCamera(enCameraType type);  // activates it and deactivates the others; does nothing while locked
    void SetCameraLock(bool isLock) { enCameraLock = isLock; }
    // Ignores a repeat of the type's latest request.
    void AddRequest(enCameraType type, const String& path, enCameraActiveSta active);

    void SetPostProcessing(enCameraType type, const String& path);  // releases the profiles of all cameras first
    void UnloadPost();

    // These act on the open camera's controller. A `type` that has a camera selects that one instead.
    void SetCurCameraIgnoreUI(bool isIgnore);
    void SetCameraDragEnable(enCameraType type, bool enabled);
    void SetCameraClickObjEnable(enCameraType type, bool enabled);
    bool IsCurCameraMoving() const;

    // Null unless the camera's scene is loaded.
    engine::GameObject* GetCameraObj(enCameraType type) const;
    engine::GameObject* GetCurCamera() const { return GetCameraObj(curCameraType); }
    engine::Camera* GetCamera(enCameraType type) const;
    engine::Camera* WorldCamera() const override { return GetCamera(enCameraType::World); }
    bool CheckCameraExsit(enCameraType type) const { return camsDic.contains(type); }

    std::vector<CameraPostRequset> cameraPostRequset;  // oldest first
    enCameraType curCameraType = enCameraType::World;
    bool enCameraLock = false;

private:
    void CheckRequset(enCameraType type, engine::GameObject& cam);
    void SetProfile(enCameraType type, engine::GameObject& cam, const String& path);
    engine::GameObject* ChosenOrCurrent(enCameraType type) const;

    std::map<enCameraType, Ref<engine::GameObject>> camsDic;
    std::map<enCameraType, String> camsPPPathDic;  // the profiles that are held
};

// Registers its object as the camera of a type for as long as it lives.
class CameraTypeSettings final : public engine::Behaviour {
public:
    enCameraType cameraType = enCameraType::World;

protected:
    void Awake() override;
    void OnDestroy() override;
};

}  // namespace rail::train
