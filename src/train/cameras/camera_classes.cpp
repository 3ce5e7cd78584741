/*
 * Registers the camera enumerations, the camera manager and two camera behaviours under fixed
 * names, so that they can be reached by name at run time. The compiler checks the member pointers
 * but not the strings, so renaming a C++ member leaves its registered name as it was.
 */
#include "base/registry/class_builder.h"
#include "train/cameras/touch_camera.h"
#include "train/cameras/train_camera_manager.h"
#include "train/describe.h"

namespace rail::train {

void DescribeCameras(ClassRegistry& classes) {
    // Max has the value 5 and Passenger 6, so Max is not the highest value here. Reordering the
    // enumeration changes the numbers behind these names.
    classes.AddEnumeration<enCameraType>("oriv.home.enCameraType", {{"World", enCameraType::World},
                                                                    {"Env", enCameraType::Env},
                                                                    {"CoachInner", enCameraType::CoachInner},
                                                                    {"Store", enCameraType::Store},
                                                                    {"CoachFactory", enCameraType::CoachFactory},
                                                                    {"Max", enCameraType::Max},
                                                                    {"Passenger", enCameraType::Passenger}});
    // None is the value for a request that leaves the camera's active state alone.
    classes.AddEnumeration<enCameraActiveSta>("oriv.home.enCameraActiveSta",
                                              {{"None", enCameraActiveSta::None},
                                               {"Active", enCameraActiveSta::Active},
                                               {"UnActive", enCameraActiveSta::UnActive}});
    // The type and the lock are read-only because a bare write to `curCameraType` would not switch
    // any camera; OpenCamera does both. The queue of waiting requests is not registered as a field
    // and is filled through AddRequest, SetPostProcessing and OpenCamera.
    classes.Add<TrainCameraManager, ManagerBase>("oriv.home.TrainCameraManager")
        .ReadOnlyField("curCameraType", &TrainCameraManager::curCameraType)
        .ReadOnlyField("enCameraLock", &TrainCameraManager::enCameraLock)
        .Method("AddCamera", &TrainCameraManager::AddCamera)
        .Method("RemoveCamera", &TrainCameraManager::RemoveCamera)
        .Method("OpenCamera", &TrainCameraManager::OpenCamera)
        .Method("SetCameraLock", &TrainCameraManager::SetCameraLock)
        .Method("AddRequest", &TrainCameraManager::AddRequest)
        .Method("SetPostProcessing", &TrainCameraManager::SetPostProcessing)
        .Method("UnloadPost", &TrainCameraManager::UnloadPost)
        .Method("SetCurCameraIgnoreUI", &TrainCameraManager::SetCurCameraIgnoreUI)
        .Method("SetCameraDragEnable", &TrainCameraManager::SetCameraDragEnable)
        .Method("SetCameraClickObjEnable", &TrainCameraManager::SetCameraClickObjEnable)
        .Method("IsCurCameraMoving", &TrainCameraManager::IsCurCameraMoving)
        .Method("GetCameraObj", &TrainCameraManager::GetCameraObj)
        .Method("GetCurCamera", &TrainCameraManager::GetCurCamera)
        .Method("GetCamera", &TrainCameraManager::GetCamera)
        .Method("CheckCameraExsit", &TrainCameraManager::CheckCameraExsit);
    // Awake reads `cameraType` to register the camera, so a value written later does not move it
    // to another type.
    classes.Add<CameraTypeSettings, engine::Behaviour>("CameraTypeSettings")
        .Field("cameraType", &CameraTypeSettings::cameraType);
    // The limits and the speed are read in each drag step, so a change counts from the next one. A
    // new `_touchCameraPos` moves the camera only when InitPos runs. `isDrag` is read-only, as
    // Update derives it from the pointer.
    classes.Add<TouchCamera, engine::Behaviour>("TouchCamera")
        .Field("touchCamera", &TouchCamera::touchCamera)
        .Field("_touchCameraPos", &TouchCamera::_touchCameraPos)
        .Field("_leftx", &TouchCamera::_leftx)
        .Field("_rightx", &TouchCamera::_rightx)
        .Field("speed", &TouchCamera::speed)
        .Field("ignoreUI", &TouchCamera::ignoreUI)
        .Field("canDrag", &TouchCamera::canDrag)
        .ReadOnlyField("isDrag", &TouchCamera::isDrag)
        .Method("InitPos", &TouchCamera::InitPos);
}

}  // namespace rail::train
