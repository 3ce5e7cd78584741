/*
 * Fixes the results of the loose conversions and operators that scripts rely on, mostly as tables
 * of inputs and expected values. The first tests turn values of different kinds into integers,
 * numbers and bools; the later ones add, compare and multiply. The outcome often depends on the
 * kind of the input and not just its value, so the literal types in the tables matter.
 */
#include "script/dynamic/wide_cast.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "script/dynamic/dynamic_object.h"
#include "script/dynamic/sparse_array.h"
#include "tests/script/dynamic/undefined.h"

namespace rail::as3r {
namespace {

constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
constexpr std::int32_t highest = std::numeric_limits<std::int32_t>::max();
const Value nan = std::nan("");
const Value object = MakeShared<AS3DynamicObject>();

TEST(WideCast, ReadsAnyValueAsAnInt) {
    struct Case {
        Value from;
        std::int32_t to;
    };
    // Doubles are cut towards zero and limited to the int range, except that infinity gives the
    // lowest int. Floats round halves to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. Text
    // that isn't a whole decimal number gives 0.
    const Case cases[] = {
        {.from = 3.9, .to = 3},
        {.from = -3.9, .to = -3},
        {.from = nan, .to = 0},
        {.from = 1e10, .to = highest},
        {.from = -1e10, .to = lowest},
        {.from = INFINITY, .to = 0},  // a float uses the standard conversion; see below
        {.from = std::numeric_limits<double>::infinity(), .to = lowest},
        {.from = " 42 ", .to = 42},
        {.from = "4.2", .to = 0},
        {.from = "0x10", .to = 0},
        {.from = true, .to = 1},
        {.from = 2.5f, .to = 2},
        {.from = 3.5f, .to = 4},
        {.from = nullptr, .to = 0},
        {.from = undefined, .to = 0},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(Describe(c.from));
        // This entry is expected to throw, so its "to" value isn't used.
        if (c.from.Kind() == ValueKind::Float && std::isinf(c.from.Real())) {
            EXPECT_THROW(WideCast::ToInt(c.from), OverflowException);
        } else {
            EXPECT_EQ(WideCast::ToInt(c.from), c.to);
        }
    }
    EXPECT_THROW(WideCast::ToInt(3000000000u), OverflowException);
    EXPECT_THROW(WideCast::ToInt(object), InvalidCastException);
}

TEST(WideCast, ReadsAnyValueAsAnUnsignedInt) {
    // The double -1.0 wraps round to the highest unsigned value, while 5e9 is limited to it. The
    // int -1 below throws instead.
    EXPECT_EQ(WideCast::ToUint(-1.0), 4294967295u);
    EXPECT_EQ(WideCast::ToUint(5e9), 4294967295u);
    EXPECT_EQ(WideCast::ToUint(4e9), 4000000000u);
    EXPECT_EQ(WideCast::ToUint(nan), 0u);
    EXPECT_EQ(WideCast::ToUint("0x1F"), 31u);
    EXPECT_EQ(WideCast::ToUint("abc"), 0u);
    EXPECT_THROW(WideCast::ToUint(-1), OverflowException);
    // All 32 bits are set, which reads as -1 in a signed int.
    EXPECT_EQ(WideCast::string2Int("0xFFFFFFFF"), -1);
    // Without both "0x" the digits 12 are left, and hexadecimal 12 is 18.
    EXPECT_EQ(WideCast::string2Int("0x10x2"), 18);
    EXPECT_THROW(WideCast::string2Int("0x"), FormatException);
    EXPECT_THROW(WideCast::string2Uint("0x123456789"), OverflowException);
}

TEST(WideCast, ReadsAnyValueAsANumber) {
    EXPECT_EQ(WideCast::ToDouble("1,000"), 1000);
    EXPECT_EQ(WideCast::ToDouble("1e3"), 1000);
    EXPECT_EQ(WideCast::ToDouble(true), 1);
    for (const Value& value : {Value(), undefined, Value("abc"), object}) {
        EXPECT_TRUE(std::isnan(WideCast::ToDouble(value))) << Describe(value);
        EXPECT_TRUE(std::isnan(WideCast::ToFloat(value))) << Describe(value);
    }
}

TEST(WideCast, ConvertsAnyValueToABool) {
    // Text is true unless it is empty, whatever it says. NaN is true as well, unlike in
    // JavaScript.
    for (const Value& value : {Value("false"), Value("0"), nan, object, Value(-1), Value(true)}) {
        EXPECT_TRUE(WideCast::ToBoolean(value)) << Describe(value);
    }
    for (const Value& value : {Value(""), Value(0), Value(0.0), undefined, Value(), Value(false)}) {
        EXPECT_FALSE(WideCast::ToBoolean(value)) << Describe(value);
    }
}

TEST(WideCast, AddsAsScriptsDo) {
    struct Case {
        Value one, two, sum;
    };
    // Two ints give an int that wraps on overflow, while other pairs of numbers, bools or
    // undefined give a double. Text, null or an array on either side joins the texts: "1,2" and
    // "1" make "1,21".
    const Case cases[] = {
        {.one = 1, .two = 2, .sum = 3},
        {.one = highest, .two = 1, .sum = lowest},
        {.one = 1, .two = 2.5, .sum = 3.5},
        {.one = 1, .two = 2u, .sum = 3.0},
        {.one = true, .two = 1, .sum = 2.0},
        {.one = undefined, .two = 1, .sum = nan},
        {.one = "a", .two = 1, .sum = "a1"},
        {.one = "x", .two = true, .sum = "xTrue"},
        {.one = nullptr, .two = 1, .sum = "null1"},
        {.one = undefined, .two = "", .sum = "undefined"},
        {.one = AS3Array::Of({1, 2}), .two = 1, .sum = "1,21"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(WideCast::add(c.one, c.two), c.sum) << Describe(c.one) << " + " << Describe(c.two);
}

TEST(WideCast, ComparesLoosely) {
    struct Case {
        Value one, two;
        bool areEqual;
    };
    // Null and undefined equal each other but not 0. An int equals a double of the same value, yet
    // not an unsigned one, and objects are compared by identity.
    const Case cases[] = {
        {.one = nullptr, .two = undefined, .areEqual = true},
        {.one = 0, .two = nullptr, .areEqual = false},
        {.one = 0, .two = undefined, .areEqual = false},
        {.one = 1, .two = 1.0, .areEqual = true},
        {.one = nan, .two = std::nan(""), .areEqual = true},
        {.one = "1", .two = 1, .areEqual = true},
        {.one = true, .two = "True", .areEqual = true},
        {.one = 1u, .two = 1, .areEqual = false},
        {.one = object, .two = object, .areEqual = true},
        {.one = object, .two = MakeShared<AS3DynamicObject>(), .areEqual = false},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(WideCast::CompareAnyType(c.one, c.two), c.areEqual) << Describe(c.one) << " == " << Describe(c.two);
    }
    EXPECT_TRUE(WideCast::CompareStringAndObject(nullptr, undefined));
    EXPECT_TRUE(WideCast::CompareStringAndObject("undefined", undefined));
    EXPECT_FALSE(WideCast::CompareStringAndObject("abc", nullptr));
    // The number is written as "5" and compared as text, so "5.0" differs.
    EXPECT_FALSE(WideCast::CompareStringAndObject("5.0", 5));
}

TEST(WideCast, MultipliesFixedPointNumbers) {
    // The factors are scaled by 10000: 1.5 times 2 is 3, or 15000 * 20000 / 10000 = 30000. The
    // next product, -0.9999, is cut to 0 and not rounded down to -1. The last one is about 4.6e14
    // after dividing, too large for an int.
    EXPECT_EQ(WideCast::snMul(15000, 20000), 30000);
    EXPECT_EQ(WideCast::snMul(-1, 9999), 0);
    EXPECT_THROW(WideCast::snMul(highest, highest), OverflowException);
}

}  // namespace
}  // namespace rail::as3r
