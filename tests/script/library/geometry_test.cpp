/*
 * Checks the plane geometry helpers against hand-worked numbers: offsets and angles in PlaneMath
 * and Gmath, choosing and rounding in Math, and the Line, Matrix and Rectangle values. Angles are
 * in degrees, 0 points up, 90 points right and y grows downwards. The PlaneMath tests run once
 * with double and once with float, so places are compared through ExpectPlace with a tolerance.
 * The last test reaches the same code by class and method name, as a script does.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "script/access/f_ref.h"
#include "script/describe.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/line.h"
#include "script/library/math.h"
#include "script/library/matrix.h"
#include "script/library/plane_math.h"
#include "script/library/rectangle.h"

namespace rail::as3r {
namespace {

Shared<AS3DynamicObject> Body(const Value& x, const Value& y, const Value& rotation) {
    return FlashCore::createObject(std::vector<Value>{"x", x, "y", y, "rotation", rotation});
}

// The tolerance leaves room for the errors of sine and cosine, which are larger in the float run.
void ExpectPlace(const AS3Array& place, double x, double y) {
    EXPECT_NEAR(place.getDouble(0), x, 1e-4);
    EXPECT_NEAR(place.getDouble(1), y, 1e-4);
}

template <class T>
class PlaneMathTest : public testing::Test {};
using Precisions = testing::Types<double, float>;
TYPED_TEST_SUITE(PlaneMathTest, Precisions);

TYPED_TEST(PlaneMathTest, TurnsClockwiseFromUp) {
    using Plane = PlaneMath<TypeParam>;
    struct Case {
        int rotation, front, right;
        double x, y;
    };
    // In the last row the body faces left, so 10 forwards is x -10 and 5 to its right is upwards,
    // y -5. From the start (1, 2) that gives (-9, -3).
    constexpr Case cases[] = {
        {.rotation = 0, .front = 10, .right = 0, .x = 0, .y = -10},
        {.rotation = 90, .front = 10, .right = 0, .x = 10, .y = 0},
        {.rotation = 0, .front = 0, .right = 5, .x = 5, .y = 0},
        {.rotation = -90, .front = 10, .right = 5, .x = -10, .y = -5},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.rotation);
        ExpectPlace(*Plane::relativePos(1, 2, c.rotation, c.front, c.right), 1 + c.x, 2 + c.y);
        ExpectPlace(*Plane::relativePos_A(*AS3Array::Of({1, 2, c.rotation}), c.front, c.right), 1 + c.x, 2 + c.y);
        // Made anew for each case because relativeMove_O below changes it. relativePos_O has to
        // leave it alone, or the move would start from the wrong place.
        const Value body = Body(1, 2, c.rotation);
        ExpectPlace(*Plane::relativePos_O(body, c.front, c.right), 1 + c.x, 2 + c.y);
        Plane::relativeMove_O(body, c.front, c.right);
        ExpectPlace(*Plane::toPoint(body), 1 + c.x, 2 + c.y);
    }
    EXPECT_EQ(Plane::getAngle(0, 0, 0, -1), 0);
    EXPECT_EQ(Plane::getAngle(0, 0, 1, 0), 90);
    EXPECT_EQ(Plane::getAngle(0, 0, 0, 1), 180);
    EXPECT_EQ(Plane::getAngle(0, 0, -1, 0), -90);
    // The turn from the first angle to the second takes the short way round: 10 - 350 = -340, plus
    // 360 is 20. Half a turn keeps its sign, so both 180 and -180 can come back.
    EXPECT_EQ(Plane::dtRot(350, 10), 20);
    EXPECT_EQ(Plane::dtRot(10, 350), -20);
    EXPECT_EQ(Plane::dtRot(0, 540), 180);
    EXPECT_EQ(Plane::dtRot(0, -540), -180);
}

TYPED_TEST(PlaneMathTest, TakesSpeedsApartAndTogether) {
    using Plane = PlaneMath<TypeParam>;
    const auto parts = Plane::sepByRotation_shared(*AS3Array::Of({3, -10, 30}));
    const auto up = Plane::sepByRotation(*AS3Array::Of({0, -10, 0}));
    ExpectPlace(*up, 10, 0);
    EXPECT_TRUE(Plane::sepByRotation_shared(*AS3Array::Of({3, -10, 30})) == parts) << "one array for all calls";
    // Copies the two speeds out first, because synByRotation_shared writes its result into the
    // very array that parts refers to.
    const auto kept = AS3Array::Of({parts->getDouble(0), parts->getDouble(1), 30});
    ExpectPlace(*Plane::synByRotation_shared(*kept), 3, -10);
    ExpectPlace(*parts, 3, -10);
    EXPECT_EQ(parts->getInt(2), 30) << "left over";
}

TYPED_TEST(PlaneMathTest, MeasuresAndDraws) {
    using Plane = PlaneMath<TypeParam>;
    const Line line(0, 0, 10, 0);
    EXPECT_NEAR(Plane::PtoL(5, 2, line), 2, 1e-2);
    ExpectPlace(*Plane::PhitL(5, 2, line, 3), 5, 0);
    EXPECT_FALSE(Plane::PhitL(5, 2, line, 1));
    EXPECT_FALSE(Plane::PhitL(11, 0, line, 3)) << "beyond the end";
    EXPECT_TRUE(Plane::inBox(Body(0, 0, 0), AS3Array::Of({3, 4}), *AS3Array::Of({3, 4})));
    // The edge counts as inside, so the point (3, 4) fits the sizes 3 and 4 above. With sizes 3
    // and 3 it is out, since 4 > 3.
    EXPECT_FALSE(Plane::inBox(Body(0, 0, 0), AS3Array::Of({3, 4}), *AS3Array::Of({3, 3})));
    EXPECT_TRUE(std::isnan(Plane::getReasonableValue(std::nan(""), 0, 1)));
    EXPECT_EQ(Plane::randomInt(3, 3), 3);
    for (int i = 0; i < 100; ++i) {
        const int number = Plane::randomInt(-1, 1);
        EXPECT_TRUE(number >= -1 && number <= 1);
    }
}

TEST(Gmath, ReadsRotationsInSeveralWays) {
    // One truncates, the other rounds.
    EXPECT_EQ(Gmath::relativePos_O(Body(0, 0, 45.9), 1, 0)->getDouble(0),
              Gmath::relativePos(0, 0, 45, 1, 0)->getDouble(0));
    // 45.5 tells the two apart: rounding gives 46, truncating would give 45.
    EXPECT_EQ(Gmath::relativePos_A_share(*AS3Array::Of({0, 0, 45.5}), 1, 0)->getDouble(0),
              Gmath::relativePos(0, 0, 46, 1, 0)->getDouble(0));
}

TEST(Math, ChoosesAndRounds) {
    const double nan = std::nan("");
    // Halves go to the even neighbour, so 2.5 goes down and 3.5 goes up.
    EXPECT_EQ(Math::round(2.5), 2);
    EXPECT_EQ(Math::round(3.5), 4);
    // With NaN the order of the arguments matters: max gives back its first argument in both of
    // these calls.
    EXPECT_EQ(Math::max(1, nan), 1);
    EXPECT_TRUE(std::isnan(Math::max(nan, 1)));
    EXPECT_TRUE(std::isnan(Math::min(1, nan)));
    EXPECT_EQ(Math::max(std::vector{1.0, 3.0, 2.0}), 3);
    EXPECT_THROW(Math::min(std::vector<double>()), OutOfRangeException);
}

TEST(Line, HasSlopeIndexAndCrossings) {
    Line vertical(0, 0, 0, 10);
    // An upright line has no finite slope and gets a large number instead. The constructor and
    // reinit use different ones, so k alone doesn't tell whether two upright lines are alike.
    EXPECT_EQ(vertical.k, 268435453);
    vertical.reinit(0, 0, 0, 10);
    EXPECT_EQ(vertical.k, 99999999);
    EXPECT_EQ(Line(0, 0, 10, 0).k, -0.0001);
    EXPECT_EQ(Line(0, 0, 0.005, 9).checkIndexByX(0), 999);

    const Line rising(0, 0, 10, 10), falling(0, 10, 10, 0), away(20, 0, 30, 1);
    EXPECT_TRUE(rising.getIntersection(falling)->equals(Point(5, 5).clone().Get()));
    EXPECT_TRUE(rising.hitLine(falling));
    // Extended, the two lines would meet near x = -2.2, outside both segments, so hitLine has to
    // respect the ends.
    EXPECT_FALSE(rising.hitLine(away));
    EXPECT_EQ(rising.getHIndex(0, 0), 0);
    EXPECT_NEAR(rising.getHIndex(10, 10), 1, 1e-12);
    // The point lies ten lengths along the line, yet its index is 2 and not 10.
    EXPECT_EQ(rising.getHIndex(100, 100), 2);
}

TEST(Matrix, CombinesAndInverts) {
    Matrix matrix;
    matrix.concat(Matrix(1, 0, 0, 1, 5, 7));
    EXPECT_EQ(matrix.ToText(), "(a = 1, b = 0, c = 0, d = 1, tx = 5, ty = 7)");
    matrix.setTo(2, 0, 0, 4, 10, 20);
    matrix.invert();
    // The inverse offsets include the inverse scales: -10 / 2 = -5 and -20 / 4 = -5.
    EXPECT_EQ(matrix.ToText(), "(a = 0.5, b = 0, c = 0, d = 0.25, tx = -5, ty = -5)");
    matrix.createGradientBox(1638, 3276);
    EXPECT_EQ(matrix.ToText(), "(a = 1, b = 0, c = 0, d = 2, tx = 819, ty = 1638)");
    matrix.createBox(2, 3, Math::PI / 2);
    matrix.rotate(-Math::PI / 2);
    // createBox scales after turning, so turning back leaves the scales swapped: 3 in a and 2 in
    // d.
    EXPECT_EQ(matrix.ToText(), "(a = 3, b = 0, c = 0, d = 2, tx = 0, ty = 0)");
    EXPECT_EQ(Matrix(1.0 / 3).ToText().substr(0, 12), "(a = 0.33333");
    EXPECT_EQ(Value(MakeShared<Matrix>(2)), Value(MakeShared<Matrix>(2))) << "compared by content";
    // The entries are multiplied by 1000 and combined by xor. Here c is 0 and adds nothing, and d
    // is 1 and adds the 1000.
    EXPECT_EQ(Matrix(2, 3).GetHashCode(), 2000 ^ 3000 ^ 1000);
    EXPECT_THROW(matrix.copyFrom(nullptr), NullArgumentException);
}

TEST(Rectangle, ReportsItsEdges) {
    const Rectangle rectangle(1, 2, 3, 4);
    EXPECT_EQ(rectangle.ToText(), "x = 1, y = 2, width = 3, height = 4, left = 1, right = 4, top = 2");
    EXPECT_TRUE(rectangle.contains(1, 5.9));
    // The right edge, 1 + 3 = 4, is outside, while the left edge x = 1 above is inside.
    EXPECT_FALSE(rectangle.contains(4, 3));
    EXPECT_EQ(Point(3, 4).Length(), 5);
}

TEST(Geometry, IsMadeAndUsedByScripts) {
    // The classes have to be registered before they can be looked up by name below.
    ClassRegistry::Get().Include(DescribeScript);
    const Value point = ClassRegistry::Get().Get("as3R.flash.geom.Point").Make(std::vector<Value>{3, 4.0});
    EXPECT_EQ(FRef::getProperty(point, "length"), Value(5.0f));
    // The fifth argument of relativePos is left out and counts as 0, as the resulting y of 0
    // shows.
    std::vector<Value> arguments = {0, 0, 90, 10};
    const Value place = FRef::callProperty(*FlashCore::getDefinitionByName("as3R.Gmath"), "relativePos", arguments);
    ExpectPlace(static_cast<const AS3Array&>(*place.GetCollection()), 10, 0);
}

}  // namespace
}  // namespace rail::as3r
