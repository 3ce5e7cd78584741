/*
 * Checks the results of the formula parser on fixed-point numbers, where 10000 is one, and its
 * errors for malformed text.
 */
#include "battle/skills/compute_expression.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"

namespace rail::battle {
namespace {

// Operators of the same rank group from the right: 100000-30000-20000 is 10 - (3 - 2) = 9, and
// 100000/20000/50000 is 10 / (2 / 5) = 25. Dividing by zero gives 0.
TEST(ComputeExpression, KeepsTheGroupingThatFormulasAreWrittenFor) {
    const std::int64_t variables[] = {-5000, 30000};
    const std::pair<std::string, std::int64_t> cases[] = {
        {" 30000 ", 30000},
        {"20000*15000", 30000},
        {"10000+20000*30000-10000", 60000},
        {"100000-30000-20000", 90000},
        {"100000/20000/50000", 250000},
        {"20000*30000/60000", 10000},
        {"（10000+20000）*30000", 90000},
        {"((10000+20000)*(50000-10000))", 120000},
        {"-(10000+20000)", 0},
        {"(-50000+30000)", -20000},
        {"-50000+30000", -20000},
        {"10000/0", 0},
        {"(20000*{0})-{0}", -5000},
        {"-{0} +({1})", 35000},
        {"{1}*{1}/{2}", 0},
    };
    for (const auto& [text, value_SN] : cases) {
        EXPECT_EQ(ComputeExpression().AddNode(text)->GetValueSN(variables), value_SN) << text;
    }
}

TEST(ComputeExpression, AMalformedTextThrowsAndLeavesTheParserUsable) {
    // One parser serves all the texts, so anything left over from a failed one would spoil the 6 /
    // 2 = 3 that follows it.
    ComputeExpression parser;
    for (const char* text : {"", "x", "10000+", "20000*-5000", "10000*20000)", "(10000+"}) {
        EXPECT_THROW(parser.AddNode(text), FormatException) << text;
        EXPECT_EQ(parser.AddNode("60000/20000")->GetValueSN(), 30000);
    }
}

}  // namespace
}  // namespace rail::battle
