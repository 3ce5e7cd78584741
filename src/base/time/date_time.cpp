/*
 * Stores a point in time as ticks since the start of year 1 with a zone mark, and converts between
 * ticks, calendar fields and zones. The constructor from fields and FromTicks both keep the ticks
 * from 0 up to but not including endTicks, and the divisions in Fields and DayOfWeek rely on them
 * not being negative. SetClock and SetLocalOffset override the system's clock and time zone for
 * the whole process, and affect later calls to UtcNow and the conversions.
 */
#include "base/time/date_time.h"

#include <atomic>
#include <chrono>
#include <ctime>

#include "base/error/exception.h"
#include "base/text/format.h"

namespace rail {

namespace {

constexpr std::int64_t endTicks = 3'652'059 * TimeSpan::perDay;  // the end of year 9999
// Days from the start of year 1 to 1 January 1970, where Unix time and sys_days begin.
constexpr std::int64_t epochDays = 719'162;

// Marks that no offset is set. Zero can't do this, as it is a valid offset.
constexpr std::int64_t noOffset = INT64_MIN;
std::atomic<std::int64_t> setOffset = noOffset;
std::atomic<DateTime (*)()> clockSource = nullptr;

TimeSpan LocalOffset(DateTime utc) {
    if (const std::int64_t ticks = setOffset; ticks != noOffset) return {ticks};
    const std::time_t seconds = utc.Ticks() / TimeSpan::perSecond - epochDays * 86'400;
    std::tm local{};
    localtime_r(&seconds, &local);
    // tm_gmtoff is the offset in force at that moment, with summer time included.
    return TimeSpan::Seconds(local.tm_gmtoff);
}

// Clamped: near the calendar's ends the shifted time may be out of range.
DateTime Shift(DateTime time, TimeSpan by, TimeZone zone) {
    return DateTime::FromTicks(std::clamp<std::int64_t>(time.Ticks() + by.ticks, 0, endTicks - 1), zone);
}

}  // namespace

DateTime::DateTime(const DateFields& f, TimeZone zone) : _zone(zone) {
    const std::chrono::year_month_day date{std::chrono::year(f.year), std::chrono::month(f.month),
                                           std::chrono::day(f.day)};
    const auto isWithin = [](int number, int end) { return number >= 0 && number < end; };
    const bool isTime = isWithin(f.hour, 24) && isWithin(f.minute, 60) && isWithin(f.second, 60) &&
                        isWithin(f.ticks, TimeSpan::perSecond);
    // ok() rejects days that the month lacks, such as 30 February, and isWithin rejects second 60,
    // so leap seconds can't be stored. DateTime::Parse relies on this exception to notice its -1
    // marks.
    if (f.year < 1 || f.year > 9999 || f.month < 1 || f.day < 1 || !date.ok() || !isTime) {
        throw OutOfRangeException(Format("there is no {0:D4}-{1:D2}-{2:D2} {3:D2}:{4:D2}:{5:D2}", f.year, f.month,
                                         f.day, f.hour, f.minute, f.second));
    }
    const std::int64_t days = epochDays + std::chrono::sys_days(date).time_since_epoch().count();
    _ticks = days * TimeSpan::perDay + f.hour * TimeSpan::perHour + f.minute * TimeSpan::perMinute +
             f.second * TimeSpan::perSecond + f.ticks;
}

DateTime DateTime::FromTicks(std::int64_t ticks, TimeZone zone) {
    if (ticks < 0 || ticks >= endTicks)
        throw OutOfRangeException(Format("tick {0} is outside the years 1 to 9999", ticks));
    DateTime time;
    time._ticks = ticks;
    time._zone = zone;
    return time;
}

DateTime DateTime::UtcNow() {
    if (const auto read = clockSource.load()) return read();
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    // A tick is 100 nanoseconds.
    return FromUnix({std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100});
}

DateTime DateTime::ToUtc() const {
    if (_zone == TimeZone::Utc) return *this;
    // The offset depends on the UTC time being computed, so estimate that first.
    const DateTime nearly = Shift(*this, -LocalOffset(*this), TimeZone::Utc);
    // Suppose the offset goes from -5 to -4 hours at 07:00 UTC. For 04:00 local time, the first
    // lookup treats 04:00 as UTC, finds -5 and estimates 09:00. The second lookup, at 09:00, finds
    // -4 and gives the right 08:00.
    return Shift(*this, -LocalOffset(nearly), TimeZone::Utc);
}

DateTime DateTime::ToLocal() const {
    // A time that isn't marked as UTC is taken to be local already, so only its mark changes.
    if (_zone != TimeZone::Utc) return FromTicks(_ticks, TimeZone::Local);
    return Shift(*this, LocalOffset(*this), TimeZone::Local);
}

DateFields DateTime::Fields() const {
    const std::chrono::year_month_day date{
        std::chrono::sys_days(std::chrono::days(_ticks / TimeSpan::perDay - epochDays))};
    const std::int64_t time = _ticks % TimeSpan::perDay;
    return {
        .year = static_cast<int>(date.year()),
        .month = static_cast<int>(static_cast<unsigned>(date.month())),
        .day = static_cast<int>(static_cast<unsigned>(date.day())),
        .hour = static_cast<int>(time / TimeSpan::perHour),
        .minute = static_cast<int>(time / TimeSpan::perMinute % 60),
        .second = static_cast<int>(time / TimeSpan::perSecond % 60),
        .ticks = static_cast<int>(time % TimeSpan::perSecond),
    };
}

// Sunday is 0. Day 0, 1 January of year 1, is a Monday, hence the + 1: for 1 January 1970, 719163
// % 7 is 4, a Thursday.
int DateTime::DayOfWeek() const { return static_cast<int>((_ticks / TimeSpan::perDay + 1) % 7); }

// Without a value, conversions go back to the system's time zone.
void SetLocalOffset(std::optional<TimeSpan> offset) { setOffset = offset ? offset->ticks : noOffset; }

// Null brings back the system clock. UtcNow returns the function's result unchanged, so it must
// already be marked as UTC.
void SetClock(DateTime (*readUtc)()) { clockSource = readUtc; }

}  // namespace rail
