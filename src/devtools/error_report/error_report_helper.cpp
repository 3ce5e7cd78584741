#include "devtools/error_report/error_report_helper.h"

#include "core/files/hash_tool.h"
#include "core/settings/game_setting.h"
#include "framework/errors/utils_error_report.h"

namespace rail {

std::string ErrorReportHelper::Report(const std::string& desc) {
    const GameSetting& setting = GameSetting::Instance();
    if (setting.serverAdress.IsNullOrEmpty()) return {};
    const std::string key = HashTool::CreateMD5(desc);
    OrivErrorReport report = OrivErrorReport::Create(desc, "", "", engine::LogLevel::Assert);
    report.Key = key;
    if (!UtilsErrorReport::PushError(std::move(report))) return {};
    UtilsErrorReport::SendAll(setting.ErrorReportUrl());
    return key;
}

}  // namespace rail
