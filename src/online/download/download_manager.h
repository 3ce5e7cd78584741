#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "online/download/download_speed.h"
#include "online/download/downloader.h"

namespace rail::online {

class VO_hotfixDesc;

struct DownloadTotals {
    std::int32_t DownloadedCount = 0;
    std::int32_t TotalCount = 0;
    std::int64_t DownloadedSize = 0;
    std::int64_t TotalSize = 0;
    std::int64_t CostTime = 0;
};

// Deals the planned chains to a fixed pool of workers, from a thread of its own. Call `GetInstance`,
// `InitDownloadTargets` and `StartDownload`, poll until it is no longer `Executing`, then `Dispose` it. No call waits
// for a transfer.
class DownloadManager final : public Threader {
public:
    // Both may be called on any thread.
    using DownloadProgress = std::function<void(const DownloadTotals& totals)>;
    using DownloadFailed = std::function<void(DownloadState state, const std::string& message)>;

    struct DownloadFailedStatus {
        DownloadState State;
        std::string Desc;
    };

    // The settings only apply if this call creates the instance.
    static Shared<DownloadManager> GetInstance(const DownloadSettings& settings);
    static DownloadManager* FindInstance();
    explicit DownloadManager(const DownloadSettings& settings) : _settings(settings) {}

    // Returns false if the list is empty. The package's description isn't needed: its archives are always fetched.
    bool InitDownloadTargets(const DownloadTargets& targets, const VO_hotfixDesc* patchDesc);
    void StartDownload(DownloadProgress progress, DownloadFailed failed);
    void Refresh();  // reports the progress now
    void NotifyResume();
    void Cancel() override;  // it won't run again until disposed
    void Abort() override;
    void Dispose() override;

    DownloadTotals Totals() const;
    DownloadTargets QueuedTargets() const;  // the heads of the chains that no worker has taken yet
    bool AllSucceeded() const { return !FirstFailed(); }
    std::optional<DownloadFailedStatus> FirstFailed() const;
    std::vector<Shared<Downloader>> Downloaders() const;
    std::int32_t ThreaderMaxNun() const;
    std::int32_t RunningChildThreaderCount() const;
    bool UploadErrReport() const { return _settings.uploadErrReport; }

    DownloadSpeed Speed;

private:
    void CreateWorkers();
    bool PrevExecute() override;
    bool CurExecute() override;
    bool NextExecute(bool iSucceed) override;
    void OnFinished() override;

    DownloadTarget GetNextDownloadTarget();
    void OnDownloaderProgress(const DownloadInfo& target, std::int64_t downloaded, std::int64_t total);
    DownloadTarget OnDownloaderCompleted(DownloadState state, Downloader& worker, const std::string& message);
    void AddFailure(DownloadState state, const std::string& message, const std::string& place = {});

    const DownloadSettings _settings;
    // Workers of disposed instances. They may still be deleting a temporary file that this one is about to write.
    std::vector<Shared<Downloader>> _predecessors;

    mutable std::recursive_mutex _lock;  // guards the members below
    std::vector<Shared<Downloader>> _downloaders;
    std::optional<std::deque<DownloadTarget>> _downloadTargets;  // nullopt until planned
    std::unordered_map<String, std::int64_t> _downloadedSize;    // by URL
    std::vector<DownloadFailedStatus> _failedStatus;
    DownloadTotals _totals;
    Downloader::Context _context;
    DownloadProgress _progress;
    DownloadFailed _failed;
};

}  // namespace rail::online
