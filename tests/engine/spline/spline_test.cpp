/*
 * Checks that curves are measured by arc length and that followers move along them by distance. A
 * spline takes its points in the local space of its object, so moving the object moves the
 * answers. A follower advances once a frame while it plays and calls onEndReached at an end, where
 * the callback may put it on another spline before the rest of the step is spent.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/error/exception.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/spline/spline_follower.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

// Creates a game object for the spline, so the calling test needs a HeadlessApp first.
Spline& SplineThrough(std::vector<Vector3> points) {
    auto& spline = GameObject::Create("track").AddComponent<Spline>();
    spline.SetPoints(std::move(points));
    return spline;
}

TEST(Splines, EqualDistancesAreEqualArcsHoweverThePointsAreSpaced) {
    const HeadlessApp app;
    std::vector<Vector3> arc;
    // Uneven gaps and a doubled 0.6, whose segment has no length, must not disturb the spacing of
    // distances.
    for (const float angle : {0.0f, 0.05f, 0.2f, 0.3f, 0.55f, 0.6f, 0.6f, 0.8f, 0.95f, 1.0f})
        arc.push_back({100 * Sin(angle), 0, 100 * Cos(angle)});
    const Spline& spline = SplineThrough(arc);
    EXPECT_NEAR(spline.Length(), 100, 0.1);
    for (float distance = 0; distance <= 100; distance += 2.5f) {
        // On a radius of 100 the arc length is 100 times the angle in radians: distance 50 lies at
        // angle 0.5. The tangent is the derivative of the position.
        const float angle = distance / 100;
        EXPECT_LT(Distance(spline.PointAt(distance), {100 * Sin(angle), 0, 100 * Cos(angle)}), 0.3) << distance;
        EXPECT_LT(Angle(spline.TangentAt(distance), {Cos(angle), 0, -Sin(angle)}), 4) << distance;
    }
}

TEST(Splines, ContinueStraightBeyondTheirEndsAndFollowTheirObject) {
    const HeadlessApp app;
    Spline& spline = SplineThrough({{0, 0, 0}, {10, 0, 0}});
    spline.GetTransform().SetPosition({0, 1, 0});
    EXPECT_EQ(spline.PointAt(-2), (Vector3{-2, 1, 0}));
    EXPECT_EQ(spline.PointAt(13), (Vector3{13, 1, 0}));

    EXPECT_THROW(spline.SetPoints({{0, 0, 0}, {NAN, 0, 0}}), ArgumentException);
    EXPECT_EQ(spline.Length(), 10) << "bad points leave the curve as it was";
    spline.SetPoints({});
    EXPECT_EQ(spline.PointAt(0), (Vector3{0, 1, 0}));
}

TEST(SplineFollowers, CarryTheRestOfAMoveOverToTheNextSpline) {
    HeadlessApp app;
    Spline& first = SplineThrough({{0, 0, 0}, {10, 0, 0}});
    Spline& second = SplineThrough({{10, 0, 20}, {10, 0, 0}});
    auto& follower = GameObject::Create("cart").AddComponent<SplineFollower>();
    follower.SetSpline(&first);
    follower.SetPosition(9);
    // The way comes from direction; the sign of the speed does not turn the follower round.
    follower.speed = -16;
    int ends = 0;
    follower.onEndReached = [&](SplineFollower* sender) {
        if (++ends > 1) return;
        // The second argument is a share of the length, so 1 means the end of second, at (10, 0,
        // 0), where first ends too.
        sender->SwitchTo(second, 1);
        sender->direction = SplineDirection::Backward;
    };
    app.Frame(0.25);
    EXPECT_EQ(follower.Position(), 9) << "not playing yet";

    follower.Play();
    app.Frame(0.25);
    // A quarter second is worth 4 units: 1 reaches the end of first at 10, and the other 3 lead
    // back from 20 to 17 on second, which is z = 3.
    EXPECT_EQ(follower.Position(), 17);
    EXPECT_EQ(follower.GetTransform().Position(), (Vector3{10, 0, 3}));
    EXPECT_LT(Angle(follower.GetTransform().Forward(), {0, 0, -1}), 0.1) << "it faces the spline's end";

    // Five frames could cover 20 units but only 17 are left, so the follower stops at 0 and the
    // second call of the callback returns early.
    app.Frames(5, 0.25);
    EXPECT_EQ(follower.Position(), 0) << "without a switch it waits at the end";
    EXPECT_EQ(ends, 2);
}

}  // namespace
}  // namespace rail::engine
