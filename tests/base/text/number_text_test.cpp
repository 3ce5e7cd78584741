/*
 * Checks the text forms of numbers and bools in both directions. ToText rounds to 15 digits for
 * double and 7 for float, while ExactText gives enough digits for Parse to return the same number.
 * TryParse answers bad text with an empty optional, and Parse throws: FormatException if the text
 * is not a number, OverflowException if the number doesn't fit the type.
 */
#include "base/text/number_text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "base/error/exception.h"

namespace rail {

TEST(NumberText, ShowsGeneralForm) {
    struct Case {
        double number;
        std::string_view shown, exact;
    };
    // The exponent form is chosen after rounding: 999999999999999.9 becomes 1E+15 at 15 digits,
    // but its exact text still has the plain form. 1700000000123456 has 16 digits, so the shown
    // text is rounded in the last place. Negative zero keeps its sign only in the exact text.
    const Case cases[] = {
        {.number = 0, .shown = "0", .exact = "0"},
        {.number = -0.0, .shown = "0", .exact = "-0"},
        {.number = -12.5, .shown = "-12.5", .exact = "-12.5"},
        {.number = 0.1 + 0.2, .shown = "0.3", .exact = "0.30000000000000004"},
        {.number = 100000000000000, .shown = "100000000000000", .exact = "100000000000000"},
        {.number = 1e21, .shown = "1E+21", .exact = "1E+21"},
        {.number = 1700000000123456, .shown = "1.70000000012346E+15", .exact = "1.700000000123456E+15"},
        {.number = 0.0001, .shown = "0.0001", .exact = "0.0001"},
        {.number = 0.00001, .shown = "1E-05", .exact = "1E-05"},
        {.number = 999999999999999.9, .shown = "1E+15", .exact = "999999999999999.9"},
        {.number = std::nan(""), .shown = "NaN", .exact = "NaN"},
        {.number = -INFINITY, .shown = "-Infinity", .exact = "-Infinity"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(ToText(c.number), c.shown);
        EXPECT_EQ(ExactText(c.number), c.exact);
    }
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(16777216.0f), "1.677722E+07");
    EXPECT_EQ(ExactText(16777216.0f), "1.6777216E+07");
    EXPECT_EQ(ToText(true), "True");
    EXPECT_EQ(ToText(std::numeric_limits<std::int64_t>::min()), "-9223372036854775808");
    EXPECT_EQ(ToText(std::uint8_t{200}), "200");
}

TEST(NumberText, ExactTextReadsBackAsTheSameNumber) {
    // Starts at the smallest double above zero, so subnormal numbers are covered too. The factor
    // 1.1e7 crosses the whole range in under a hundred steps.
    for (double number = 5e-324; number < 1e308; number *= 1.1e7) EXPECT_EQ(Parse<double>(ExactText(number)), number);
    for (float number = 1.4e-45f; number < 1e37f; number *= 23.7f) EXPECT_EQ(Parse<float>(ExactText(number)), number);
}

TEST(NumberText, ParsesIntegers) {
    EXPECT_EQ(TryParse<int>(" +42\t"), 42);
    EXPECT_EQ(TryParse<int>("-2147483648"), -2147483648);
    EXPECT_EQ(TryParse<std::uint64_t>("18446744073709551615"), 18446744073709551615u);
    EXPECT_EQ(TryParse<std::int8_t>("-128"), -128);
    // The last one is a full-width digit, which doesn't count as a digit here.
    for (const char* text : {"", " ", "-", "4.2", "1e3", "0x10", "1,000", "4 2", "--4", "４"}) {
        EXPECT_FALSE(TryParse<int>(text)) << text;
        EXPECT_THROW(Parse<int>(text), FormatException) << text;
    }
    for (const char* text : {"2147483648", "-2147483649", "99999999999999999999999"}) {
        EXPECT_FALSE(TryParse<int>(text)) << text;
        EXPECT_THROW(Parse<int>(text), OverflowException) << text;
    }
    // A minus sign is valid syntax even for an unsigned type, so this is a number out of range and
    // not bad text.
    EXPECT_THROW(Parse<std::uint32_t>("-1"), OverflowException);
}

TEST(NumberText, ParsesRealNumbers) {
    struct Case {
        std::string_view text;
        double number;
    };
    // Commas may stand among the digits before the point, but not in front or after the point. A
    // number too small for the type, such as 1e-999, becomes 0 without an error, whereas one too
    // large throws.
    constexpr Case cases[] = {
        {.text = " 1,024.5 ", .number = 1024.5},
        {.text = "+1.5E-3", .number = 0.0015},
        {.text = "-.5", .number = -0.5},
        {.text = "5.", .number = 5},
        {.text = "0.0000e999999", .number = 0},
        {.text = "1e-999", .number = 0},
        {.text = "-Infinity", .number = -INFINITY},
    };
    for (const Case& c : cases) EXPECT_EQ(TryParse<double>(c.text), c.number) << c.text;
    EXPECT_TRUE(std::isnan(Parse<float>("NaN")));
    EXPECT_EQ(TryParse<float>("0." + std::string(60, '0') + "1"), 0.0f);

    for (const char* text : {"", ".", "5f", "1e", "1.2.3", ",5", "1.5,0", "inf", "nan", "0x1p3"}) {
        EXPECT_THROW(Parse<double>(text), FormatException) << text;
    }
    EXPECT_THROW(Parse<double>("1e999"), OverflowException);
    // 1e60 fits a double but is beyond the largest float, about 3.4e38.
    EXPECT_THROW(Parse<float>("1" + std::string(60, '0')), OverflowException);
}

TEST(NumberText, ParsesBools) {
    EXPECT_EQ(TryParse<bool>(" TRUE "), true);
    EXPECT_EQ(TryParse<bool>("False"), false);
    EXPECT_EQ(TryParse<bool>("1"), std::nullopt);
}

TEST(NumberText, ErrorNamesTheText) {
    try {
        Parse<std::int8_t>("300");
        FAIL();
    } catch (const OverflowException& error) {
        EXPECT_EQ(error.Message(), "expected a whole number from -128 to 127, got \"300\"");
    }
}

}  // namespace rail
