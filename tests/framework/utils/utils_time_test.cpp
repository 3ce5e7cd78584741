#include "framework/utils/utils_time.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"

namespace rail {
namespace {

using Format = UtilsTime::DateFormat;

TEST(UtilsTime, DurationsBeginWithTheLargestUnitTheyReach) {
    struct Case {
        std::int64_t time;
        bool isShort;
        int depth;
        const char* text;
    };
    constexpr Case cases[] = {
        {999, false, 0, "999ms"},
        {999, true, 3, "999ms"},
        {1500, true, 0, "1s"},
        {59'999, false, 0, "59s 999ms"},
        {61'500, false, 1, "1m"},
        {61'500, false, 3, "1m 1s 500ms"},
        {3'600'000, false, 0, "1h 0m 0s 0ms"},
        {3'723'004, false, 2, "1h 2m"},
        {3'723'004, false, 3, "1h 2m 3s"},
        {3'723'004, false, 5, ""},
        {-5000, false, 0, "0h 0m -5s 0ms"},
        {90'000'000, true, 0, "25h"},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(UtilsTime::ConvertToDisplayTime(c.time, c.isShort, c.depth), c.text)
            << c.time << " depth " << c.depth;
    }
}

TEST(UtilsTime, DatesRoundTrip) {
    constexpr std::int64_t day = 86'400'000;
    EXPECT_EQ(UtilsTime::ConvertByFormat(0), "Invalid");
    EXPECT_EQ(UtilsTime::ConvertByFormat(day, Format::YyyyMmDd, true), "1970/01/02");
    EXPECT_EQ(UtilsTime::ConvertByFormat(day + 1230, Format::HhMmSsMs, true), "00:00:01.23");
    EXPECT_EQ(UtilsTime::ConvertDateFormat(static_cast<Format>(77)), "yyyy/MM/dd HH:mm");
    EXPECT_EQ(UtilsTime::GetDateTimeTicks("1970-01-02T00:00:01Z"), day + 1000);
    EXPECT_THROW(UtilsTime::GetDateTimeTicks("soon"), FormatException);
    EXPECT_EQ(UtilsTime::GetDeltaDateTimeTicks(10, 11), 0);
    EXPECT_EQ(UtilsTime::GetDeltaDateTimeTicks(10, 12), 2);
}

// 2024-05-06 01:00 at UTC+9, which is the previous day in UTC.
class DateWindow : public testing::Test {
protected:
    void SetUp() override {
        SetLocalOffset(TimeSpan::Minutes(9 * 60));
        SetClock([] { return DateTime({.year = 2024, .month = 5, .day = 5, .hour = 16}, TimeZone::Utc); });
    }
    void TearDown() override {
        SetLocalOffset(std::nullopt);
        SetClock(nullptr);
    }
};

TEST_F(DateWindow, OpensAndClosesAtThePlayersMidnight) {
    struct Case {
        const char* start;
        const char* end;
        bool isInside;
    };
    constexpr Case cases[] = {
        {"2024/05/06 00:00:00", "2024/05/07 00:00:00", true},
        {"2024/05/07 00:00:00", "-", false},
        {"", "2024/05/06 12:00:00", false},  // the end date is exclusive
        {"-", "", true},
    };
    for (const Case& c : cases)
        EXPECT_EQ(UtilsTime::CheckDate(c.start, c.end), c.isInside) << c.start << " to " << c.end;
    EXPECT_TRUE(UtilsTime::IsBeforeDate("2024/05/06 01:00:01"));
    EXPECT_FALSE(UtilsTime::IsBeforeDate("2024/05/06 00:59:59"));
    EXPECT_FALSE(UtilsTime::IsBeforeDate("-"));
    EXPECT_EQ(UtilsTime::GetCurDateTimeLocalTicks(), UtilsTime::GetCurDateTimeTicks())
        << "1970 began there earlier too";
}

}  // namespace
}  // namespace rail
