/*
 * Checks Format, which replaces numbered placeholders such as {0:N2} with its arguments: text,
 * numbers, Values, enumerations and types that bring their own AppendText. Tables pair each number
 * pattern with its expected text. For invalid patterns the whole message is compared, because it
 * has to lead to the faulty pattern.
 */
#include "base/text/format.h"

#include <gtest/gtest.h>

#include <limits>

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail {

namespace {

struct Point {
    int x, y;
};
// Receives what follows the colon in the placeholder as it stands: {0:px} passes "px", which ends
// up behind y. It calls Format itself, so Format must allow nested calls.
void AppendText(std::string& out, const Point& point, std::string_view pattern) {
    out += Format("<{0} {1}{2}>", point.x, point.y, pattern);
}

enum class Colour { Red };

}  // namespace

TEST(Format, FillsNumberedPlaceholders) {
    EXPECT_EQ(Format("{1} {0}/{1}", 3, "of"), "of 3/of");
    // Doubled braces stand for single ones, so three in a row are a literal brace and the start of
    // a placeholder.
    EXPECT_EQ(Format("{{{0}}} {{}}", String("工厂")), "{工厂} {}");
    // An empty String and a null pointer both add nothing.
    EXPECT_EQ(Format("[{0}{1}]", String(), static_cast<const char*>(nullptr)), "[]");
    EXPECT_EQ(Format("{0} {1} {2}", true, 0.1f, std::string("x")), "True 0.1 x");
    EXPECT_EQ(Format("{0:px}", Point{.x = 1, .y = 2}), "<1 2px>");
    // A Value is formatted like its content, and an empty one adds nothing. Halves round away from
    // zero, so 0.25 becomes 0.3.
    EXPECT_EQ(Format("{0:D2} {1:F1} {2}{3}", Value(7), Value(0.25f), Value("x"), Value()), "07 0.3 x");
    EXPECT_EQ(Format("{0}", static_cast<Colour>(5)), "5");  // the enum isn't registered
    EXPECT_EQ(Format("plain"), "plain");
}

// In custom patterns a 0 forces a digit and a # shows one only if needed: 3 under 00.0# gives
// 03.0. The width of D counts digits without the sign, so -7 under D3 becomes -007. A negative int
// in hexadecimal shows its 32 bits, hence eight F for -1.
TEST(Format, RoundsAndLaysOutNumbers) {
    struct Case {
        std::string_view pattern;
        FormatArgument number;
        std::string_view text;
    };
    // Some rows guard limits. The double 1234567890123456789 keeps 15 significant digits and ends
    // in zeros, while the float 16777216 keeps all eight of its digits. A negative number that
    // rounds to zero loses its sign. The lowest 64-bit integer has no positive counterpart in its
    // own type, so its sign can't be removed by plain negation.
    const Case cases[] = {
        {.pattern = "{0:N0}%", .number = 12.5f, .text = "13%"},
        {.pattern = "{0:N0}", .number = -2.5, .text = "-3"},
        {.pattern = "{0:0.00}", .number = 1.005, .text = "1.01"},  // rounds the decimal form, not the binary value
        {.pattern = "{0:N1}%", .number = 0.256f * 100, .text = "25.6%"},
        {.pattern = "{0:N2}", .number = 1234567.891, .text = "1,234,567.89"},
        {.pattern = "{0:N2}", .number = 999.999, .text = "1,000.00"},
        {.pattern = "{0:N0}", .number = -1234567, .text = "-1,234,567"},
        {.pattern = "{0:N0}", .number = 16777216.0f, .text = "16,777,216"},
        {.pattern = "{0:F2}", .number = -0.001, .text = "0.00"},
        {.pattern = "{0:F2}", .number = 7, .text = "7.00"},
        {.pattern = "{0:F0}", .number = 1234567890123456789.0, .text = "1234567890123460000"},
        {.pattern = "{0:F0}", .number = 1e22, .text = "10000000000000000000000"},
        {.pattern = "{0:F2}", .number = std::numeric_limits<double>::quiet_NaN(), .text = "NaN"},
        {.pattern = "{0:0.##}", .number = 2.5, .text = "2.5"},
        {.pattern = "{0:0.}", .number = 2.5, .text = "3"},
        {.pattern = "{0:00.0#}", .number = 3, .text = "03.0"},
        {.pattern = "{0:#,##0}", .number = 12345, .text = "12,345"},
        {.pattern = "{0:E3}", .number = 12345, .text = "1.235E+004"},
        {.pattern = "{0:D3}", .number = -7, .text = "-007"},
        {.pattern = "{0:D3}", .number = 12345, .text = "12345"},
        {.pattern = "{0:X2}", .number = 10, .text = "0A"},
        {.pattern = "{0:X2}", .number = -1, .text = "FFFFFFFF"},
        {.pattern = "{0:x4}", .number = std::uint64_t{0xBEEF0}, .text = "beef0"},
        {.pattern = "{0}", .number = std::numeric_limits<std::uint64_t>::max(), .text = "18446744073709551615"},
        {.pattern = "{0:N0}", .number = std::numeric_limits<std::int64_t>::min(), .text = "-9,223,372,036,854,775,808"},
    };
    for (const Case& c : cases) EXPECT_EQ(Format(c.pattern, c.number), c.text) << c.pattern;
}

TEST(Format, ErrorNamesTheInvalidPattern) {
    struct Case {
        std::string_view pattern, message;
    };
    // Each pattern gets the single argument 1.5, so placeholder 2 has nothing to show. D is for
    // integers only and fails for this number, and an excessive precision is refused instead of
    // being written out.
    constexpr Case cases[] = {
        {.pattern = "{0} {2}", .message = "can't fill the pattern \"{0} {2}\": there is no argument 2, only 1"},
        {.pattern = "{name}", .message = "can't fill the pattern \"{name}\": {name} names no argument"},
        {.pattern = "{0", .message = "can't fill the pattern \"{0\": unmatched brace"},
        {.pattern = "0}", .message = "can't fill the pattern \"0}\": unmatched brace"},
        {.pattern = "{0:D3}", .message = "\"D3\" is not a valid format for floating-point numbers"},
        {.pattern = "{0:F999999999}", .message = "\"F999999999\" is not a valid format for numbers"},
    };
    for (const Case& c : cases) {
        try {
            Format(c.pattern, 1.5);
            // Reached only if Format didn't throw. The failure is recorded without ending the
            // loop, so the other patterns are still tried.
            ADD_FAILURE() << c.pattern;
        } catch (const FormatException& error) {
            EXPECT_EQ(error.Message(), c.message);
        }
    }
}

}  // namespace rail
