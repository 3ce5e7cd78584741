#pragma once

#include <string_view>

#include "framework/errors/oriv_error_report.h"

namespace rail {

// The queue of error reports waiting to be shown and sent.
class UtilsErrorReport {
public:
    // Updates a queued report with the same key, or else appends. A missing key is derived from the report's text.
    // Fails once more than ten are queued.
    static bool PushError(OrivErrorReport iError);
    static bool ErrorExist();
    static const OrivErrorReport* PeekError();  // the first
    static void ClearErrors();
    static void SendAll(std::string_view url);  // also clears the queue
    // Posts one report and waits for the answer. A failure is logged.
    static bool Send(const OrivErrorReport& report, std::string_view url, int timeoutSeconds);
};

}  // namespace rail
