#include "framework/errors/utils_error_report.h"

#include <algorithm>
#include <chrono>
#include <thread>
#include <vector>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/net/web_request.h"
#include "framework/io/utils_md5.h"

namespace rail {

namespace {

constexpr std::size_t mostPending = 10;
constexpr int longestSeconds = 10;

std::vector<OrivErrorReport>& Pending() {
    static std::vector<OrivErrorReport> pending;
    return pending;
}

}  // namespace

bool UtilsErrorReport::PushError(OrivErrorReport iError) {
    std::vector<OrivErrorReport>& pending = Pending();
    if (iError.Valid() && pending.size() <= mostPending) {
        if (iError.Key.IsNullOrEmpty()) iError.Key = UtilsMd5::EncodeContent(iError.desc);
        const auto known = std::ranges::find(pending, iError.Key, &OrivErrorReport::Key);
        if (known == pending.end()) {
            pending.push_back(std::move(iError));
        } else {
            known->ApplyData(iError, false);
            known->QrTex = iError.QrTex;
            known->QrCode = iError.QrCode;
        }
        return true;
    }
    engine::Log::Warning(Format("PushError():错误报告追加失败!(Error:{0})", iError.desc));
    return false;
}

bool UtilsErrorReport::ErrorExist() { return !Pending().empty(); }
const OrivErrorReport* UtilsErrorReport::PeekError() { return Pending().empty() ? nullptr : &Pending().front(); }
void UtilsErrorReport::ClearErrors() { Pending().clear(); }

void UtilsErrorReport::SendAll(std::string_view url) {
    std::vector<OrivErrorReport> reports;
    reports.swap(Pending());
    for (const OrivErrorReport& report : reports) Send(report, url, longestSeconds);
}

bool UtilsErrorReport::Send(const OrivErrorReport& report, std::string_view url, int timeoutSeconds) {
    try {
        engine::WebRequest request(url, engine::WebMethod::Post);
        request.SetBody(report.GenerateApiPostParameters(TextEncoding()).Str(),
                        "application/x-www-form-urlencoded;charset=utf-8");
        request.SetTimeout(timeoutSeconds);
        request.Send();
        while (!request.IsDone()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (request.IsNetworkError()) throw Exception(request.Error());
        return true;
    } catch (const Exception& error) {
        engine::Log::Warning("The error report wasn't sent: " + error.Message());
        return false;
    }
}

}  // namespace rail
