#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/time/date_time.h"

namespace rail {

// The framework's clock, which counts milliseconds from the start of 1970 in UTC, and its texts.
class UtilsTime {
public:
    enum class DateFormat : std::int32_t {
        YyyyMmDdHhMmSsMs,
        YyyyMmDdHhMmSs,
        YyyyMmDdHhMmSs_0,  // without anything between the numbers
        YyyyMmDdTHhMmSsZ,
        YyyyMmDdHhMm,
        YyyyMmDdHh,
        YyyyMmDd,
        YyyyMm,
        MmDdYyyy,
        MmDd,
        MmDdHhMmSsMs,
        MmDdHhMmSs,
        MmDdHhMm,
        HhMmSsMs,
        HhMmSs,
        HhMm,
        MmSsMs,
        MmSs,
        SsMs,
        Ss,
    };
    static std::string_view ConvertDateFormat(DateFormat iFormat);

    static std::int64_t GetCurDateTimeTicks() { return GetDateTimeTicks(DateTime::UtcNow()); }
    static std::int64_t GetDateTimeTicks(DateTime iDateTime) { return iDateTime.SinceEpoch().InMilliseconds(); }
    // Any of the formats above; throws Format for what is no date.
    static std::int64_t GetDateTimeTicks(std::string_view iDateTime) {
        return GetDateTimeTicks(DateTime::Parse(iDateTime));
    }
    // "Invalid" for times before the clock's start.
    static std::string ConvertByFormat(std::int64_t iTimeTicks, DateFormat iFormat = DateFormat::YyyyMmDdHhMmSs,
                                       bool iDisplayUtc = false);

    // Windows of dates on the player's clock. No text and "-" set no limit.
    static bool IsBeforeDate(std::string_view iStartDate);
    static bool CheckDate(std::string_view iStartDate, std::string_view iEndDate);  // the end's own day is outside

    static std::int64_t ConvertToMilliSecond(std::int64_t iValue) { return TimeSpan{iValue}.InMilliseconds(); }
    static float ConvertToSecond(std::int64_t iTimeTick) { return static_cast<float>(iTimeTick) / 1000; }
    static float ConvertToMinute(std::int64_t iTimeTick) { return static_cast<float>(iTimeTick) / 60'000; }
    static float ConvertToHour(std::int64_t iTimeTick) { return static_cast<float>(iTimeTick) / 3'600'000; }
    static std::int64_t GetDeltaDateTimeTicks(std::int64_t iStart, std::int64_t iCurrent) {
        return iCurrent - iStart < 2 ? 0 : iCurrent - iStart;
    }

    // "1h" in short, "1h 2m 3s 4ms" in full, "1h 2m" with a depth of 2.
    static std::string ConvertToDisplayTime(std::int64_t iTimeValue, bool iIsShort = true, int iDepth = 0);
    static std::string GetDisplayDeltaTime(std::int64_t iTime, bool iIsShort = true) {
        return GetDisplayDeltaTime(iTime, GetCurDateTimeTicks(), iIsShort);
    }
    static std::string GetDisplayDeltaTime(std::int64_t iStart, std::int64_t iCurrent, bool iIsShort = true) {
        return ConvertToDisplayTime(iCurrent - iStart, iIsShort);
    }
};

}  // namespace rail
