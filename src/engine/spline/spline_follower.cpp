/*
 * Moves an object along a spline. In each frame `Update` turns speed and time into a distance for
 * `Advance`, which changes the position and has `Place` write it to the object's transform. The
 * setters end in `Place` too, so a change doesn't wait for the next frame. A handler of
 * `onEndReached` may call `SwitchTo`, whose flag tells `Advance` to spend the remaining distance
 * on the new spline.
 */
#include "engine/spline/spline_follower.h"

#include <cmath>

#include "base/error/exception.h"
#include "engine/scene/transform.h"
#include "engine/time/clock.h"
#include "engine/time/notify.h"

namespace rail::engine {

// Stops a move that would circle through very short splines forever.
constexpr int maxSwitchesPerMove = 256;

void SplineFollower::Update() {
    if (_isPlaying) Advance(static_cast<double>(std::abs(speed)) * Clock::Get().DeltaTime() * timeScale());
}

void SplineFollower::Advance(double distance) {
    // With 5 units to move and 3 left on the spline, the first pass stops at the end and the
    // handler is called. If it switches, the second pass moves 2 units on the new spline.
    for (int switches = 0; _spline && distance > 0 && switches < maxSwitchesPerMove; ++switches) {
        const bool isForward = direction == SplineDirection::Forward;
        const double end = isForward ? _spline->Length() : 0;
        const double room = isForward ? end - _position : _position;
        _position = distance >= room ? end : _position + (isForward ? distance : -distance);
        Place();
        if (distance < room) return;

        distance -= room;
        _hasSwitched = false;
        // The handler may destroy this follower, so the reference is tested before a member is
        // read again.
        const Ref<SplineFollower> alive = this;
        Notify(onEndReached, this);
        if (!alive || !_hasSwitched) return;
    }
}

void SplineFollower::SetSpline(Spline* spline) {
    _spline = spline;
    Place();
}

void SplineFollower::SwitchTo(Spline& spline, float relativePosition) {
    // The new spline comes first, because its length turns the relative position into a distance.
    _spline = spline;
    SetRelativePosition(relativePosition);
    // Set last, because `SetPosition` clears the flag.
    _hasSwitched = true;
}

void SplineFollower::SetPosition(float position) {
    if (!std::isfinite(position)) throw ArgumentException("a position on a spline must be finite");
    _position = position;
    _hasSwitched = false;
    Place();
}

float SplineFollower::RelativePosition() const {
    // Without a spline, or on one of length 0, the result is 0 instead of a division by zero.
    return _spline && _spline->Length() > 0 ? Position() / _spline->Length() : 0;
}

// A spline must be set, since its length scales the value: 0.25 on a length of 8 gives the
// position 2.
void SplineFollower::SetRelativePosition(float relativePosition) { SetPosition(relativePosition * _spline->Length()); }

void SplineFollower::Place() const {
    const Spline* spline = _spline.Get();
    if (spline == nullptr || !IsAdded()) return;
    const Spline::Pose pose = spline->LocalPoseAt(Position());
    const Matrix4x4& toWorld = spline->GetTransform().LocalToWorld();
    const Vector3 point = toWorld.MultiplyPoint(pose.point), tangent = toWorld.MultiplyVector(pose.tangent);
    GetTransform().SetPosition(point);
    GetTransform().SetRotation(Quaternion::LookRotation(tangent));
}

}  // namespace rail::engine
