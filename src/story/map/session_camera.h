#pragma once

#include "engine/math/quaternion.h"
#include "engine/scene/behaviour.h"

namespace rail::story {

// Lets the player look around inside a session by dragging. On release the camera returns to the rotation it had when
// this was enabled.
class SessionCamera final : public engine::Behaviour {
public:
    void ReleaseInput();

    float minX = 60, maxX = 60;  // degrees up and down; read when it is enabled, like the next two
    float minY = 30, maxY = 30;  // left and right
    float sensitivity = 9;       // degrees per unit of pointer movement
    bool needDumpling = false;   // ease back instead of snapping
    float dampling = 5;          // the rate of that, per second

protected:
    void OnEnable() override;

private:
    void Update() override;
    void CheckForRotation();
    void RotateToOrigin();
    bool CheckEulerAngles(engine::Vector3 angles) const;  // whether they are next to the origin's

    engine::Quaternion _originRotation;
    engine::Vector3 _originAngles;
    engine::Vector3 _dragged, _lowest, _highest;  // Euler angles
    bool _isDragging = false;
    bool _isReturning = false;
};

}  // namespace rail::story
