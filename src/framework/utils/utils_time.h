#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/time/date_time.h"

namespace rail {

// The framework's timestamps (Unix time in milliseconds) and their formatting.
class UtilsTime {
public:
    enum class DateFormat : std::int32_t {
        YyyyMmDdHhMmSsMs,
        YyyyMmDdHhMmSs,
        YyyyMmDdHhMmSs_0,  // without separators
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
    // Since 1970 began in local time. Differs from the above only if the time zone's UTC offset has changed since.
    static std::int64_t GetCurDateTimeLocalTicks() {
        return (DateTime::UtcNow().ToLocal() - DateTime::FromUnix({}).ToLocal()).InMilliseconds();
    }
    static std::int64_t GetDateTimeTicks(DateTime iDateTime) { return iDateTime.SinceEpoch().InMilliseconds(); }
    // Accepts any of the formats above. Throws FormatException for an invalid date.
    static std::int64_t GetDateTimeTicks(std::string_view iDateTime) {
        return GetDateTimeTicks(DateTime::Parse(iDateTime));
    }
    // Returns "Invalid" for times before 1970.
    static std::string ConvertByFormat(std::int64_t iTimeTicks, DateFormat iFormat = DateFormat::YyyyMmDdHhMmSs,
                                       bool iDisplayUtc = false);

    // Date range checks in local time. An empty string or "-" means no limit.
    static bool IsBeforeDate(std::string_view iStartDate);
    static bool CheckDate(std::string_view iStartDate, std::string_view iEndDate);  // the end date is exclusive

    static std::int64_t ConvertToMilliSecond(std::int64_t iValue) { return TimeSpan{iValue}.InMilliseconds(); }
    static float ConvertToSecond(std::int64_t iTimeTick) { return static_cast<float>(iTimeTick) / 1000; }
    static float ConvertToMinute(std::int64_t iTimeTick) { return static_cast<float>(iTimeTick) / 60'000; }
    static float ConvertToHour(std::int64_t iTimeTick) { return static_cast<float>(iTimeTick) / 3'600'000; }
    static std::int64_t GetDeltaDateTimeTicks(std::int64_t iStart, std::int64_t iCurrent) {
        return iCurrent - iStart < 2 ? 0 : iCurrent - iStart;
    }

    // "1h" in short form, "1h 2m 3s 4ms" in full, "1h 2m" with a depth of 2.
    static std::string ConvertToDisplayTime(std::int64_t iTimeValue, bool iIsShort = true, int iDepth = 0);
    static std::string GetDisplayDeltaTime(std::int64_t iTime, bool iIsShort = true) {
        return GetDisplayDeltaTime(iTime, GetCurDateTimeTicks(), iIsShort);
    }
    static std::string GetDisplayDeltaTime(std::int64_t iStart, std::int64_t iCurrent, bool iIsShort = true) {
        return ConvertToDisplayTime(iCurrent - iStart, iIsShort);
    }
};

}  // namespace rail
