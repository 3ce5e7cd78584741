#pragma once

#include <string>

namespace rail {

struct ErrorReportHelper {
    // Sends a report to the game server in the background, without showing it. Returns its key, or an empty string if
    // it can't be sent.
    static std::string Report(const std::string& desc);
};

}  // namespace rail
