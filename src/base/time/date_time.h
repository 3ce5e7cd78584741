#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/time/time_span.h"

namespace rail {

// Which clock a reading is from. Unknown counts as local when it is converted.
enum class TimeZone : std::uint8_t { Unknown, Utc, Local };

// The fields of a calendar and a clock.
struct DateFields {
    int year = 1, month = 1, day = 1;
    int hour = 0, minute = 0, second = 0;
    int ticks = 0;  // of the second's fraction
};

// A date and time of day from year 1 to 9999, exact to 100 nanoseconds.
class DateTime {
public:
    DateTime() = default;
    // Throws OutOfRangeException for a date or time that doesn't exist.
    DateTime(const DateFields& fields, TimeZone zone = TimeZone::Unknown);
    // Counted from the start of year 1.
    static DateTime FromTicks(std::int64_t ticks, TimeZone zone = TimeZone::Unknown);
    static DateTime FromUnix(TimeSpan sinceEpoch) { return FromTicks(epochTicks + sinceEpoch.ticks, TimeZone::Utc); }
    static DateTime UtcNow();

    // Reads the usual forms: "2024/05/06 07:08:09.5", "05/06/2024", "5-6", "07:08", "20240506070809",
    // "2024-05-06T07:08:09Z". A missing date is today, a missing year this one, a missing day the
    // first. Throws FormatException.
    static DateTime Parse(std::string_view text);

    DateTime ToUtc() const;
    DateTime ToLocal() const;
    DateTime Date() const { return FromTicks(_ticks - _ticks % TimeSpan::perDay, _zone); }  // midnight

    std::int64_t Ticks() const { return _ticks; }
    TimeZone Zone() const { return _zone; }
    DateFields Fields() const;
    int DayOfWeek() const;                                                 // 0 is Sunday
    TimeSpan SinceEpoch() const { return {ToUtc()._ticks - epochTicks}; }  // 1970-01-01 00:00 UTC

    // These compare and count readings, whatever their zones.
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

// In a pattern, yyyy MM dd HH mm ss are the fields and f… the digits of the second's fraction; all
// else stands for itself. Without a pattern: "yyyy/MM/dd HH:mm:ss".
void AppendText(std::string& out, const DateTime& time, std::string_view pattern = {});

// The local clock's lead over UTC: the machine's, unless one is set.
void SetLocalOffset(std::optional<TimeSpan> offset);
// Where `DateTime::UtcNow` reads the time; none restores the machine's clock.
void SetClock(DateTime (*readUtc)());

}  // namespace rail
