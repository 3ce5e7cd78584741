/*
 * Checks conversions between calendar dates and Unix time, and the stopwatch's log lines. The
 * local offset and the clock are global to the program, so the tests that replace them put them
 * back before they end.
 */
#include "core/util/time_tool.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/time/date_time.h"
#include "engine/log/log.h"

namespace rail {
namespace {

TEST(TimeTool, StampsDatesAsUtc) {
    // With an offset of eight hours, any use of local time would move the results by 28800
    // seconds.
    SetLocalOffset(TimeSpan::Minutes(8 * 60));
    EXPECT_EQ(TimeTool::TimeStamp(1970, 1, 1, 0, 0, 0), 0);
    EXPECT_EQ(TimeTool::TimeStamp(2000, 1, 1, 0, 0, 0), 946684800);
    // The fraction of a second is cut off, not rounded up.
    EXPECT_EQ(TimeTool::TimeStamp("2024/05/06 07:08:09.999"), TimeTool::TimeStamp(2024, 5, 6, 7, 8, 9));
    SetLocalOffset({});

    EXPECT_THROW(TimeTool::TimeStamp("2024-05-06 07:08"), ArgumentException);
    EXPECT_THROW(TimeTool::TimeStamp("99999999999-05-06 07:08:09"), OverflowException);
    EXPECT_THROW(TimeTool::TimeStamp(2023, 2, 30, 0, 0, 0), OutOfRangeException);
}

TEST(TimeTool, TimestampsWorkBeyond2038) {
    // 5000000 ticks of 100 nanoseconds are half a second, which only the millisecond stamp shows.
    // The seconds exceed 2147483647, the largest 32-bit value.
    SetClock([] { return DateTime({.year = 2040, .month = 1, .day = 1, .ticks = 5000000}, TimeZone::Utc); });
    EXPECT_EQ(TimeTool::UnixTimeStamp(), 2208988800);
    EXPECT_EQ(TimeTool::UnixMillisecondsTimeStamp(), 2208988800500.0);
    SetClock(nullptr);
}

TEST(TimeTool, StopwatchLogsWhatItMeasured) {
    std::vector<std::string> said;
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) { said.push_back(line.text); });
    TimeTool::StartCount("load");
    const TimeSpan passed = TimeTool::StopCount("load ");
    EXPECT_GE(passed.ticks, 0);
    ASSERT_EQ(said.size(), 2u);
    EXPECT_EQ(said[0], "<color=black>测试: load 计时开始</color>");
    // The space before the time comes from the text given to StopCount. The last digits vary, so
    // only the beginning is compared.
    EXPECT_TRUE(said[1].starts_with("<color=black>测试: load 00:00:0")) << said[1];
}

}  // namespace
}  // namespace rail
