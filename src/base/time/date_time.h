#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/time/time_span.h"

namespace rail {

// Conversions treat Unknown as local time.
enum class TimeZone : std::uint8_t { Unknown, Utc, Local };

struct DateFields {
    int year = 1, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0;
    int ticks = 0;  // fraction of the second
};

// A date and time from year 1 to 9999, with a resolution of 100 nanoseconds.
class DateTime {
public:
    DateTime() = default;
    // Throws OutOfRangeException for a date or time that doesn't exist.
    DateTime(const DateFields& fields, TimeZone zone = TimeZone::Unknown);
    // Ticks since the start of year 1.
    static DateTime FromTicks(std::int64_t ticks, TimeZone zone = TimeZone::Unknown);
    static DateTime FromUnix(TimeSpan sinceEpoch) { return FromTicks(epochTicks + sinceEpoch.ticks, TimeZone::Utc); }
    static DateTime UtcNow();

    // Accepts "2024/05/06 07:08:09.5", "05/06/2024", "5-6", "07:08", "20240506070809" and "2024-05-06T07:08:09Z". The
    // date defaults to today, the year to the current one, the day to the first. Throws FormatException.
    static DateTime Parse(std::string_view text);

    DateTime ToUtc() const;
    DateTime ToLocal() const;
    DateTime Date() const { return FromTicks(_ticks - _ticks % TimeSpan::perDay, _zone); }  // midnight

    std::int64_t Ticks() const { return _ticks; }
    TimeZone Zone() const { return _zone; }
    DateFields Fields() const;
    int DayOfWeek() const;                                                 // 0 is Sunday
    TimeSpan SinceEpoch() const { return {ToUtc()._ticks - epochTicks}; }  // 1970-01-01 00:00 UTC

    // Comparison and subtraction ignore the time zone.
    friend std::strong_ordering operator<=>(DateTime a, DateTime b) { return a._ticks <=> b._ticks; }
    friend bool operator==(DateTime a, DateTime b) { return a._ticks == b._ticks; }
    friend DateTime operator+(DateTime a, TimeSpan b) { return FromTicks(a._ticks + b.ticks, a._zone); }
    friend DateTime operator-(DateTime a, TimeSpan b) { return a + -b; }
    friend TimeSpan operator-(DateTime a, DateTime b) { return {a._ticks - b._ticks}; }

private:
    static constexpr std::int64_t epochTicks = 719'162 * TimeSpan::perDay;

    std::int64_t _ticks = 0;
    TimeZone _zone = TimeZone::Unknown;
};

// The pattern understands yyyy MM dd HH mm ss, and f… for fractional seconds; other characters are copied. The default
// is "yyyy/MM/dd HH:mm:ss".
void AppendText(std::string& out, const DateTime& time, std::string_view pattern = {});

// The offset of local time from UTC. Taken from the system unless overridden.
void SetLocalOffset(std::optional<TimeSpan> offset);
// Overrides the clock behind `DateTime::UtcNow`. Null restores the system clock.
void SetClock(DateTime (*readUtc)());

}  // namespace rail
