#pragma once

#include <functional>
#include <memory>
#include <string>

#include "core/util/singletons.h"
#include "online/hotupdate/background_transfer.h"

namespace rail::online {

// Runs a hot update's downloads through the platform's background service, in place of the `DownloadManager`, and keeps
// the `DownloadModel` current. The callbacks run on the main thread.
class BackgroundDownloadManager final : public AMonoSingleton<BackgroundDownloadManager> {
public:
    static inline float DownloadModelUpdateInterval = 1;  // in seconds

    void InitDownloadTargets(DownloadTargets targets);  // if this throws, `StartDownload` fails
    void StartDownload(std::function<void()> onFinish, std::function<void()> onError);
    void StopThreadDownload();     // also drops the plan; neither callback runs
    bool CheckNetworkReachable();  // tells the player if there is no network

    bool HasWork() const { return _transfer != nullptr && !_transfer->IsOver() && _transfer->HasWork(); }
    bool IsDownloadFinish() const;
    std::int64_t GetDownloadedSize() const { return _transfer == nullptr ? 0 : _transfer->Downloaded().size; }
    float GetDownloadedProgress() const;
    std::int32_t GetUnfinishedPackageResNum() const;
    std::int32_t GetDownloadingPackageResCount() const;
    std::string StringUnfinishedPackageRes() const;
    static std::string StringDownloadInfo(const DownloadInfo& target);
    static void LogDownloadedFiles();

    // As `BackgroundDownloadInfo::CheckLocalResExists`.
    static bool CheckLocalResExistInDownloadPathWithInfo(const DownloadInfo& target, bool useMD5);
    static bool CheckLocalResExistInSavePathWithInfo(const DownloadInfo& target, bool useMD5);

private:
    struct Meter {
        float sinceUpdate = 0;
        float withoutProgress = 0;
        double lastTime = 0;
        std::int64_t lastSize = 0;
        std::int32_t sampleCount = 0;
        std::int64_t maxSpeed = 0;  // of the first samples
    };

    void Update() override;
    void FixedUpdate() override;
    void OnDestroy() override;
    void UpdateSpeed(std::int64_t size);
    void OnThreadDownloadFail(const BackgroundTransfer::Failure& failure);

    std::shared_ptr<BackgroundTransfer> _transfer;
    std::shared_ptr<engine::BackgroundThread> _thread;  // of the running or last transfer
    bool _isDownloading = false;
    std::function<void()> _onFinish, _onError;
    Meter _meter;
};

// A diagnostic of the background service: logs how the first download left from an earlier run ends.
class SingleFileDownload final : public engine::Behaviour {
private:
    void Start() override;
};

}  // namespace rail::online
