#include "online/hotupdate/hotfix_thread.h"

#include "core/hotpatch/breaks_at.h"
#include "framework/errors/utils_error_report.h"
#include "framework/utils/utils_math.h"
#include "online/download/hotfix_log.h"

namespace rail::online {

using engine::Log;

struct HotfixThread::Reports {
    std::mutex lock;
    DownloadTotals totals;
    std::vector<std::string> failures;
};

namespace {

// Sends only the first, since the others mostly repeat it.
std::unique_ptr<engine::WebRequest> UploadFailures(const std::vector<std::string>& failures) {
    try {
        for (const std::string& failure : failures) {
            UtilsErrorReport::PushError(OrivErrorReport::Create(failure, "", "", engine::LogLevel::Assert));
        }
        const std::optional<OrivErrorReport> first = UtilsErrorReport::PopError();
        UtilsErrorReport::ClearErrors();
        return first ? UtilsErrorReport::SendAsync(*first, GameSetting::Instance().ErrorReportUrl()) : nullptr;
    } catch (const Exception&) {
        return nullptr;
    }
}

}  // namespace

void HotfixThread::Init(std::function<void()> finish) {
    _finish = std::move(finish);
    _downloadManager = DownloadManager::GetInstance({.retry = 3, .retryInterval = 10});
}

void HotfixThread::StartDownload() {
    try {
        if (BreaksAt("HotfixThread", "beforeStartDownload", nullptr, downloadInfos) || !_downloadManager) return;
        const auto reports = _reports = std::make_shared<Reports>();
        _downloadManager->StartDownload(
            [reports](const DownloadTotals& totals) {
                const std::lock_guard guard(reports->lock);
                reports->totals = totals;
            },
            [reports](DownloadState state, const std::string& message) {
                const std::lock_guard guard(reports->lock);
                reports->failures.push_back(Format("下载失败:State:{0} Message:{1}", state, message));
            });
    } catch (const Exception& error) {
        throw DownloadException(error, "下载发生异常!");
    }
}

HotfixThread::Status HotfixThread::UpdateDownloadInfo(const std::function<void()>& onError) {
    if (!_downloadManager || _reports == nullptr) return {};
    // Read first: the totals are final only once it has stopped.
    const bool isOver = !_downloadManager->Executing();
    Status status = CalcProgressStatus();
    if (isOver) status.text += '.';
    if (CheckDownloadingError(isOver)) {
        StopDownload();
        if (onError) onError();
    } else if (isOver) {
        StopDownload();
        status.percent = 1;
        if (const auto finish = std::exchange(_finish, nullptr)) finish();
    }
    return status;
}

void HotfixThread::CancelDownload() {
    if (_downloadManager) _downloadManager->Cancel();
    StopDownload();
}

void HotfixThread::StopDownload() {
    _reports = nullptr;
    if (const auto manager = std::exchange(_downloadManager, nullptr)) manager->Dispose();
}

DownloadTotals HotfixThread::Totals() const {
    if (_reports == nullptr) return {};
    const std::lock_guard guard(_reports->lock);
    return _reports->totals;
}

HotfixThread::Status HotfixThread::CalcProgressStatus() const {
    const DownloadTotals totals = Totals();
    return {.text = UtilsMath::GetDownloadDisplayTxt({.downloadedCount = totals.DownloadedCount,
                                                      .totalCount = totals.TotalCount,
                                                      .downloadedSize = totals.DownloadedSize,
                                                      .totalSize = totals.TotalSize,
                                                      .speed = _downloadManager->Speed.CalcDownloadSpeed(),
                                                      .costTime = _downloadManager->Speed.TotalCostTime()}),
            .percent = UtilsMath::CalcPercent(totals.DownloadedSize, totals.TotalSize)};
}

bool HotfixThread::CheckDownloadingError(bool isOver) {
    std::unique_lock guard(_reports->lock);
    const std::vector<std::string> failures = std::exchange(_reports->failures, {});
    guard.unlock();
    if (!failures.empty()) {
        if (_downloadManager->UploadErrReport()) {
            _failureReport = UploadFailures(failures);
            Log::Error(Format("DownloadingError():上传错误报告Success={0}!", _failureReport != nullptr));
        }
        return true;
    }
    if (!isOver) return false;
    for (const Shared<Downloader>& worker : _downloadManager->Downloaders()) {
        if (worker->State() == DownloadState::Ok) continue;
        const DownloadTarget target = worker->Target();
        Log::Error(Format("HotfixThread::检查位置2，未知异常导致Downloader[{0}]无报错终止状态{1}，此问题无报错信息",
                          target == nullptr ? String() : target->url, worker->State()));
        return true;
    }
    const DownloadTotals totals = _downloadManager->Totals();
    if (totals.DownloadedCount >= totals.TotalCount) return false;
    Log::Error(Format("The download stopped after {0} of {1} files", totals.DownloadedCount, totals.TotalCount));
    return true;
}

}  // namespace rail::online
