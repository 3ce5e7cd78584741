#include "online/download/download_manager.h"

#include <algorithm>

#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "core/util/one_instance.h"
#include "engine/platform/files.h"
#include "framework/utils/utils_time.h"
#include "online/download/download_plan.h"
#include "online/download/hotfix_log.h"

namespace rail::online {

using engine::Log;

namespace {

constexpr std::string_view managerId = "DownloadManager";

// Ends with the engine, which would otherwise wait for the transfers.
struct CurrentDownloads {
    ~CurrentDownloads() {
        if (const Shared<DownloadManager> last = std::exchange(manager, nullptr)) last->Dispose();
    }

    Shared<DownloadManager> manager;
    std::vector<Shared<Downloader>> stoppingWorkers;
};

}  // namespace

Shared<DownloadManager> DownloadManager::GetInstance(const DownloadSettings& settings) {
    CurrentDownloads& current = OneInstance<CurrentDownloads>::Get();
    if (current.manager) return current.manager;
    const auto manager = current.manager = MakeShared<DownloadManager>(settings);
    std::erase_if(current.stoppingWorkers, [](const auto& worker) { return !worker->IsBusy(); });
    manager->_predecessors = current.stoppingWorkers;
    BreaksAt(managerId, "afterCtor", manager.Get());
    manager->CreateWorkers();
    return manager;
}

DownloadManager* DownloadManager::FindInstance() {
    const CurrentDownloads* current = OneInstance<CurrentDownloads>::Find();
    return current == nullptr ? nullptr : current->manager.Get();
}

// The workers keep the manager alive until `Dispose` drops them.
void DownloadManager::CreateWorkers() {
    const auto breaksAt = [this](std::string_view point) {
        return BreaksAt(managerId, point, this, _settings.retry, _settings.retryInterval, _settings.threadNum,
                        _settings.options, Value());
    };
    if (breaksAt("beforeInit")) return;
    const Shared<DownloadManager> self(this);
    for (std::int32_t i = 0; i < std::max(1, _settings.threadNum); ++i) {
        _downloaders.push_back(MakeShared<Downloader>(
            i, _settings, [self](auto&&... given) { return self->OnDownloaderCompleted(given...); },
            [self](auto&&... given) { self->OnDownloaderProgress(given...); }));
    }
    _sleepInterrupt = std::chrono::milliseconds(std::max(1, Downloader::DefaultSleepInterruptMS));
    Init();
    breaksAt("afterInit");
}

bool DownloadManager::InitDownloadTargets(const DownloadTargets& targets, const VO_hotfixDesc* patchDesc) {
    if (BreaksAt(managerId, "beforeInitDownloadTargets", this, targets)) return true;
    if (targets.empty()) {
        Log::Error("InitDownloadQueue():There is no download target exist!");
        return false;
    }
    const DownloadTargets heads = PlanDownloads(targets, patchDesc);
    {
        const std::lock_guard guard(_lock);
        _downloadTargets.emplace(heads.begin(), heads.end());
        _downloadedSize.clear();
        _totals = {};
        for (const DownloadTarget& head : heads) {
            _totals.TotalCount += head->TotalCount();
            _totals.TotalSize += head->TotalSize();
        }
    }
    BreaksAt(managerId, "afterInitDownloadTargets", this, targets);
    return true;
}

void DownloadManager::StartDownload(DownloadProgress progress, DownloadFailed failed) {
    const std::lock_guard guard(_lock);
    if (!_downloadTargets) return Log::Error("StartDownload():InitDownloadQueue():Failed!");
    constexpr float windowSeconds = 10;
    Speed.Init(UtilsTime::GetCurDateTimeTicks(), windowSeconds);
    _context = {.server = std::make_shared<const HotfixSetting>(HotfixSetting::Instance()), .logs = IsHotfixLogOn()};
    _progress = std::move(progress);
    _failed = std::move(failed);
    Execute();
}

void DownloadManager::Refresh() {
    const std::lock_guard guard(_lock);
    _totals.CostTime = CostTime();
    if (_progress) _progress(_totals);
}

void DownloadManager::NotifyResume() {
    for (const auto& worker : Downloaders()) worker->Resume();
}

void DownloadManager::Cancel() {
    const std::lock_guard guard(_lock);
    Threader::Cancel();
    for (const auto& worker : _downloaders) worker->Cancel();
}

void DownloadManager::Abort() {
    const std::lock_guard guard(_lock);
    Stop();
    for (const auto& worker : _downloaders) worker->Abort();
}

void DownloadManager::Dispose() {
    const Shared<DownloadManager> self(this);
    if (BreaksAt(managerId, "beforeDipose", this)) return;
    std::vector<Shared<Downloader>> workers;
    {
        const std::lock_guard guard(_lock);
        Abort();
        workers.swap(_downloaders);
        _downloadTargets.emplace();
        _totals = {};
        _progress = nullptr;
        _failed = nullptr;
    }
    if (FindInstance() == this) {
        CurrentDownloads& current = OneInstance<CurrentDownloads>::Get();
        current.manager = nullptr;
        std::ranges::copy_if(workers, std::back_inserter(current.stoppingWorkers), &Downloader::IsBusy);
    }
    BreaksAt(managerId, "afterDispose", this);
}

DownloadTotals DownloadManager::Totals() const {
    const std::lock_guard guard(_lock);
    return _totals;
}

DownloadTargets DownloadManager::QueuedTargets() const {
    const std::lock_guard guard(_lock);
    return _downloadTargets ? DownloadTargets(_downloadTargets->begin(), _downloadTargets->end()) : DownloadTargets();
}

std::optional<DownloadManager::DownloadFailedStatus> DownloadManager::FirstFailed() const {
    const std::lock_guard guard(_lock);
    return _failedStatus.empty() ? std::nullopt : std::optional(_failedStatus.front());
}

std::vector<Shared<Downloader>> DownloadManager::Downloaders() const {
    const std::lock_guard guard(_lock);
    return _downloaders;
}

std::int32_t DownloadManager::ThreaderMaxNun() const {
    constexpr std::int32_t withoutPool = 10;
    const std::lock_guard guard(_lock);
    return _downloaders.empty() ? withoutPool : static_cast<std::int32_t>(_downloaders.size());
}

std::int32_t DownloadManager::RunningChildThreaderCount() const {
    const std::lock_guard guard(_lock);
    return static_cast<std::int32_t>(std::ranges::count_if(_downloaders, &Downloader::IsBusy));
}

bool DownloadManager::PrevExecute() {
    std::erase_if(_predecessors, [](const auto& worker) { return !worker->IsBusy(); });
    return Threader::PrevExecute() || !_predecessors.empty();
}

// Workers take their next chain themselves, so this only fills the slots of those that have stopped.
bool DownloadManager::CurExecute() {
    const std::lock_guard guard(_lock);  // so that no worker starts after `Cancel` or `Dispose`
    for (const auto& worker : Downloaders()) {
        if (worker->IsBusy()) continue;
        const DownloadTarget head = GetNextDownloadTarget();
        if (head == nullptr) break;
        if (worker->Start(head, _context)) continue;
        Log::Error(Format("CurExecute():Downloader Start Failed!(Downloader(Index:{0} State:{1} Desc:)\nTarget:{2})",
                          worker->Index, worker->State(), head->ToString()));
        return false;
    }
    return true;
}

bool DownloadManager::NextExecute(bool iSucceed) {
    std::unique_lock guard(_lock);
    const bool hasWork = RunningChildThreaderCount() > 0 || !_downloadTargets->empty();
    Refresh();
    if (iSucceed && hasWork) return true;
    const auto server = _context.server;
    guard.unlock();  // the disk may take a while
    try {
        // The caller will record that the files are there.
        engine::Files::SyncToDisk(server->localPatchPath_l.Str());
    } catch (const Exception& error) {
        guard.lock();
        AddFailure(DownloadState::Exception, error.Message());
    }
    return false;
}

void DownloadManager::OnFinished() { BreaksAt(managerId, "beforeOnFinished", this); }

DownloadTarget DownloadManager::GetNextDownloadTarget() {
    if (BreaksAt(managerId, "beforeOnDownloaderCompleted", this) || _canceled || _interrupted) return nullptr;
    if (_downloadTargets->empty()) return nullptr;
    DownloadTarget head = std::move(_downloadTargets->front());
    _downloadTargets->pop_front();
    return head->Valid() ? head : nullptr;
}

void DownloadManager::OnDownloaderProgress(const DownloadInfo& target, std::int64_t downloaded, std::int64_t total) {
    if (BreaksAt(managerId, "beforeOnDownloaderProgress", this)) return;
    const std::lock_guard guard(_lock);
    const auto [entry, isFirst] = _downloadedSize.try_emplace(target.url, 0);
    const std::int64_t before = std::exchange(entry->second, downloaded);
    // Both go down again when a file starts over.
    _totals.DownloadedSize += downloaded - before;
    _totals.DownloadedCount += (downloaded >= total ? 1 : 0) - (!isFirst && before >= total ? 1 : 0);
    Speed.AddSpeedPoint(
        DownloadSpeedUnit::Create(target.fileName, downloaded - before, UtilsTime::GetCurDateTimeTicks()));
    BreaksAt(managerId, "afterOnDownloaderProgress", this);
}

DownloadTarget DownloadManager::OnDownloaderCompleted(DownloadState state, Downloader& worker,
                                                      const std::string& message) {
    if (BreaksAt(managerId, "beforeOnDownloaderCompleted", this, state, &worker, message)) return nullptr;
    const std::lock_guard guard(_lock);
    if (state == DownloadState::Ok) return GetNextDownloadTarget();

    const DownloadTarget target = worker.Target();
    Log::Error(Format("Idx:{0} OnDownloaderCompleted():Failed!(State:{1} Message:{2}\nTarget:{3})", worker.Index, state,
                      message.empty() ? "-" : message, target == nullptr ? String("null") : target->ToString()));
    AddFailure(state, message, target == nullptr ? "" : Format("\n{0}", target->url));
    return nullptr;
}

void DownloadManager::AddFailure(DownloadState state, const std::string& message, const std::string& place) {
    _failedStatus.push_back({.State = state, .Desc = message});
    if (_failed) _failed(state, message + place);
}

}  // namespace rail::online
