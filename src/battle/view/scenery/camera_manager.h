#pragma once

#include <string_view>

#include "battle/view/battle_camera.h"
#include "battle/view/observers.h"
#include "battle/view/widget_parts.h"
#include "engine/render/camera.h"

namespace rail::battle {

// Owns the battle's camera: scripted moves set its base pose, and the screen shakes are added to that in every step.
// The weather follows it, and the flat figures turn with it.
class CameraManager final : public BattleCamera {
public:
    void InitParams() override;
    void Clear() override;
    void Update();

    engine::Camera* mainCamera() const override { return _mainCamera.Get(); }
    engine::Camera* uiCamera() const override { return _uiCamera.Get(); }  // the battle scene's own
    void SetMainCamera(engine::Camera& camera);                            // its pose becomes the resting one

    void SetPosition(engine::Vector3 position, float tweenTime) override;
    void SetRotation(engine::Vector3 angles, float tweenTime, RotationUpdate rotationUpdate,
                     bool isInvokeComplete) override;
    void SetFieldOfView(float degrees) override;

    PostProcessBase* GetPostProcessEffect(Enum_PostProcess::EffectType type) override;
    PostProcessBase* GetPostProcessEffect(std::string_view type);

    engine::Vector3 cameraAngle;  // with the shakes, or as a scripted move sets it

private:
    void MoveTo(engine::Vector3 position);
    void TurnTo(engine::Vector3 angles);
    float ShakeOf(Enum_Common::Axis axis) const;

    Ref<engine::Camera> _mainCamera, _uiCamera;
    Ref<ManagerBase> _shakeManager;
    const IScreenShakes* _shakes = nullptr;  // the same object
    // The scene camera's original state. Shakes are added to the rotation.
    engine::Vector3 _scenePosition, _cameraRotation;
    float _sceneFieldOfView = 0;
    RotationUpdate _rotationUpdate;
    TweenSlot _moving, _turning;
};

}  // namespace rail::battle
