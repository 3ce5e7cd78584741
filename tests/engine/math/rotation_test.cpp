/*
 * Checks rotations, matrices and planes mostly by applying them to vectors and comparing where
 * these end up. Euler angles are tested in both directions, including the poles where they are
 * ambiguous, and look, from-to and axis rotations also with directions that give no unique answer.
 * Matrices have to map points there and back through their inverse. ExpectNear does the comparison
 * by component wherever rounding has to be allowed for.
 */
#include <gtest/gtest.h>

#include "engine/math/matrix.h"
#include "engine/math/quaternion.h"
#include "engine/math/ray.h"

namespace rail::engine {
namespace {

void ExpectNear(const Vector3& actual, const Vector3& expected, float error = 1e-5f) {
    EXPECT_NEAR(actual.x, expected.x, error);
    EXPECT_NEAR(actual.y, expected.y, error);
    EXPECT_NEAR(actual.z, expected.z, error);
}

TEST(Rotation, EulerAnglesTurnAboutZThenXThenY) {
    ExpectNear(Quaternion::Euler(90, 0, 0) * Vector3::forward, {0, -1, 0});
    ExpectNear(Quaternion::Euler(0, 90, 0) * Vector3::forward, {1, 0, 0});
    ExpectNear(Quaternion::Euler(0, 0, 90) * Vector3::right, {0, 1, 0});
    // About z, right becomes up; about x, that becomes forward; about y, right again. Any other order differs.
    ExpectNear(Quaternion::Euler(90, 90, 90) * Vector3::right, {1, 0, 0});
}

TEST(Rotation, EulerAnglesReadBackFrom0To360) {
    struct Case {
        Vector3 set, read;
    };
    // Negative angles come back with 360 added. An x of 100 goes over the pole, so it reads as 80
    // with y and z turned by 180. At x = 90, y and z turn about the same axis: only 40 - 10 = 30
    // can be recovered, given as y with z = 0; at -90 it is the sum, 50.
    constexpr Case cases[] = {
        {.set = {0, 0, 0}, .read = {0, 0, 0}},           {.set = {-10, -20, -30}, .read = {350, 340, 330}},
        {.set = {30, 359, 181}, .read = {30, 359, 181}}, {.set = {100, 0, 0}, .read = {80, 180, 180}},
        {.set = {90, 40, 0}, .read = {90, 40, 0}},       {.set = {90, 40, 10}, .read = {90, 30, 0}},
        {.set = {-90, 40, 10}, .read = {270, 50, 0}},
    };
    for (const Case& c : cases) ExpectNear(Quaternion::Euler(c.set).EulerAngles(), c.read, 1e-3f);
    // Rounding must not turn 0 into 360.
    EXPECT_EQ((Quaternion::Euler(0, 0, 47) * Quaternion::Euler(0, 0, -47)).EulerAngles(), Vector3::zero);
}

TEST(Rotation, LookAndFromToRotationsPointAtTheirTarget) {
    // Up and down are parallel to the usual up vector, and the list holds opposite pairs, for
    // which the axis of the half turn has to be chosen freely.
    const Vector3 directions[] = {{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {-1, 2, 3}, {0, 1, 0}, {0, -1, 0}, {3, -2, -1}};
    for (const Vector3& to : directions) {
        SCOPED_TRACE(testing::Message() << to.x << ' ' << to.y << ' ' << to.z);
        const Quaternion look = Quaternion::LookRotation(to);
        ExpectNear(look * Vector3::forward, Normalize(to));
        EXPECT_NEAR((look * Vector3::right).y, 0, 1e-5f);  // no roll
        for (const Vector3& from : directions) {
            ExpectNear(Quaternion::FromToRotation(from, to) * Normalize(from), Normalize(to));
        }
    }
    // A zero direction or axis defines no rotation, so nothing is turned.
    EXPECT_EQ(Quaternion::LookRotation({}), Quaternion::identity);
    EXPECT_EQ(Quaternion::AngleAxis(90, {}), Quaternion::identity);
}

TEST(Rotation, SlerpTakesTheShortWayAtEvenSpeed) {
    const Quaternion from = Quaternion::Euler(0, 350, 0);
    const Quaternion to = Quaternion::Euler(0, 50, 0);
    EXPECT_NEAR(Angle(from, to), 60, 1e-4f);
    // A quarter of the 60 degrees from 350 to 50 is 15, which leads to 365, read as 5. The factor
    // 2 below is clamped to 1.
    EXPECT_NEAR(Slerp(from, to, 0.25f).EulerAngles().y, 5, 1e-4f);
    EXPECT_NEAR(Slerp(from, to, 2).EulerAngles().y, 50, 1e-4f);
    // For so small an angle the cosine rounds to 1 in a float, so an arccosine of the dot product
    // would give 0.
    EXPECT_NEAR(Angle(to, Quaternion::Euler(0, 50.01f, 0)), 0.01f, 1e-4f);
}

TEST(Matrix, InverseUndoesPlacingAndProjection) {
    const Matrix4x4 place = Matrix4x4::Place({1, 2, 3}, Quaternion::Euler(10, 20, 30), {2, -1, 0.5f});
    const Vector3 point{4, -5, 6};
    // The point is scaled first, then rotated, then moved; the negative scale also covers
    // mirroring.
    ExpectNear(place.MultiplyPoint(point),
               Vector3{1, 2, 3} + Quaternion::Euler(10, 20, 30) * (point * Vector3{2, -1, 0.5f}));
    ExpectNear(Inverse(place).MultiplyPoint(place.MultiplyPoint(point)), point);

    // The projection looks along negative z, so z is flipped to let points ahead have positive
    // depth. Depth 0.3 then maps to -1 and 1000 to 1, and at depth 10 the upper edge of the 60
    // degree view lies at tan(30°) * 10.
    const Matrix4x4 view = Matrix4x4::Perspective(60, 1.5f, 0.3f, 1000) * Matrix4x4::Scale({1, 1, -1});
    ExpectNear(view.MultiplyPoint({0, 0, 0.3f}), {0, 0, -1});
    ExpectNear(view.MultiplyPoint({0, 0, 1000}), {0, 0, 1});
    ExpectNear(view.MultiplyPoint({0, std::tan(pi / 6) * 10, 10}), {0, 1, 0.9405822f});
    ExpectNear(Inverse(view).MultiplyPoint(view.MultiplyPoint({1, 2, 10})), {1, 2, 10}, 1e-4f);

    // Flattening y cannot be undone, so a default matrix is returned.
    EXPECT_EQ(Inverse(Matrix4x4::Scale({1, 0, 1})), Matrix4x4{});
}

TEST(Plane, IsHitFromBothSidesButNotByParallelOrRecedingRays) {
    // The normal has length 10 and must be normalized, or the distances 3 and 2 below would come
    // out scaled.
    const Plane plane = Plane::Through({0, 2, 0}, {0, 10, 0});
    EXPECT_EQ(plane.Hit({.origin = {0, 5, 0}, .direction = {0, -1, 0}}), 3.0f);
    EXPECT_EQ(plane.Hit({.origin = {7, 0, 0}, .direction = {0, 1, 0}}), 2.0f);
    EXPECT_EQ(plane.Hit({.origin = {0, 5, 0}, .direction = {0, 1, 0}}), std::nullopt);
    EXPECT_EQ(plane.Hit({.origin = {0, 5, 0}, .direction = {1, 0, 0}}), std::nullopt);
}

}  // namespace
}  // namespace rail::engine
