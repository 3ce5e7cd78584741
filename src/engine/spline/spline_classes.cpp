/*
 * Registers the spline direction, the spline and its follower with a class registry under names
 * that begin with "Engine.", binding each name to the C++ accessor, field or method behind it. A
 * follower's `Advance`, `timeScale` and `onEndReached` are not registered.
 */
#include "engine/spline/spline_classes.h"

#include "base/registry/class_builder.h"
#include "engine/spline/spline_follower.h"

namespace rail::engine {

void DescribeSplines(ClassRegistry& classes) {
    classes.AddEnumeration<SplineDirection>(
        "Engine.SplineDirection", {{"Forward", SplineDirection::Forward}, {"Backward", SplineDirection::Backward}});
    classes.Add<Spline, Behaviour>("Engine.Spline")
        .StoredProperty("points", &Spline::Points, &Spline::SetPoints)
        .Property("Length", &Spline::Length)
        .Method("PointAt", &Spline::PointAt)
        .Method("TangentAt", &Spline::TangentAt);
    // The position goes through its setter, which rejects values that aren't finite and places the
    // object at once. Speed and direction are plain fields, read at the next move.
    classes.Add<SplineFollower, Behaviour>("Engine.SplineFollower")
        .StoredProperty("spline", &SplineFollower::GetSpline, &SplineFollower::SetSpline)
        .StoredProperty("position", &SplineFollower::Position, &SplineFollower::SetPosition)
        .Property("relativePosition", &SplineFollower::RelativePosition, &SplineFollower::SetRelativePosition)
        .Field("speed", &SplineFollower::speed)
        .Field("direction", &SplineFollower::direction)
        .Property("isPlaying", &SplineFollower::IsPlaying)
        .Method("Play", &SplineFollower::Play)
        .Method("Stop", &SplineFollower::Stop)
        .Method("SwitchTo", &SplineFollower::SwitchTo);
}

}  // namespace rail::engine
