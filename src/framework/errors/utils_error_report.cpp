/*
 * Keeps a queue of error reports for the whole process and posts reports to a server. PushError
 * adds to the queue or merges into it, PeekError and PopError serve the oldest entry first, and
 * SendAll empties it. SendAsync starts a request and Await blocks until it is done, which Send
 * does for one report and SendAll for a batch. Failures to send are logged as warnings instead of
 * reaching the caller as an Exception.
 */
#include "framework/errors/utils_error_report.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "framework/io/utils_md5.h"

namespace rail {

using engine::WebRequest;

namespace {

constexpr std::size_t mostPending = 10;

// A local static is created on first use, so errors can be pushed even while other globals are
// still being initialized.
std::vector<OrivErrorReport>& Pending() {
    static std::vector<OrivErrorReport> pending;
    return pending;
}

void LogUnsent(const std::string& reason) { engine::Log::Warning("The error report wasn't sent: " + reason); }

// Blocks the calling thread, checking every millisecond. Only a network error counts as failure.
bool Await(const WebRequest& request) {
    while (!request.IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    if (request.IsNetworkError()) LogUnsent(request.Error());
    return !request.IsNetworkError();
}

}  // namespace

bool UtilsErrorReport::PushError(OrivErrorReport iError) {
    std::vector<OrivErrorReport>& pending = Pending();
    if (iError.Valid() && pending.size() <= mostPending) {
        // The default key is the MD5 of the description, so reports with the same description
        // share one entry even if their details differ.
        if (iError.Key.IsNullOrEmpty()) iError.Key = UtilsMd5::EncodeContent(iError.desc);
        const auto known = std::ranges::find(pending, iError.Key, &OrivErrorReport::Key);
        if (known == pending.end()) {
            pending.push_back(std::move(iError));
        } else {
            // A repeated error updates its entry, which keeps its place in the queue.
            known->ApplyData(iError);
        }
        return true;
    }
    // The description is still intact here, since the branch that moves iError has already
    // returned.
    engine::Log::Warning(Format("PushError():错误报告追加失败!(Error:{0})", iError.desc));
    return false;
}

bool UtilsErrorReport::ErrorExist() { return !Pending().empty(); }
// The pointer refers into the queue, so it must not be used after a later push, pop, clear or
// SendAll.
const OrivErrorReport* UtilsErrorReport::PeekError() { return Pending().empty() ? nullptr : &Pending().front(); }

std::optional<OrivErrorReport> UtilsErrorReport::PopError() {
    std::vector<OrivErrorReport>& pending = Pending();
    if (pending.empty()) return std::nullopt;
    std::optional<OrivErrorReport> first(std::move(pending.front()));
    pending.erase(pending.begin());
    return first;
}

void UtilsErrorReport::ClearErrors() { Pending().clear(); }

void UtilsErrorReport::SendAll(std::string_view url) {
    std::vector<OrivErrorReport> reports;
    // Takes the whole queue at once, leaving it empty whether or not the sending succeeds.
    reports.swap(Pending());
    std::vector<std::unique_ptr<WebRequest>> requests;  // all at once, so that one timeout is the longest wait
    try {
        for (const OrivErrorReport& report : reports) requests.push_back(SendAsync(report, url));
    } catch (const Exception& error) {
        LogUnsent(error.Message());
    }
    for (const std::unique_ptr<WebRequest>& request : requests) Await(*request);
}

std::unique_ptr<WebRequest> UtilsErrorReport::SendAsync(const OrivErrorReport& report, std::string_view url,
                                                        int timeoutSeconds) {
    auto request = std::make_unique<WebRequest>(url, engine::WebMethod::Post);
    request->SetBody(report.GenerateApiPostParameters(TextEncoding()).Str(),
                     "application/x-www-form-urlencoded;charset=utf-8");
    request->SetTimeout(timeoutSeconds);
    request->Send();
    return request;
}

bool UtilsErrorReport::Send(const OrivErrorReport& report, std::string_view url, int timeoutSeconds) {
    try {
        // The temporary request lives until the end of this statement, and thus until Await has
        // returned.
        return Await(*SendAsync(report, url, timeoutSeconds));
    } catch (const Exception& error) {
        LogUnsent(error.Message());
        return false;
    }
}

}  // namespace rail
