/*
 * Lets the player look around by dragging within limits about the rotation that the camera had
 * when enabled, and turns it back on release. Update applies the drag first, then the release,
 * then the return, so the return starts in the frame of the release.
 */
#include "story/map/session_camera.h"

#include <cmath>

#include "core/hotpatch/hot_patch.h"
#include "engine/input/input.h"
#include "engine/math/scalar.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"

namespace rail::story {

using engine::Input;

void SessionCamera::ReleaseInput() {
    HOT_PATCH(SessionCamera, ReleaseInput);
    _isDragging = false;
    _isReturning = true;
}

void SessionCamera::OnEnable() {
    HOT_PATCH(SessionCamera, OnEnable);
    _isDragging = false;
    _originRotation = GetTransform().LocalRotation();
    _originAngles = _originRotation.EulerAngles();
    // Limits are fixed here, relative to the start: 30 degrees with minY 20 and maxY 40 allows 10
    // to 70. Later changes to them wait for the next enabling.
    _lowest = _originAngles - engine::Vector3{minX, minY, 0};
    _highest = _originAngles + engine::Vector3{maxX, maxY, 0};
}

void SessionCamera::Update() {
    HOT_PATCH(SessionCamera, Update);
    if (Input::Get().WasButtonPressed()) {
        _dragged = _originAngles;
        _isDragging = true;
    }
    if (_isDragging) CheckForRotation();
    if (Input::Get().WasButtonReleased()) ReleaseInput();
    if (_isReturning) RotateToOrigin();
}

void SessionCamera::CheckForRotation() {
    // Not std::clamp: a table's limits may be crossed.
    const auto limit = [](float angle, float low, float high) { return angle > high ? high : std::max(angle, low); };
    _dragged.x = limit(_dragged.x - Input::Get().Axis("Mouse Y") * sensitivity, _lowest.x, _highest.x);
    _dragged.y = limit(_dragged.y + Input::Get().Axis("Mouse X") * sensitivity, _lowest.y, _highest.y);
    GetTransform().SetLocalEulerAngles(_dragged);
}

void SessionCamera::RotateToOrigin() {
    // Capped so that a long frame lands on the origin: 0.5 s at a `dampling` of 4 gives 2, cut to
    // 1.
    const float part = std::min(engine::Clock::Get().DeltaTime() * dampling, 1.0f);
    const engine::Quaternion eased = Slerp(GetTransform().LocalRotation(), _originRotation, part);
    // Easing by a fraction only approaches its goal, so within 0.2 degrees on every axis it snaps
    // there and ends.
    _isReturning = needDumpling && !CheckEulerAngles(eased.EulerAngles());
    GetTransform().SetLocalRotation(_isReturning ? eased : _originRotation);
}

bool SessionCamera::CheckEulerAngles(engine::Vector3 angles) const {
    const auto isNear = [](float a, float b) { return std::abs(engine::DeltaAngle(a, b)) < 0.2f; };
    return isNear(angles.x, _originAngles.x) && isNear(angles.y, _originAngles.y) && isNear(angles.z, _originAngles.z);
}

}  // namespace rail::story
