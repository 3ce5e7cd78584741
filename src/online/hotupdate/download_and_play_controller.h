#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "base/object/shared.h"
#include "base/text/string.h"

namespace rail::online {

class ProcessDownloadPatch;
class ProcessHotfixCompareFile;

// Lets the scripts download the rest of a split package during the game: `Init`, `CompareFile`, `StartDownload`, then
// `UpdateDownloadInfo` until one of the callbacks runs.
class DownloadAndPlayController {
public:
    struct Status {
        String downloadInfo;
        String percentInfo;
        float percent = 0;
        std::function<void()> failCallback;
        bool UseBackgroundDownload = true;

        // For the scripts; null before `Init`. The first also keeps the descriptions, until all is downloaded.
        Shared<ProcessHotfixCompareFile> processHotfixCompareFile;
        Shared<ProcessDownloadPatch> processDownloadPatch;
    };
    static Status& Current();

    static void Init();
    static std::string CompareFile();  // returns the size to download, or "0" if the installation is complete
    static void StartDownload(std::function<void()> onFinished);  // compares again if nothing is planned
    static void UpdateDownloadInfo();
    static void OnDownloadSuccess(const std::function<void()>& onFinished);
    static void OnDownloadFailed();

    // If the rest is missing, the next start fetches all of it before the game, unless that fails.
    static void FetchRestAtNextStart();

    // A hot update during the game needs the downloader and the temporary folder for itself, so it calls these before
    // and after. Until it ends, `StartDownload` is deferred and `CompareFile` throws.
    static void Suspend();
    static void Resume();

    // These two are stored across runs, and stay false unless this is a split package.
    static void SetDownloadingValue(bool isDownloading);
    static void SetGuideAssetValue(bool isGuideAsset);

    static bool IsUseBackgroundDownload();
    static void SetBgDownloadEnable(bool enable);
    static String GetText(std::int32_t index);
    static std::int32_t GetNetworkState();  // 0 none, 1 mobile data, 2 a local network
};

}  // namespace rail::online
