/*
 * Compares the easing curves, angle blending, weighted picking and rectangle helpers of MathUtil
 * with values worked out by hand. A table drives the curve test through the Curve dispatcher, and
 * a few direct calls then cover progress outside 0 to 1. The tests share no state, so they can run
 * in any order. The picking test is random and relies on many draws instead of a fixed seed.
 */
#include "core/util/math_util.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/log/log.h"

namespace rail {
namespace {

using Ease = MathUtil::EaseType;

TEST(MathUtil, EasingCurvesHaveTheExpectedValues) {
    // One row gives a curve's results at two points, one in each half, because the InOut curves
    // change formula in the middle. easeInQuad from 2 to 12 gives 2 + 10 * 0.3 * 0.3 = 2.9 and 2 +
    // 10 * 0.85 * 0.85 = 9.225.
    struct Case {
        Ease type;
        float early, late;  // from 2 to 12, at 0.3 and 0.85
    };
    constexpr Case cases[] = {
        {.type = Ease::easeInQuad, .early = 2.90000f, .late = 9.22500f},
        {.type = Ease::easeOutQuad, .early = 7.10000f, .late = 11.77500f},
        {.type = Ease::easeInOutQuad, .early = 3.80000f, .late = 11.55000f},
        {.type = Ease::easeInCubic, .early = 2.27000f, .late = 8.14125f},
        {.type = Ease::easeOutCubic, .early = 8.57000f, .late = 11.96625f},
        {.type = Ease::easeInOutCubic, .early = 3.08000f, .late = 11.86500f},
        {.type = Ease::easeInQuart, .early = 2.08100f, .late = 7.22006f},
        {.type = Ease::easeOutQuart, .early = 9.59900f, .late = 11.99494f},
        {.type = Ease::easeInOutQuart, .early = 2.64800f, .late = 11.95950f},
        {.type = Ease::easeInQuint, .early = 2.02430f, .late = 6.43705f},
        {.type = Ease::easeOutQuint, .early = 10.31930f, .late = 11.99924f},
        {.type = Ease::easeInOutQuint, .early = 2.38880f, .late = 11.98785f},
        {.type = Ease::easeInSine, .early = 3.08993f, .late = 9.66555f},
        {.type = Ease::easeOutSine, .early = 6.53990f, .late = 11.72370f},
        {.type = Ease::easeInOutSine, .early = 4.06107f, .late = 11.45503f},
        {.type = Ease::easeInExpo, .early = 2.07812f, .late = 5.53553f},
        {.type = Ease::easeOutExpo, .early = 10.75000f, .late = 11.97238f},
        {.type = Ease::easeInOutExpo, .early = 2.31250f, .late = 11.96094f},
        {.type = Ease::easeInCirc, .early = 2.46061f, .late = 6.73217f},
        {.type = Ease::easeOutCirc, .early = 9.14143f, .late = 11.88686f},
        {.type = Ease::easeInOutCirc, .early = 3.00000f, .late = 11.76970f},
        {.type = Ease::linear, .early = 5.00000f, .late = 10.50000f},
        {.type = Ease::spring, .early = 9.61420f, .late = 11.84889f},
        {.type = Ease::easeInBounce, .early = 2.69375f, .late = 10.29844f},
        {.type = Ease::easeOutBounce, .early = 8.80625f, .late = 11.45156f},
        {.type = Ease::easeInOutBounce, .early = 2.45000f, .late = 11.65312f},
        {.type = Ease::easeInBack, .early = 1.19800f, .late = 6.29716f},
        {.type = Ease::easeOutBack, .early = 11.07132f, .late = 12.29168f},
        {.type = Ease::easeInOutBack, .early = 1.21167f, .late = 12.68240f},
        {.type = Ease::easeInElastic, .early = 1.96094f, .late = -1.53553f},
        {.type = Ease::easeOutElastic, .early = 10.75000f, .late = 11.98619f},
        {.type = Ease::easeInOutElastic, .early = 1.84375f, .late = 12.01953f},
    };
    // The table has to be one row shorter than the numeric value of max, so an enumerator added
    // before max without a row stops the build. This compares counts only and would not notice a
    // curve listed twice.
    static_assert(std::size(cases) + 1 == static_cast<std::size_t>(Ease::max));
    for (const Case& c : cases) {
        // Adds the enumerator's number to a failure message, since the loop gives the same line
        // for all curves.
        SCOPED_TRACE(static_cast<int>(c.type));
        EXPECT_NEAR(MathUtil::Curve(c.type, 2, 12, 0.3f), c.early, 1e-4f);
        EXPECT_NEAR(MathUtil::Curve(c.type, 2, 12, 0.85f), c.late, 1e-4f);
        // The ends need a wider tolerance than the table: easeInExpo starts at 2 + 10 / 1024,
        // about 2.0098, and not exactly at 2.
        EXPECT_NEAR(MathUtil::Curve(c.type, 2, 12, 0), 2, 0.01f);
        EXPECT_NEAR(MathUtil::Curve(c.type, 2, 12, 1), 12, 0.01f);
    }
}

TEST(MathUtil, EasingCurvesExtrapolate) {
    // Progress past 1 is limited by linear but not by easeInQuad, which goes on to 10 * 1.5 * 1.5
    // = 22.5. At progress 0 easeInExpo is still 1/1024 of the range away from its start.
    EXPECT_EQ(MathUtil::linear(0, 10, 1.5f), 10);
    EXPECT_EQ(MathUtil::easeInQuad(0, 10, 1.5f), 22.5f);
    EXPECT_EQ(MathUtil::easeInExpo(0, 1024, 0), 1);
}

TEST(MathUtil, AnInvalidCurveLogsAndReturnsTheEnd) {
    std::string said;
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) { said = line.text; });
    // No enumerator has the number 77. Halfway along, the result is the end value 12, so a bad
    // type finishes a movement at once instead of stopping it.
    EXPECT_EQ(MathUtil::Curve(static_cast<Ease>(77), 2, 12, 0.5f), 12);
    EXPECT_EQ(said, "未知的类型:77");
}

TEST(MathUtil, AnglesGoTheShortWay) {
    // The plain difference is -340, so the blend takes +20 and adds half of it. The result is not
    // wrapped back: 350 + 10 stays 360 and does not become 0.
    EXPECT_EQ(MathUtil::clerp(350, 10, 0.5f), 360);
    EXPECT_EQ(MathUtil::clerp(10, 350, 0.5f), 0);
    EXPECT_EQ(MathUtil::clerp(10, 100, 0.5f), 55);
}

TEST(MathUtil, PicksByWeightAndLeavesTheWeightsAlone) {
    using Item = vj::Pair<std::string, std::int32_t>;
    // Collects the distinct results of 100 draws from the same constant list. With two equal
    // weights the chance of missing one of them is about 2 to the power of -99, so the test is
    // stable without a seed.
    const auto picked = [](const std::vector<Item>& items) {
        std::set<std::string> seen;
        for (int i = 0; i < 100; ++i) seen.insert(MathUtil::GetRandomByWeight<std::string>(items));
        return seen;
    };
    EXPECT_EQ(picked({{"a", 0}, {"b", 5}}), std::set<std::string>{"b"});
    EXPECT_EQ(picked({{"a", 1}, {"b", 1}}), (std::set<std::string>{"a", "b"}));
    // With a total weight of zero there is nothing to draw, and the call still returns instead of
    // failing.
    EXPECT_EQ(picked({{"a", 0}}), std::set<std::string>{""});
    EXPECT_EQ(picked({}), std::set<std::string>{""});
}

TEST(MathUtil, RectanglesTakeTheirCornersInAnyOrder) {
    // The smaller x and y become the origin, (2, 1), and the absolute differences become the size,
    // (3, 6).
    EXPECT_EQ(MathUtil::GetRectByTwoPoint({5, 1}, {2, 7}), (engine::Rect{2, 1, 3, 6}));
    EXPECT_EQ(MathUtil::GetRectByCenter(5, 5, 4, 2), (engine::Rect{3, 4, 4, 2}));
    EXPECT_TRUE(MathUtil::CanRect({5, 1}, {2, 7}));
    // Equal x values would give a rectangle without width, which is refused.
    EXPECT_FALSE(MathUtil::CanRect({5, 1}, {5, 7}));
}

}  // namespace
}  // namespace rail
