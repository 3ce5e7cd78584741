/*
 * Reads the system clock as Unix time, turns UTC dates into Unix seconds and measures elapsed
 * time. The text form of TimeStamp extracts six numbers and hands them to the numeric form, which
 * builds the date. StartCount and StopCount share one start point, so a second StartCount replaces
 * the first measurement.
 */
#include "core/util/time_tool.h"

#include <array>
#include <chrono>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/time/date_time.h"
#include "engine/log/log.h"

namespace rail {

namespace {

std::chrono::steady_clock::time_point countingSince;

}  // namespace

std::int64_t TimeTool::UnixTimeStamp() { return DateTime::UtcNow().SinceEpoch().InSeconds(); }

double TimeTool::UnixMillisecondsTimeStamp() {
    return static_cast<double>(DateTime::UtcNow().SinceEpoch().ticks) / TimeSpan::perMillisecond;
}

std::int64_t TimeTool::TimeStamp(int year, int month, int day, int hour, int minute, int second) {
    const DateFields fields{.year = year, .month = month, .day = day, .hour = hour, .minute = minute, .second = second};
    return DateTime(fields, TimeZone::Utc).SinceEpoch().InSeconds();
}

std::int64_t TimeTool::TimeStamp(std::string_view timestamp) {
    constexpr std::string_view digits = "0123456789";
    std::array<int, 6> fields{};
    std::size_t start = 0;
    // Each field takes the next run of digits, so a minus sign is just a separator. Text after the
    // sixth number is ignored.
    for (int& field : fields) {
        start = timestamp.find_first_of(digits, start);
        if (start == std::string_view::npos) {
            throw ArgumentException(Format("\"{0}\" is not a date and time: expected six numbers", timestamp));
        }
        // The last number may end the text, where the search gives npos.
        const std::size_t end = std::min(timestamp.find_first_not_of(digits, start), timestamp.size());
        field = Parse<std::int32_t>(timestamp.substr(start, end - start));
        start = end;
    }
    return TimeStamp(fields[0], fields[1], fields[2], fields[3], fields[4], fields[5]);
}

void TimeTool::StartCount(std::string_view msg) {
    engine::Log::Info(Format("<color=black>测试: {0} 计时开始</color>", msg));
    // Read after logging, so that the time spent on the message is not counted.
    countingSince = std::chrono::steady_clock::now();
}

TimeSpan TimeTool::StopCount(std::string_view msg) {
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, TimeSpan::perSecond>>;
    const TimeSpan passed{std::chrono::duration_cast<Ticks>(std::chrono::steady_clock::now() - countingSince).count()};
    engine::Log::Info(Format("<color=black>测试: {0}{1}</color>", msg, passed));
    return passed;
}

}  // namespace rail
