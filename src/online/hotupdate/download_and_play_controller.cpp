/*
 * Downloads what a split package still lacks while the game runs. A comparison plans the targets,
 * a start hands them to the background service or to the hotfix thread, and polling copies their
 * progress into the shared `Status`. One shared `RequestedDownload` holds the state and the
 * callback of the current request, which lets a hot update interrupt the download and restart it
 * afterwards. The phase flags gate the calls: a start does nothing without `IsGuideAsset`, and
 * polling needs `IsDownloading` as well. Success clears both flags, failure just `IsDownloading`,
 * so a failed download can be started again.
 */
#include "online/hotupdate/download_and_play_controller.h"

#include "core/files/update_journal.h"
#include "core/hotpatch/breaks_at.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "framework/utils/utils_math.h"
#include "online/hotupdate/background_download_manager.h"
#include "online/hotupdate/compare_files.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/download_steps.h"
#include "online/hotupdate/hotfix_controller.h"
#include "resources/loading/split_package_controller.h"

namespace rail::online {

namespace {

// The download that the scripts have asked for.
struct RequestedDownload {
    // Suspended means that a request waits for `Resume`, either because it was interrupted or
    // because it came during a hot update.
    enum class State : std::uint8_t { Idle, Running, Suspended };

    static RequestedDownload& Get() { return OneInstance<RequestedDownload>::Get(); }

    State state = State::Idle;
    // Read when the download ends rather than when it starts, so a later `StartDownload` can still
    // replace it.
    std::function<void()> onFinished;
};

SplitPackageController::Phase& PlayPhase() { return SplitPackageController::CurrentPhase(); }

// Creates and initialises the controller on first use. The second lookup relies on that having
// registered the new object as the instance.
HotfixController& PlayController() {
    if (HotfixController::Instance() == nullptr) MakeShared<HotfixController>()->InitParams();
    return *HotfixController::Instance();
}

// A plan is used up by its download, even a failed one. Starting without one would succeed at once.
bool HasUnusedPlan() {
    if (DownloadAndPlayController::IsUseBackgroundDownload()) return BackgroundDownloadManager::Instance()->HasWork();
    const DownloadManager* manager = DownloadManager::FindInstance();
    return manager != nullptr && !manager->QueuedTargets().empty();
}

void StopAndDropPlans() {
    // Set directly and not through `SetDownloadingValue`, so the stored flag keeps its value and
    // only polling stops.
    PlayPhase().IsDownloading = false;
    PlayController().hotfixThread.StopDownload();
    if (DownloadManager* planned = DownloadManager::FindInstance()) planned->Dispose();
    if (DownloadSetting::IsUseBackgroundDownload()) BackgroundDownloadManager::Instance()->StopThreadDownload();
}

// `flag` refers to the phase's own field, so memory and the stored configuration get the same
// value. Outside a split package that value is false, whatever was asked for.
void StorePhaseFlag(std::string_view key, bool& flag, bool value) {
    flag = value && SplitPackageController::IsSplitPackage();
    SplitPackageController::WriteHotfixConfigBinary(key, flag);
}

// The comparison reads this flag to choose which files belong to the current pass. Clearing it in
// the destructor also covers a comparison that throws; otherwise a later start would compare the
// wrong half.
class InsideDownloading {
public:
    InsideDownloading() { PlayPhase().IsInsideDownloading = true; }
    ~InsideDownloading() { PlayPhase().IsInsideDownloading = false; }
};

// New ones each time, since a language's update replaces the controller.
void CreateProcesses() {
    DownloadAndPlayController::Current().processHotfixCompareFile =
        MakeShared<ProcessHotfixCompareFile>(PlayController());
    DownloadAndPlayController::Current().processDownloadPatch = MakeShared<ProcessDownloadPatch>(PlayController());
}

}  // namespace

DownloadAndPlayController::Status& DownloadAndPlayController::Current() { return OneInstance<Status>::Get(); }

void DownloadAndPlayController::Init() {
    HOT_PATCH_STATIC(DownloadAndPlayController, Init);
    PlayController().InitParams();
    CreateProcesses();
    PlayPhase().IsInsideDownloading = false;
}

std::string DownloadAndPlayController::CompareFile() {
    HOT_PATCH_STATIC(DownloadAndPlayController, CompareFile);
    // Checked before anything is changed, so a refused call leaves the pending request and the
    // plans as they were.
    if (PlayController().IsRunning()) throw InvalidOperationException("files can't be compared during a hot update");
    // Forgets an earlier request together with its callback, which then isn't called.
    RequestedDownload::Get() = {};
    StopAndDropPlans();
    CreateProcesses();
    {
        const InsideDownloading pass;
        Shared(Current().processHotfixCompareFile)->DownLoadAndPlay();  // a copy: patches may replace it
    }
    if (ProcessDownloadPatch::HasDownloads()) {
        return ProcessDownloadPatch::GetSizeInfo(ProcessDownloadPatch::TotalDownloadSize());
    }
    // Nothing is missing, so both flags are cleared in storage too, and later calls of
    // `StartDownload` return at once.
    SetDownloadingValue(false);
    SetGuideAssetValue(false);
    return "0";
}

// Ends in one of four ways: ignored, deferred until `Resume`, joined to the running download, or
// started with a new or existing plan.
void DownloadAndPlayController::StartDownload(std::function<void()> onFinished) {
    if (!PlayPhase().IsGuideAsset) return;
    using State = RequestedDownload::State;
    RequestedDownload& requested = RequestedDownload::Get();
    // The hot update is using the downloader, so the request is just remembered. `Resume` passes
    // the callback in again.
    if (PlayController().IsRunning()) {
        requested = {.state = State::Suspended, .onFinished = std::move(onFinished)};
        return;
    }
    SetDownloadingValue(true);
    if (BreaksAt("DownloadAndPlayController", "beforeStartDownload", nullptr, onFinished)) return;
    // A second call doesn't start a second download; it replaces the callback of the first.
    if (requested.state == State::Running) {
        requested.onFinished = std::move(onFinished);
        return;
    }
    // `CompareFile` resets the request and clears `IsDownloading`. The callback survives because
    // it is still in the parameter, and the flag has to be set again before polling can work.
    if (!HasUnusedPlan()) {
        if (CompareFile() == "0") return OnDownloadSuccess(onFinished);
        SetDownloadingValue(true);
    }

    // Recorded before the download starts, since `finish` takes the callback from here. Moving it
    // out leaves the shared request empty and gives `OnDownloadSuccess` a callback that its own
    // reset can't destroy.
    requested = {.state = State::Running, .onFinished = std::move(onFinished)};
    const auto finish = [] { OnDownloadSuccess(std::exchange(RequestedDownload::Get().onFinished, nullptr)); };
    if (IsUseBackgroundDownload()) {
        return BackgroundDownloadManager::Instance()->StartDownload(finish, OnDownloadFailed);
    }
    PlayController().hotfixThread.Init(finish);
    PlayController().hotfixThread.StartDownload();
}

void DownloadAndPlayController::UpdateDownloadInfo() {
    HOT_PATCH_STATIC(DownloadAndPlayController, UpdateDownloadInfo);
    if (!PlayPhase().IsGuideAsset || !PlayPhase().IsDownloading) return;
    Status& status = Current();
    // Until the background download has finished, its model supplies the text and the progress. In
    // the other cases the hotfix thread is polled, which also gets the failure handler.
    if (DownloadModel& model = DownloadModel::Get(); IsUseBackgroundDownload() && !model.IsDownloadFinish()) {
        status.percentInfo = model.GetDownloadStateTextType1();
        status.percent = model.Progress;
        return;
    }
    const HotfixThread::Status polled = PlayController().hotfixThread.UpdateDownloadInfo(OnDownloadFailed);
    status.downloadInfo = polled.text;
    status.percent = polled.percent;
    status.percentInfo = UtilsMath::GetPercentText1(polled.percent);
}

// Clears the request, the comparison and both flags before it runs the callback, so the scripts
// find the download already closed. `onFinished` mustn't refer to the callback inside
// `RequestedDownload`, which the first step empties.
void DownloadAndPlayController::OnDownloadSuccess(const std::function<void()>& onFinished) {
    HOT_PATCH_STATIC(DownloadAndPlayController, OnDownloadSuccess, onFinished);
    RequestedDownload::Get() = {};
    Current().processHotfixCompareFile = nullptr;
    SetDownloadingValue(false);
    SetGuideAssetValue(false);
    DeleteStaleFiles(PlayController());
    if (onFinished) onFinished();
}

// `IsGuideAsset` stays set, so the scripts may call `StartDownload` again; with the plan used up,
// that compares anew.
void DownloadAndPlayController::OnDownloadFailed() {
    HOT_PATCH_STATIC(DownloadAndPlayController, OnDownloadFailed);
    RequestedDownload::Get() = {};
    SetDownloadingValue(false);
    // A copy, so the callback can assign another `failCallback` while it runs.
    if (const std::function<void()> callback = Current().failCallback) callback();
}

void DownloadAndPlayController::FetchRestAtNextStart() {
    if (!PlayPhase().IsGuideAsset) return;
    UpdateJournal::ForgetOrigin();  // so that the next start also compares the files that are there
    SetGuideAssetValue(false);
}

void DownloadAndPlayController::Suspend() {
    // Without a controller there is nothing to stop, and `PlayController` would create one.
    if (HotfixController::Instance() == nullptr) return;
    RequestedDownload& requested = RequestedDownload::Get();
    // Keeps the callback for `Resume`. An idle request stays idle, so `Resume` then does nothing.
    if (requested.state == RequestedDownload::State::Running) requested.state = RequestedDownload::State::Suspended;
    StopAndDropPlans();
}

void DownloadAndPlayController::Resume() {
    if (RequestedDownload::Get().state != RequestedDownload::State::Suspended) return;
    try {
        // The request is emptied first, so `StartDownload` sees an idle state and plans again. If
        // another hot update is running, it stores the request as suspended once more.
        StartDownload(std::exchange(RequestedDownload::Get(), {}).onFinished);
    } catch (const std::exception& error) {
        engine::Log::Error(std::string("The download while playing can't be resumed: ") + error.what());
        OnDownloadFailed();
    }
}

void DownloadAndPlayController::SetDownloadingValue(bool isDownloading) {
    StorePhaseFlag("IsDownloading", PlayPhase().IsDownloading, isDownloading);
}

void DownloadAndPlayController::SetGuideAssetValue(bool isGuideAsset) {
    StorePhaseFlag("IsGuideAsset", PlayPhase().IsGuideAsset, isGuideAsset);
}

bool DownloadAndPlayController::IsUseBackgroundDownload() {
    if (BreaksAt("DownloadAndPlayController", "beforeIsUseBackgroundDownload", nullptr)) return false;
    // The scripts' switch and the device's settings must both allow it.
    return Current().UseBackgroundDownload && DownloadSetting::IsUseBackgroundDownload();
}

void DownloadAndPlayController::SetBgDownloadEnable(bool enable) {
    HOT_PATCH_STATIC(DownloadAndPlayController, SetBgDownloadEnable, enable);
    Current().UseBackgroundDownload = enable;
    // `DownloadSetting::IsUseBackgroundDownload` accepts just 1, so 2 turns the service off there
    // too.
    GameSetting::Instance().SWBackgroundDownload = enable ? 1 : 2;
}

String DownloadAndPlayController::GetText(std::int32_t index) { return PlayController().GetText(StartText{index}); }

std::int32_t DownloadAndPlayController::GetNetworkState() {
    return static_cast<std::int32_t>(engine::Application::Get().networkReachability);
}

}  // namespace rail::online
