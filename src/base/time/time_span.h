#pragma once

#include <compare>
#include <cstdint>
#include <string>
#include <string_view>

namespace rail {

// A length of time in ticks of 100 nanoseconds; may be negative.
struct TimeSpan {
    static constexpr std::int64_t perMillisecond = 10'000;
    static constexpr std::int64_t perSecond = 1000 * perMillisecond;
    static constexpr std::int64_t perMinute = 60 * perSecond;
    static constexpr std::int64_t perHour = 60 * perMinute;
    static constexpr std::int64_t perDay = 24 * perHour;

    static constexpr TimeSpan Milliseconds(std::int64_t count) { return {count * perMillisecond}; }
    static constexpr TimeSpan Seconds(std::int64_t count) { return {count * perSecond}; }
    static constexpr TimeSpan Minutes(std::int64_t count) { return {count * perMinute}; }

    // Whole ones, truncated towards zero.
    constexpr std::int64_t InMilliseconds() const { return ticks / perMillisecond; }
    constexpr std::int64_t InSeconds() const { return ticks / perSecond; }

    friend constexpr auto operator<=>(TimeSpan, TimeSpan) = default;
    friend constexpr TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
    friend constexpr TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
    constexpr TimeSpan operator-() const { return {-ticks}; }

    std::int64_t ticks = 0;
};

// "00:01:30", and "-2.00:01:30.2500000" where there are days, a fraction, a sign.
void AppendText(std::string& out, TimeSpan span, std::string_view pattern = {});

}  // namespace rail
