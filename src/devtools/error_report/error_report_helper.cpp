#include "devtools/error_report/error_report_helper.h"

#include "core/files/hash_tool.h"
#include "core/settings/game_setting.h"
#include "framework/errors/utils_error_report.h"

namespace rail {

std::string ErrorReportHelper::Report(const std::string& desc) {
    const GameSetting& setting = GameSetting::Instance();
    if (setting.serverAdress.IsNullOrEmpty()) return {};
    constexpr int timeoutSeconds = 3;
    OrivErrorReport report;
    report.Key = HashTool::CreateMD5(desc);
    report.desc = desc + " DeviceInfo:" + report.DevicesDescTxt();
    return UtilsErrorReport::Send(report, setting.ErrorReportUrl(), timeoutSeconds) ? report.Key.Str() : "";
}

}  // namespace rail
