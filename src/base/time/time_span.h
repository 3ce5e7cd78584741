/*
 * Represents a duration as a single 64-bit tick count, so that creating, comparing and adding
 * durations is plain integer arithmetic that also works in constant expressions. The range is
 * about 29,000 years either way, and callers must stay within it.
 */
#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// A signed duration in ticks of 100 nanoseconds.
struct TimeSpan {
    static constexpr std::int64_t perMillisecond = 10'000;
    static constexpr std::int64_t perSecond = 1000 * perMillisecond;
    static constexpr std::int64_t perMinute = 60 * perSecond;
    static constexpr std::int64_t perHour = 60 * perMinute;
    // Comes to 864,000,000,000 ticks.
    static constexpr std::int64_t perDay = 24 * perHour;

    static constexpr TimeSpan Milliseconds(std::int64_t count) { return {count * perMillisecond}; }
    static constexpr TimeSpan Seconds(std::int64_t count) { return {count * perSecond}; }
    static constexpr TimeSpan Minutes(std::int64_t count) { return {count * perMinute}; }

    // Truncated towards zero.
    constexpr std::int64_t InMilliseconds() const { return ticks / perMillisecond; }
    // A span of -1.5 seconds, which is -15,000,000 ticks, gives -1.
    constexpr std::int64_t InSeconds() const { return ticks / perSecond; }

    friend constexpr auto operator<=>(TimeSpan, TimeSpan) = default;
    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
    constexpr TimeSpan operator-() const { return {-ticks}; }

    // The only non-static member, so `{count}` sets it directly.
    std::int64_t ticks = 0;
};

// Writes "00:01:30", or "-2.00:01:30.2500000" with a sign, days and a fraction.
void AppendText(std::string& out, TimeSpan span, std::string_view pattern = {});

}  // namespace rail
