#pragma once

#include <cstdint>
#include <string>

#include "base/text/string.h"

// The settings, progress and helpers of downloads through the platform's background service. Main thread only.
namespace rail::online {

struct DownloadSetting {
    static inline bool IsEnableLog = false;
    static inline bool IsReportLog = false;
    static inline String DownloadStateTipTextPattern = "({0}){1}/{2}({3}/{4}){5}";

    static bool IsUseBackgroundDownload();  // only on phones and tablets that are recent enough
};

struct BackgroundDownloadSetting {
    // The first number of the model's name.
    static inline std::int32_t MinSupportIPhoneDevice = 10;
    static inline std::int32_t MinSupportIPadDevice = 9;
};

struct BackgroundDownloadHelper {
    static bool IsLowerThanMinSupportAppleDevice();
};

enum class BackgroundState : std::int32_t { STATE_NONE, STATE_DOWNLOADING, STATE_ERROR, STATE_FINISH };

struct DownloadModel {
    static DownloadModel& Get();
    void Reset() { *this = {.UseModel = UseModel}; }
    bool IsDownloadFinish() const { return State == BackgroundState::STATE_FINISH; }
    std::string GetDownloadStateTextType1();  // "(25.0%)3/10(1.50 MB/4.00 MB)2.00 MB/s"

    bool UseModel = false;
    BackgroundState State = BackgroundState::STATE_NONE;
    float Progress = 0;
    std::int64_t TotalFileSize = 0;
    std::int64_t DownloadedFileSize = 0;
    std::int64_t TotalFileCount = 0;
    std::int64_t DownloadedFileCount = 0;
    std::int64_t DownloadSpeed = 0;  // in bytes per second
    std::size_t dotCount = 3;        // cycles while the files are being checked
};

struct DownloadHelper {
    static std::string TempFolder();
    static void DeleteTempFolder();
    // These return the report's key, or an empty string if nothing is reported.
    static std::string ReportDownloadFail(const std::string& errMsg);
    static std::string ReportDownloadLog(const std::string& errMsg);
    static void Log(std::string_view text);  // any thread
};

}  // namespace rail::online
