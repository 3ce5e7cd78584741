/*
 * Checks calendar arithmetic, patterns and parsing of DateTime, and the text of TimeSpan. The
 * fixture replaces the clock and the local offset, which are shared state, so that the current
 * time and conversions to local time give fixed results. The TimeSpan test needs neither and does
 * without the fixture.
 */
#include "base/time/date_time.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/text/format.h"

namespace rail {

namespace {

// Noon on 2024-05-06 in UTC, with the local clock eight hours ahead.
class DateTimeTest : public testing::Test {
protected:
    DateTimeTest() {
        SetLocalOffset(TimeSpan::Minutes(8 * 60));
        SetClock([] { return DateTime({.year = 2024, .month = 5, .day = 6, .hour = 12}, TimeZone::Utc); });
    }
    // Takes both overrides back, or later tests in the same process would still see them.
    ~DateTimeTest() override {
        SetLocalOffset(std::nullopt);
        SetClock(nullptr);
    }
};

TEST_F(DateTimeTest, CountsFromTheEpoch) {
    EXPECT_EQ(DateTime({.year = 1970}, TimeZone::Utc).SinceEpoch(), TimeSpan());
    EXPECT_EQ(DateTime({.year = 2000}, TimeZone::Utc).SinceEpoch(), TimeSpan::Seconds(946684800));
    EXPECT_EQ(DateTime({.year = 1970}).SinceEpoch(), TimeSpan::Minutes(-8 * 60));  // unknown counts as local
    // Formatted without conversion to local time, or the hour would be 08.
    EXPECT_EQ(Format("{0}", DateTime::FromUnix(TimeSpan::Seconds(4102444800))), "2100/01/01 00:00:00");
    EXPECT_EQ(DateTime::UtcNow().ToLocal().Fields().hour, 20);
    EXPECT_EQ(DateTime::UtcNow().DayOfWeek(), 1);
    EXPECT_EQ(Format("{0}", DateTime::UtcNow().Date()), "2024/05/06 00:00:00");
}

TEST_F(DateTimeTest, RejectsInvalidDates) {
    // 2023 is no leap year, and the years 0 and 10000 lie just outside the range.
    for (const DateFields& fields :
         {DateFields{.year = 2023, .month = 2, .day = 29}, DateFields{.month = 13}, DateFields{.year = 0},
          DateFields{.year = 10000}, DateFields{.day = -1}, DateFields{.hour = 24}, DateFields{.second = -1}}) {
        EXPECT_THROW(DateTime{fields}, OutOfRangeException);
    }
    // The default DateTime is the earliest one, so there is nothing a second before it.
    EXPECT_THROW(DateTime() - TimeSpan::Seconds(1), OutOfRangeException);
    EXPECT_EQ(DateTime().ToUtc(), DateTime());  // in UTC it would be before year 1
}

TEST_F(DateTimeTest, WritesPatterns) {
    // A tick is 100 ns, so 1234567 ticks are 0.1234567 s; ff shows the first two of these digits
    // and fff the first three.
    const DateTime time({.year = 2024, .month = 5, .day = 6, .hour = 7, .minute = 8, .second = 9, .ticks = 1234567});
    struct Case {
        std::string_view pattern, text;
    };
    constexpr Case cases[] = {
        {.pattern = "{0:yyyy/MM/dd HH:mm:ss.ff}", .text = "2024/05/06 07:08:09.12"},
        {.pattern = "{0:yyyy-MM-ddTHH:mm:ssZ}", .text = "2024-05-06T07:08:09Z"},
        {.pattern = "{0:yyyyMMddHHmmss}", .text = "20240506070809"},
        {.pattern = "{0:HHmmssfff}", .text = "070809123"},
        {.pattern = "{0}", .text = "2024/05/06 07:08:09"},
    };
    for (const Case& c : cases) EXPECT_EQ(Format(c.pattern, time), c.text);
}

TEST_F(DateTimeTest, ReadsUsualForms) {
    struct Case {
        std::string_view text, time;
    };
    // If the year doesn't come first, the month does. A missing year or date is taken from the
    // clock: 07/09 gets the year 2024, and 07:08 the whole of today. A time with an offset is
    // converted to UTC, so 07:08:09+08:00 becomes 23:08:09 of the day before.
    constexpr Case cases[] = {
        {.text = "2024/05/06 07:08:09.25", .time = "2024/05/06 07:08:09.2500000"},
        {.text = " 2024-5-6 ", .time = "2024/05/06 00:00:00.0000000"},
        {.text = "05/06/2023 7:08", .time = "2023/05/06 07:08:00.0000000"},
        {.text = "2023/07", .time = "2023/07/01 00:00:00.0000000"},
        {.text = "07/09", .time = "2024/07/09 00:00:00.0000000"},
        {.text = "07:08", .time = "2024/05/06 07:08:00.0000000"},
        {.text = "20230506070809", .time = "2023/05/06 07:08:09.0000000"},
        {.text = "2024-05-06T07:08:09Z", .time = "2024/05/06 07:08:09.0000000"},
        {.text = "2024-05-06T07:08:09+08:00", .time = "2024/05/05 23:08:09.0000000"},
    };
    for (const Case& c : cases) EXPECT_EQ(Format("{0:yyyy/MM/dd HH:mm:ss.fffffff}", DateTime::Parse(c.text)), c.time);
    EXPECT_EQ(DateTime::Parse("2024-05-06T07:08:09Z").Zone(), TimeZone::Utc);

    for (const char* text : {"", "-", "2024", "2023-02-29", "2024/05/06 25:00", "2024/05/06 07:", "1/2/3/4",
                             "2024/05/06x", "05/06/07", "202405061"}) {
        EXPECT_THROW(DateTime::Parse(text), FormatException) << text;
    }
}

TEST(TimeSpan, ShowsDaysAndFractionOnlyIfAny) {
    EXPECT_EQ(Format("{0}", TimeSpan::Seconds(90)), "00:01:30");
    EXPECT_EQ(Format("{0}", TimeSpan{12345678}), "00:00:01.2345678");
    // 93600250 ms are 26 hours and a quarter of a second, hence 1 day and 02:00:00; the sign
    // stands once in front.
    EXPECT_EQ(Format("{0}", -TimeSpan::Milliseconds(93600250)), "-1.02:00:00.2500000");
}

}  // namespace

}  // namespace rail
