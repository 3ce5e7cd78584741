#pragma once

#include <string>

namespace rail {

struct ErrorReportHelper {
    // Sends a report to the game server, without showing or queueing it. Waits up to three seconds, and returns its
    // key, or an empty string if it can't be sent.
    static std::string Report(const std::string& desc);
};

}  // namespace rail
