#include "online/hotupdate/background_download_manager.h"

#include <filesystem>

#include "core/files/tool.h"
#include "core/hotpatch/hot_patch.h"
#include "core/platform/device_helper.h"
#include "engine/time/clock.h"
#include "engine/time/routine.h"
#include "framework/utils/utils_math.h"
#include "online/download/hotfix_log.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/start_texts.h"

namespace rail::online {

using engine::BackgroundDownload;
using engine::BackgroundDownloads;
using engine::BackgroundThread;

namespace {

engine::Routine LogEndOf(std::shared_ptr<BackgroundDownload> download) {
    download->Resume();
    while (download->GetStatus() == BackgroundDownload::Status::Downloading) co_await engine::NextFrame();
    const bool isDone = download->GetStatus() == BackgroundDownload::Status::Done;
    engine::Log::Info(isDone ? "File successfully downloaded"
                             : "File download failed with error: " + download->Error());
}

}  // namespace

void BackgroundDownloadManager::InitDownloadTargets(DownloadTargets targets) {
    HOT_PATCH(BackgroundDownloadManager, InitDownloadTargets, targets);
    StopThreadDownload();
    std::erase_if(targets, [](const DownloadTarget& target) { return target == nullptr || !target->Valid(); });
    PruneTargets(targets);
    DownloadHelper::Log(
        Format("Start InitDownloadTargets TotalCount:{0} Model:{1}", targets.size(), DeviceHelper::GetDeviceModel()));
    try {
        for (const auto& leftOver : BackgroundDownloads::Get().TakeUnfinished()) leftOver->Dispose();
        _transfer = std::make_shared<BackgroundTransfer>(targets);
    } catch (const std::exception& error) {
        DownloadHelper::ReportDownloadLog(Format("[InitDownloadTargets Exception][236] {0}", error.what()));
        throw;
    }
    DownloadModel& model = DownloadModel::Get();
    model.TotalFileSize = _transfer->Total().size;
    model.TotalFileCount = _transfer->Total().count;
}

void BackgroundDownloadManager::StartDownload(std::function<void()> onFinish, std::function<void()> onError) {
    HOT_PATCH(BackgroundDownloadManager, StartDownload, onFinish, onError);
    if (_isDownloading) return;
    _onFinish = std::move(onFinish);
    _onError = std::move(onError);
    if (_transfer == nullptr || _transfer->IsOver()) return OnThreadDownloadFail({.message = "nothing is planned"});
    DownloadModel::Get().UseModel = _isDownloading = true;
    DownloadModel::Get().State = BackgroundState::STATE_DOWNLOADING;
    _meter = {.lastTime = engine::Clock::Get().RealtimeSinceStartup()};
    const auto run = [transfer = _transfer, earlier = _thread](BackgroundThread& thread) {
        // The earlier thread may still be moving files back.
        while (earlier != nullptr && earlier->IsAlive()) {
            if (!thread.Sleep(std::chrono::milliseconds(10))) return;
        }
        transfer->Run(thread);
    };
    _thread = engine::BackgroundThreads::Get().Start("BackgroundDownload", engine::ThreadPriority::Normal, run);
}

void BackgroundDownloadManager::StopThreadDownload() {
    HOT_PATCH(BackgroundDownloadManager, StopThreadDownload);
    _transfer = nullptr;
    DownloadModel::Get().Reset();
    if (!std::exchange(_isDownloading, false)) return;
    DownloadHelper::Log("StopThreadDownload");
    _thread->End();
}

bool BackgroundDownloadManager::CheckNetworkReachable() {
    HOT_PATCH(BackgroundDownloadManager, CheckNetworkReachable);
    _meter.withoutProgress = 0;
    if (Tool::CheckNetwork() >= 0) return true;
    DownloadHelper::Log("当前网络不可用");
    HotfixTipsHelper::TipNetworkNotReachable();
    return false;
}

bool BackgroundDownloadManager::IsDownloadFinish() const { return DownloadModel::Get().IsDownloadFinish(); }

float BackgroundDownloadManager::GetDownloadedProgress() const {
    return UtilsMath::CalcPercent(GetDownloadedSize(), DownloadModel::Get().TotalFileSize);
}

std::int32_t BackgroundDownloadManager::GetUnfinishedPackageResNum() const {
    return _transfer == nullptr ? 0 : _transfer->GetUnfinishedPackageResNum();
}

std::int32_t BackgroundDownloadManager::GetDownloadingPackageResCount() const {
    return _transfer == nullptr ? 0 : _transfer->GetDownloadingPackageResCount();
}

std::string BackgroundDownloadManager::StringUnfinishedPackageRes() const {
    return _transfer == nullptr ? "" : _transfer->StringUnfinishedPackageRes();
}

std::string BackgroundDownloadManager::StringDownloadInfo(const DownloadInfo& target) {
    return Format(
        "URL = {0} DownloadPath = {1} TotalSize = {2} Size = {3} Decompression = {4} IsPackage = {5} TotalCount = {6} "
        "Count = {7} ",
        target.url, target.downloadPath, UtilsMath::GetDataDisplaySize(target.TotalSize()),
        UtilsMath::GetDataDisplaySize(target.size), target.decompression, target.IsPackage, target.TotalCount(),
        target.DownloadedCount());
}

void BackgroundDownloadManager::LogDownloadedFiles() {
    if (!std::filesystem::is_directory(DownloadHelper::TempFolder())) {
        return DownloadHelper::Log("LogDownloadedFile Return Directory Not Exits");
    }
    for (const auto& entry : std::filesystem::recursive_directory_iterator(DownloadHelper::TempFolder())) {
        if (entry.is_regular_file()) DownloadHelper::Log("[Download]LogDownloadedFile:" + entry.path().string());
    }
}

bool BackgroundDownloadManager::CheckLocalResExistInDownloadPathWithInfo(const DownloadInfo& target, bool useMD5) {
    return BackgroundDownloadInfo::CheckLocalResExists(target.downloadPath.Str(), target.md5CheckCode,
                                                       target.crcCheckCode, target.size, useMD5);
}

bool BackgroundDownloadManager::CheckLocalResExistInSavePathWithInfo(const DownloadInfo& target, bool useMD5) {
    return BackgroundDownloadInfo::CheckLocalResExists(target.savePath.Str(), target.md5CheckCode, target.crcCheckCode,
                                                       target.size, useMD5);
}

void BackgroundDownloadManager::Update() {
    if (!_isDownloading || !_transfer->IsOver()) return;
    _isDownloading = false;
    if (const auto failure = _transfer->Result()) return OnThreadDownloadFail(*failure);
    DownloadHelper::Log("[成功]Download Abort:createFinish && downloadFinish && processFinish");
    DownloadModel::Get().State = BackgroundState::STATE_FINISH;
    if (const auto onFinish = std::exchange(_onFinish, nullptr)) onFinish();
}

void BackgroundDownloadManager::FixedUpdate() {
    constexpr std::int64_t leastProgress = 512;  // in bytes
    constexpr float longestStall = 2;            // in seconds
    const float step = engine::Clock::Get().DeltaTime();
    if (!_isDownloading || (_meter.sinceUpdate += step) <= DownloadModelUpdateInterval) return;
    const BackgroundTransfer::Progress done = _transfer->Downloaded();
    DownloadModel& model = DownloadModel::Get();
    model.DownloadedFileCount = done.count;
    if (std::abs(done.size - _meter.lastSize) < leastProgress) {
        if ((_meter.withoutProgress += step) >= longestStall) CheckNetworkReachable();
        return;
    }
    model.Progress = UtilsMath::CalcPercent(done.size, model.TotalFileSize);
    model.DownloadedFileSize = done.size;
    UpdateSpeed(done.size);
    _meter.sinceUpdate = _meter.withoutProgress = 0;
}

void BackgroundDownloadManager::OnDestroy() {
    if (_isDownloading) _thread->End();
}

// After a suspension, much arrives at once. Such a leap isn't shown as the speed.
void BackgroundDownloadManager::UpdateSpeed(std::int64_t size) {
    constexpr std::int32_t firstSamples = 15;
    constexpr std::int64_t largestLeap = 30 << 20;
    const double now = engine::Clock::Get().RealtimeSinceStartup();
    const auto bytes = static_cast<double>(size - std::exchange(_meter.lastSize, size));
    const double seconds = std::max(now - std::exchange(_meter.lastTime, now), 1e-3);
    const auto speed = static_cast<std::int64_t>(std::max(0.0, bytes / seconds));
    if (++_meter.sampleCount <= firstSamples) _meter.maxSpeed = std::max(_meter.maxSpeed, speed);
    if (speed <= _meter.maxSpeed + largestLeap) DownloadModel::Get().DownloadSpeed = speed;
}

void BackgroundDownloadManager::OnThreadDownloadFail(const BackgroundTransfer::Failure& failure) {
    const bool isDamaged = failure.outcome == BackgroundDownloadInfo::Outcome::CheckFailed;
    const std::string cause = failure.outcome && !isDamaged
                                  ? HotfixTipsHelper::GetTipText(StartText::ProcessingFailed).Str()
                                  : failure.serviceError;
    const std::string report = DownloadHelper::ReportDownloadFail(failure.message);
    HotfixModel::Model() = {
        .DownloadFailTipDefault =
            HotfixTipsHelper::GetTipText(isDamaged ? StartText::FileDamaged : StartText::DownloadFailed).Str(),
        .DownloadFailTipSuffix = (cause.empty() ? "" : "\n" + cause) + (report.empty() ? "" : "\n(" + report + ")")};
    engine::Log::Error("The background download failed: " + failure.message);
    DownloadModel::Get().Reset();
    if (const auto onError = std::exchange(_onError, nullptr)) onError();
}

void SingleFileDownload::Start() {
    if (std::filesystem::exists(GameSetting::Instance().GetPatchPath().Str() + "/success.jpg")) {
        return engine::Log::Info("File already downloaded");
    }
    const auto unfinished = BackgroundDownloads::Get().TakeUnfinished();
    if (!unfinished.empty()) engine::RoutineScheduler::Get().Start(*this, LogEndOf(unfinished.front()));
}

}  // namespace rail::online
