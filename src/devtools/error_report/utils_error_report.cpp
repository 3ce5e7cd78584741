#include "devtools/error_report/utils_error_report.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

#include "base/error/exception.h"
#include "base/object/shared.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/net/web_request.h"

namespace rail {

namespace {

constexpr std::size_t mostPending = 10;
constexpr int longestSeconds = 10;

std::vector<OrivErrorReport>& Pending() {
    static std::vector<OrivErrorReport> pending;
    return pending;
}

}  // namespace

std::string OrivErrorReport::ToString() const {
    std::string text = desc.Str();
    for (const String& part : {extension, detail}) {
        if (!part.IsNullOrEmpty()) text += "\n" + part.Str();
    }
    return text;
}

bool UtilsErrorReport::PushError(const OrivErrorReport& iError) {
    std::vector<OrivErrorReport>& pending = Pending();
    if (std::ranges::find(pending, iError.desc, &OrivErrorReport::desc) != pending.end()) return true;
    if (pending.size() > mostPending) {
        engine::Log::Warning(Format("PushError():错误报告追加失败!(Error:{0})", iError.desc));
        return false;
    }
    pending.push_back(iError);
    return true;
}

bool UtilsErrorReport::ErrorExist() { return !Pending().empty(); }
const OrivErrorReport* UtilsErrorReport::PeekError() { return Pending().empty() ? nullptr : &Pending().front(); }
void UtilsErrorReport::ClearErrors() { Pending().clear(); }

void UtilsErrorReport::SendAll(std::string_view url) {
    std::vector<OrivErrorReport> reports;
    reports.swap(Pending());
    for (const OrivErrorReport& report : reports) {
        try {
            engine::WebRequest request(url, engine::WebMethod::Post);
            request.SetForm({{"desc", report.desc.Str()}, {"detail", report.detail.Str()}, {"bug", report.ToString()}});
            request.SetTimeout(longestSeconds);
            request.Send();
            // The program quits right after this.
            while (!request.IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            if (request.IsNetworkError()) throw Exception(request.Error());
        } catch (const Exception& error) {
            engine::Log::Warning("The error report wasn't sent: " + error.Message());
        }
    }
}

}  // namespace rail
