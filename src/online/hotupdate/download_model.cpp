/*
 * Decides whether this device may download through the background service, and turns the shared
 * `DownloadModel` into the text that players see. The decision combines the platform, a stored
 * switch, a list of excluded models and a minimum model number. The remaining helpers name and
 * clear the temporary folder and pass messages to the log or the error report, each behind its own
 * switch.
 */
#include "online/hotupdate/download_model.h"

#include <filesystem>

#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/time/date_time.h"
#include "core/platform/device_helper.h"
#include "core/platform/platform_helper.h"
#include "core/util/one_instance.h"
#include "devtools/error_report/error_report_helper.h"
#include "framework/utils/utils_math.h"
#include "online/download/hotfix_log.h"
#include "online/hotupdate/start_texts.h"

namespace rail::online {

namespace {

bool HasBackgroundService() { return PlatformSetting::IsCurIPhoneNotEditor() && DeviceHelper::IsIPhoneOrIPad(); }

}  // namespace

// The excluded models are one text, searched for the device's full model name as a substring.
bool DownloadSetting::IsUseBackgroundDownload() {
    const GameSetting& setting = GameSetting::Instance();
    return HasBackgroundService() && setting.SWBackgroundDownload == 1 &&
           setting.BDownloadIOSDeviceFilters.View().find(DeviceHelper::GetDeviceModel()) == std::string_view::npos &&
           !BackgroundDownloadHelper::IsLowerThanMinSupportAppleDevice();
}

bool BackgroundDownloadHelper::IsLowerThanMinSupportAppleDevice() {
    if (!HasBackgroundService()) return false;
    const bool isPhone = DeviceHelper::IsIPhone();
    const std::string_view family = isPhone ? "iPhone" : "iPad";
    // For "iPhone12,1" the part after the family is "12,1" and its first number 12, which isn't
    // below 10. "iPad8,3" gives 8, which is below 9, so that tablet is too old. A name without a
    // readable number isn't counted as too old.
    const std::string_view numbers = Split(DeviceHelper::GetDeviceModel(), family).back();
    const std::optional<std::int32_t> major = TryParse<std::int32_t>(Split(numbers, ",").front());
    return major && *major < (isPhone ? BackgroundDownloadSetting::MinSupportIPhoneDevice
                                      : BackgroundDownloadSetting::MinSupportIPadDevice);
}

DownloadModel& DownloadModel::Get() { return OneInstance<DownloadModel>::Get(); }

std::string DownloadModel::GetDownloadStateTextType1() {
    if (State == BackgroundState::STATE_NONE) return HotfixTipsHelper::GetTipText(StartText::CheckingVersion).Str();
    // The lower bound of 1 keeps a model whose totals are still 0 from looking complete, since 0
    // >= 0 would hold.
    if (DownloadedFileCount >= std::max<std::int64_t>(1, TotalFileCount)) {
        // Each call moves on by one: the initial 3 becomes 1, then 2, 3 and 1 again.
        dotCount = dotCount % 3 + 1;
        return HotfixTipsHelper::GetTipText(StartText::CheckingFiles).Str().append(dotCount, '.');
    }
    const auto size = [](std::int64_t bytes) { return UtilsMath::GetDataDisplaySize(bytes, false); };
    return Format(DownloadSetting::DownloadStateTipTextPattern, UtilsMath::GetPercentText1(Progress),
                  DownloadedFileCount, TotalFileCount, size(DownloadedFileSize), size(TotalFileSize),
                  size(DownloadSpeed) + "/s");
}

std::string DownloadHelper::TempFolder() { return GameSetting::Instance().GetPatchPath().Str() + "/Temp"; }

void DownloadHelper::DeleteTempFolder() {
    // With an error code the removal doesn't throw for file system errors, so a locked file costs
    // a warning and not the update.
    std::error_code error;
    std::filesystem::remove_all(TempFolder(), error);
    if (error) engine::Log::Warning(Format("{0} can't be deleted: {1}", TempFolder(), error.message()));
}

std::string DownloadHelper::ReportDownloadFail(const std::string& errMsg) {
    return DownloadSetting::IsReportLog ? ErrorReportHelper::Report("[Download][DownloadFail] Message:" + errMsg) : "";
}

std::string DownloadHelper::ReportDownloadLog(const std::string& errMsg) {
    return DownloadSetting::IsReportLog ? ErrorReportHelper::Report("[Download] Message:" + errMsg) : "";
}

void DownloadHelper::Log(std::string_view text) {
    if (DownloadSetting::IsEnableLog)
        engine::Log::Info(Format("[Download]{0}: {1}", DateTime::UtcNow().ToLocal(), text));
}

}  // namespace rail::online
