#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "engine/net/web_request.h"
#include "framework/errors/oriv_error_report.h"

namespace rail {

// The queue of error reports waiting to be shown and sent.
class UtilsErrorReport {
public:
    // Updates a queued report with the same key, or else appends. A missing key is derived from the report's text.
    // Fails once more than ten are queued.
    static bool PushError(OrivErrorReport iError);
    static bool ErrorExist();
    static const OrivErrorReport* PeekError();         // the first
    static std::optional<OrivErrorReport> PopError();  // takes it out of the queue
    static void ClearErrors();

    // The first two block until the server answers or the timeout ends. Failures are logged.
    static void SendAll(std::string_view url);  // also clears the queue
    static bool Send(const OrivErrorReport& report, std::string_view url, int timeoutSeconds = defaultTimeout);
    // Keep the request until it is done, since its destruction cancels it.
    static std::unique_ptr<engine::WebRequest> SendAsync(const OrivErrorReport& report, std::string_view url,
                                                         int timeoutSeconds = defaultTimeout);

private:
    static constexpr int defaultTimeout = 10;  // in seconds
};

}  // namespace rail
