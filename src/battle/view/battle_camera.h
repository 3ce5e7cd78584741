#pragma once

#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "engine/math/vector.h"
#include "records/enum_post_process.h"

namespace rail {
class PostProcessBase;
}

namespace rail::engine {
class Camera;
}

namespace rail::battle {

class EffectBase;

// The battle's camera as the simulation sees it. This class has no camera and serves battles without views; the real
// manager derives from it.
class BattleCamera : public ManagerBase {
public:
    static constexpr std::string_view busName = "CameraManager";
    using RotationUpdate = std::function<void(engine::Vector3 angles)>;

    virtual engine::Camera* mainCamera() const { return nullptr; }
    virtual engine::Camera* uiCamera() const { return nullptr; }

    // A tween time of 0 jumps. `isInvokeComplete`: the end of the tween clears `isSystemRotating`.
    virtual void SetPosition(engine::Vector3 /*position*/, float /*tweenTime*/) {}
    void MoveOn(float x, float tweenTime);  // moves to `x`, which becomes part of the resting pose
    virtual void SetRotation(engine::Vector3 /*angles*/, float /*tweenTime*/, RotationUpdate /*rotationUpdate*/,
                             bool /*isInvokeComplete*/) {}
    virtual void SetFieldOfView(float /*degrees*/) {}
    void WidenFieldOfView(float degrees);
    virtual PostProcessBase* GetPostProcessEffect(Enum_PostProcess::EffectType type);  // null without a camera

    // Holds the one focus effect that may move the camera. Registering another recycles it. The second returns false if
    // the effect had been replaced.
    void RegFocus(EffectBase& focus);
    bool UnRegFocus(const EffectBase& focus);

    engine::Vector3 cameraPosition;            // without shakes
    engine::Vector3 mainCameraOriginPosition;  // the resting pose
    engine::Vector3 mainCameraOriginRotation;
    bool isSystemRotating = false;  // a scripted move is turning the camera

private:
    Ref<EffectBase> _focus;
};

}  // namespace rail::battle
