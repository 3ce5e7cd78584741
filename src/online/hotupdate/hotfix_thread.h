#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/net/web_request.h"
#include "online/download/download_manager.h"

namespace rail::online {

// Connects the download threads to the main thread, which polls it. The callbacks run only inside that poll.
class HotfixThread {
public:
    struct Status {
        std::string text;
        float percent = 0;
    };

    void Init(std::function<void()> finish);
    void StartDownload();  // of what the download manager has planned
    Status UpdateDownloadInfo(const std::function<void()>& onError);
    void CancelDownload();
    void StopDownload();

    DownloadTotals Totals() const;

    DownloadTargets downloadInfos;

private:
    struct Reports;

    Status CalcProgressStatus() const;
    bool CheckDownloadingError(bool isOver);

    Shared<DownloadManager> _downloadManager;
    std::shared_ptr<Reports> _reports;  // a new one for each start, so that stopped workers can't write into it
    std::function<void()> _finish;
    std::unique_ptr<engine::WebRequest> _failureReport;  // the upload in progress
};

}  // namespace rail::online
