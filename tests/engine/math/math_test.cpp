/*
 * Checks the plain math helpers: vectors and angles, scalar functions, damping, shapes, colors,
 * curves and random numbers. The tests concentrate on edges, such as zero vectors, opposite
 * directions, clamping, empty input and ranges whose upper end is excluded. Most functions are
 * called on fixed values, but damping carries a velocity from call to call, and the random
 * functions share a global state that Seed resets.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/math/bounds.h"
#include "engine/math/color.h"
#include "engine/math/curve.h"
#include "engine/math/random.h"
#include "engine/math/rect.h"
#include "engine/math/smoothing.h"
#include "engine/math/vector.h"

namespace rail::engine {
namespace {

TEST(Vector, AZeroVectorNormalizesToZero) {
    EXPECT_EQ(Normalize(Vector3{0, 3, 4}), (Vector3{0, 0.6f, 0.8f}));
    EXPECT_EQ(Normalize(Vector2::zero), Vector2::zero);
    // A zero vector has no direction, so the angle is defined as 0 instead of becoming NaN.
    EXPECT_EQ(Angle(Vector3::zero, Vector3::up), 0);
}

TEST(Vector, AnglesHaveTheSignOfTheTurn) {
    EXPECT_FLOAT_EQ(Angle(Vector2{1, 0}, Vector2{-2, 0}), 180);
    EXPECT_FLOAT_EQ(SignedAngle(Vector2{1, 0}, Vector2{0, 5}), 90);
    EXPECT_FLOAT_EQ(SignedAngle(Vector2{1, 0}, Vector2{1, -1}), -45);
    // Forward x right points along up, so the turn about up is positive; swapping the two flips
    // the sign.
    EXPECT_FLOAT_EQ(SignedAngle(Vector3::forward, Vector3::right, Vector3::up), 90);
    EXPECT_FLOAT_EQ(SignedAngle(Vector3::right, Vector3::forward, Vector3::up), -90);
}

TEST(Vector, RotateTowardsKeepsItsLimits) {
    // The turn is limited to 45 of the 90 degrees and the length may change by 1, from 2 towards
    // 4, which gives the diagonal direction with length 3.
    EXPECT_TRUE(Approximately(RotateTowards({2, 0, 0}, {0, 4, 0}, pi / 4, 1),
                              Vector3{std::sqrt(0.5f), std::sqrt(0.5f), 0} * 3.0f));
    // Limits larger than the remaining way must land exactly on the target, not beyond it.
    EXPECT_EQ(RotateTowards({2, 0, 0}, {0, 4, 0}, 10, 10), (Vector3{0, 4, 0}));
    const Vector3 back = RotateTowards({0, 0, 1}, {0, 0, -1}, pi / 2, 0);  // both directions are equally short
    EXPECT_NEAR(Angle(Vector3::forward, back), 90, 1e-3f);
    EXPECT_NEAR(Length(back), 1, 1e-6f);
}

TEST(Scalar, RoundsAndWraps) {
    // The tolerance grows with the values: near 1000000 neighbouring floats are 0.0625 apart, so
    // these two are adjacent, while 1e-6 is clearly not 0.
    EXPECT_TRUE(Approximately(1000000.0f, 1000000.06f));
    EXPECT_FALSE(Approximately(0, 1e-6f));
    EXPECT_EQ(Lerp(10.0f, 20.0f, 1.5f), 20);
    EXPECT_EQ(LerpUnclamped(10.0f, 20.0f, 1.5f), 25);
    // The difference is wrapped to the shorter way: 10 - 350 = -340 becomes 20. For a half turn,
    // 540 - 360, the result is 180 and not -180.
    EXPECT_EQ(DeltaAngle(350, 10), 20);
    EXPECT_EQ(DeltaAngle(10, 350), -20);
    EXPECT_EQ(DeltaAngle(0, 540), 180);
    EXPECT_NEAR(GammaToLinear(0.5f), 0.2140411f, 1e-6f);
    EXPECT_EQ(GammaToLinear(1), 1);
}

TEST(SmoothDamp, ArrivesWithoutOvershooting) {
    float position = 0, velocity = 0, last = 0;
    const SmoothStep step{.smoothTime = 0.3f, .deltaTime = 1.0f / 60};
    position = SmoothDamp(position, 10, velocity, step);
    EXPECT_NEAR(position, 0.05592f, 1e-4f);
    // 300 frames of 1/60 make 5 seconds, many times the smoothing time, so the value has to have
    // arrived. Each step is checked, since an overshoot could have settled again by the end.
    for (int i = 0; i < 300; ++i) {
        last = position;
        position = SmoothDamp(position, 10, velocity, step);
        ASSERT_GE(position, last);
        ASSERT_LE(position, 10);
    }
    EXPECT_NEAR(position, 10, 1e-4f);
}

TEST(SmoothDamp, RespectsTheSpeedLimitAndTakesTheShortestAngle) {
    Vector3 speed;
    const SmoothStep step{.smoothTime = 0.1f, .maxSpeed = 2, .deltaTime = 0.1f};
    Vector3 place;
    for (int i = 0; i < 10; ++i) place = SmoothDamp(place, Vector3{300, 400, 0}, speed, step);
    // Ten steps of 0.1 at a speed of at most 2 cover no more than 2 units of the 500 to the
    // target. The lower bound makes sure that it moves at all.
    EXPECT_LE(Length(place), 2.0f);
    EXPECT_GT(Length(place), 1.2f);

    Vector3 still;
    EXPECT_EQ(SmoothDamp(Vector3::one, Vector3::zero, still, {.smoothTime = 0.1f, .maxSpeed = 0, .deltaTime = 0.1f}),
              Vector3::one);

    float turn = 0;
    // From 350 to 10 the short way is 20 degrees upwards through 360, so the angle must grow past
    // 350 instead of falling.
    EXPECT_GT(SmoothDampAngle(350, 10, turn, {.smoothTime = 0.1f, .deltaTime = 0.1f}), 350);
}

TEST(Shapes, LowEdgesAreInAndHighEdgesOut) {
    // Position {1, 2} with size {3, 4} reaches up to x = 4 and y = 6, and these two edges are
    // already outside.
    const Rect rect{1, 2, 3, 4};
    EXPECT_TRUE(rect.Contains({1, 2}));
    EXPECT_FALSE(rect.Contains({4, 3}));
    EXPECT_FALSE(rect.Contains({2, 6}));

    Bounds bounds = Bounds::FromCorners({-1, -1, -1}, {1, 1, 1});
    EXPECT_TRUE(bounds.Contains({-1, -1, -1}));
    EXPECT_FALSE(bounds.Contains({0, 1, 0}));
    bounds.Enclose(Vector3{0, 5, 0});
    EXPECT_EQ(bounds, Bounds::FromCorners({-1, -1, -1}, {1, 5, 1}));
}

TEST(Color, ReadsHtmlText) {
    struct Case {
        const char* text;
        std::optional<Color> color;
    };
    // Short forms double each digit, so the 8 in "#0f08" means 0x88 = 136. Transparent black is a
    // valid color and has to differ from the empty result of a failure. "#-12345" has the right
    // length, but a number parser that accepts signs would let it through.
    const Case cases[] = {
        {.text = "#FF8000", .color = Color(1, 128 / 255.0f, 0)},
        {.text = "#0f08", .color = Color(0, 1, 0, 136 / 255.0f)},
        {.text = "#00000000", .color = Color::clear},
        {.text = "Yellow", .color = Color(1, 1, 0)},
        {.text = "#", .color = {}},
        {.text = "##FFFFFF", .color = {}},
        {.text = "#12345g", .color = {}},
        {.text = "#-12345", .color = {}},
        {.text = "FFFFFF", .color = {}},
        {.text = "", .color = {}},
    };
    for (const Case& c : cases) EXPECT_EQ(Color::ParseHtml(c.text), c.color) << c.text;
}

TEST(AnimationCurve, GoesThroughItsKeys) {
    // The keys are given out of order and must be sorted by time. With flat tangents, time 0.25
    // between the values 1 and 0 gives 1 - (3 * 0.25² - 2 * 0.25³) = 0.84375; outside the keys the
    // end values hold.
    const AnimationCurve flat({{.time = 1, .value = 0}, {.time = 0, .value = 1}, {.time = -1, .value = 0.5f}});
    const std::pair<float, float> cases[] = {{-5, 0.5f}, {-1, 0.5f}, {-0.5f, 0.75f}, {0, 1}, {0.25f, 0.84375f}, {3, 0}};
    for (const auto& [time, value] : cases) EXPECT_FLOAT_EQ(flat.Evaluate(time), value) << time;

    // Both tangents equal the slope 4 / 2, so the curve is a straight line. Looping repeats it
    // every 2 units: -0.5 is read at 1.5 and gives 3, 4.5 at 0.5 and gives 1.
    AnimationCurve line({{.time = 0, .value = 0, .outTangent = 2}, {.time = 2, .value = 4, .inTangent = 2}});
    EXPECT_FLOAT_EQ(line.Evaluate(0.7f), 1.4f);
    line.loop = true;
    EXPECT_FLOAT_EQ(line.Evaluate(-0.5f), 3);
    EXPECT_FLOAT_EQ(line.Evaluate(4.5f), 1);
    EXPECT_EQ(AnimationCurve().Evaluate(1), 0);
}

TEST(Random, StaysInRange) {
    std::set<int> seen;
    // The upper end of an integer range is excluded, and an empty range such as (7, 7) yields its
    // lower end.
    for (int i = 0; i < 200; ++i) seen.insert(Random::Range(-1, 2));
    EXPECT_EQ(seen, (std::set<int>{-1, 0, 1}));
    EXPECT_EQ(Random::Range(7, 7), 7);

    for (int i = 0; i < 1000; ++i) {
        const float value = Random::Range(-2.0f, 3.0f);
        ASSERT_TRUE(value >= -2 && value <= 3);
        ASSERT_LE(Length(Random::InsideUnitDisc()), 1.00001f);
        // The width of this range does not fit into an int, so it has to be computed in a wider or
        // unsigned type.
        const int wide = Random::Range(std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
        ASSERT_LT(wide, std::numeric_limits<int>::max());
    }
}

TEST(Random, RepeatsAfterTheSameSeed) {
    const auto draw = [] { return std::tuple(Random::Range(0, 1000), Random::Range(0, 1000), Random::Range(0, 1000)); };
    Random::Seed(5);
    const auto first = draw();
    Random::Seed(6);
    EXPECT_NE(draw(), first);
    Random::Seed(5);
    EXPECT_EQ(draw(), first);
}

}  // namespace
}  // namespace rail::engine
