/*
 * Describes the cameras, their small behaviours and the backgrounds to the class registry, so that
 * they can be reached by name. Each entry gives a class, its base and the members to expose. Small
 * adapters stand between where a member takes vectors or is overloaded, and they turn the flag
 * isTween into a tween time that CameraManager understands.
 */
#include "battle/view/scenery/scenery_classes.h"

#include "base/registry/class_builder.h"
#include "battle/levels/level_classes.h"
#include "battle/scene/scene_classes.h"
#include "battle/view/effect_base.h"
#include "battle/view/scenery/backgrounds.h"
#include "battle/view/scenery/camera_components.h"
#include "battle/view/scenery/camera_manager.h"
#include "engine/render/camera.h"
#include "records/enum_post_process.h"
#include "resources/effects/post_process_base.h"

namespace rail::battle {

namespace {

// Takes the angles and the callback as single floats and passes them on as vectors.
void TurnCameraForScripts(CameraManager& cameras, float tX, float tY, float tZ, bool isTween, float tweenTime,
                          std::function<void(float, float, float)> rotationUpdate, bool isInvokeComplete) {
    // The wrapper is never empty itself, so an empty rotationUpdate has to be caught inside it.
    // Passing one still replaces the camera's former callback.
    const auto tell = [rotationUpdate = std::move(rotationUpdate)](engine::Vector3 angles) {
        if (rotationUpdate) rotationUpdate(angles.x, angles.y, angles.z);
    };
    // A time of 0 makes CameraManager turn at once, whatever tweenTime says.
    cameras.SetRotation({tX, tY, tZ}, isTween ? tweenTime : 0, tell, isInvokeComplete);
}

}  // namespace

// The levels and the battle scene are included first, and BackgroundBase is added before the two
// classes that derive from it.
void DescribeBattleScenery(ClassRegistry& classes) {
    classes.Include(DescribeBattleLevels);
    classes.Include(DescribeBattleScene);
    // Fields that CameraManager computes are exposed as read-only. isSystemRotating is writable,
    // because CameraManager never sets it to true itself and Update would otherwise undo a
    // scripted turn.
    classes.Add<CameraManager, BattleCamera>("CameraManager")
        .Property("MainCamera", &CameraManager::mainCamera)
        .Property("UICamera", &CameraManager::uiCamera)
        .ReadOnlyField("cameraAngle", &CameraManager::cameraAngle)
        .ReadOnlyField("mainCameraOriginPosition", &CameraManager::mainCameraOriginPosition)
        .ReadOnlyField("mainCameraOriginRotation", &CameraManager::mainCameraOriginRotation)
        .Field("isSystemRotating", &CameraManager::isSystemRotating)
        .Method("SetMainCamera", &CameraManager::SetMainCamera)
        .Method(
            "GetPosition", +[](CameraManager& cameras) { return cameras.cameraPosition; })
        .Method(
            "SetPosition",
            +[](CameraManager& cameras, float tX, float tY, float tZ, bool isTween, float tweenTime) {
                // As with the rotation, a time of 0 means an immediate move.
                cameras.SetPosition({tX, tY, tZ}, isTween ? tweenTime : 0);
            })
        .Method("RegFocus", &CameraManager::RegFocus)
        .Method("UnRegFocus", &CameraManager::UnRegFocus)
        .Method("SetRotation", TurnCameraForScripts)
        .Method(
            "GetPostProcessEffect",
            +[](CameraManager& cameras, Enum_PostProcess::EffectType type) {
                // The name has two overloads, so a plain member pointer would be ambiguous; the
                // lambda's parameter type picks one.
                return cameras.GetPostProcessEffect(type);
            })
        .Method(
            "GetPostProcessEffect",
            +[](CameraManager& cameras, std::string_view type) { return cameras.GetPostProcessEffect(type); });
    classes.Add<CameraAdjust, engine::Behaviour>("CameraAdjust").Static("CalcFOV", &CameraAdjust::CalcFOV);
    // The values can be tuned while the game runs, but a new shakeTime takes effect only after
    // Reset.
    classes.Add<CameraShaker, engine::Behaviour>("CameraShaker")
        .StaticProperty("Inst", &CameraShaker::Inst)
        .Field("isshakeCamera", &CameraShaker::isshakeCamera)
        .Field("shakeLevel", &CameraShaker::shakeLevel)
        .Field("shakeTime", &CameraShaker::shakeTime)
        .Field("shakeFps", &CameraShaker::shakeFps)
        .Field("shakeDelta", &CameraShaker::shakeDelta)
        .Method("shake", &CameraShaker::shake)
        .Method("Reset", &CameraShaker::Reset);
    classes.Add<EnvCameraCtrl, engine::Behaviour>("EnvCameraCtrl")
        .Static("RefreshFieldOfViewWithBattleCameraFOV", &EnvCameraCtrl::RefreshFieldOfViewWithBattleCameraFOV);
    classes.Add<CameraFilter, engine::Behaviour>("CameraFilter");

    // SetPosition is virtual, so a call through this entry reaches the override in Background.
    classes.Add<BackgroundBase, BattleScenery>("BackgroundBase")
        .Property("isLoaded", &BackgroundBase::isLoaded)
        .Method("SetPosition", &BackgroundBase::SetPosition)
        .Method("FrontFade", &BackgroundBase::FrontFade)
        .Method("SetLoadedCallback", &BackgroundBase::SetLoadedCallback)
        .Method("GetBlendColor", &BackgroundBase::GetBlendColor);
    classes.Add<Background, BackgroundBase>("Background");
    // Pause and Play are listed here alone, since they act on the particles of a loaded scene.
    classes.Add<Background3D, BackgroundBase>("Background3D")
        .Method("Pause", &Background3D::Pause)
        .Method("Play", &Background3D::Play);
}

}  // namespace rail::battle
