#pragma once

#include <cstdint>
#include <string_view>

#include "base/time/time_span.h"

namespace rail {

// Unix timestamps, and one global stopwatch.
class TimeTool {
public:
    static std::int64_t UnixTimeStamp();        // whole seconds
    static double UnixMillisecondsTimeStamp();  // with a fraction

    // The date and time are UTC. Throws if they are invalid.
    static std::int64_t TimeStamp(int year, int month, int day, int hour, int minute, int second);
    // Parses the same six numbers, with any separators: "2024-05-06 07:08:09".
    static std::int64_t TimeStamp(std::string_view timestamp);

    static void StartCount(std::string_view msg);
    static TimeSpan StopCount(std::string_view msg);  // logs and returns the elapsed time
};

}  // namespace rail
