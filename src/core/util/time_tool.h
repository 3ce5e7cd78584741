#pragma once

#include <cstdint>
#include <string_view>

#include "base/time/time_span.h"

namespace rail {

// Time stamps, counted from the start of 1970 in UTC, and one stopwatch for the whole program.
class TimeTool {
public:
    static std::int64_t UnixTimeStamp();        // whole seconds
    static double UnixMillisecondsTimeStamp();  // with a fraction

    // Of a date and time taken as UTC. Throws for one that doesn't exist.
    static std::int64_t TimeStamp(int year, int month, int day, int hour, int minute, int second);
    // The same six numbers in a text, whatever stands between them: "2024-05-06 07:08:09".
    static std::int64_t TimeStamp(std::string_view timestamp);

    static void StartCount(std::string_view msg);
    static TimeSpan StopCount(std::string_view msg);  // logs and answers the time since
};

}  // namespace rail
