#include "online/hotupdate/download_and_play_controller.h"

#include "core/hotpatch/breaks_at.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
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

SplitPackageController::Phase& PlayPhase() { return SplitPackageController::CurrentPhase(); }

HotfixController& PlayController() {
    if (HotfixController::Instance() == nullptr) MakeShared<HotfixController>()->InitParams();
    return *HotfixController::Instance();
}

void StorePhaseFlag(std::string_view key, bool& flag, bool value) {
    flag = value && SplitPackageController::IsSplitPackage();
    SplitPackageController::WriteHotfixConfigBinary(key, flag);
}

class InsideDownloading {
public:
    InsideDownloading() { PlayPhase().IsInsideDownloading = true; }
    ~InsideDownloading() { PlayPhase().IsInsideDownloading = false; }
};

}  // namespace

DownloadAndPlayController::Status& DownloadAndPlayController::Current() { return OneInstance<Status>::Get(); }

void DownloadAndPlayController::Init() {
    HOT_PATCH_STATIC(DownloadAndPlayController, Init);
    PlayController().InitParams();
    PlayPhase().IsInsideDownloading = false;
}

std::string DownloadAndPlayController::CompareFile() {
    HOT_PATCH_STATIC(DownloadAndPlayController, CompareFile);
    PlayPhase().IsDownloading = false;
    PlayController().hotfixThread.StopDownload();
    {
        const InsideDownloading pass;
        MakeShared<ProcessHotfixCompareFile>(PlayController())->DownLoadAndPlay();
    }
    if (ProcessDownloadPatch::HasDownloads()) {
        return ProcessDownloadPatch::GetSizeInfo(ProcessDownloadPatch::GetPatchDownloadSize(true, true));
    }
    SetDownloadingValue(false);
    SetGuideAssetValue(false);
    return "0";
}

void DownloadAndPlayController::StartDownload(std::function<void()> onFinished) {
    if (!PlayPhase().IsGuideAsset) return;
    SetDownloadingValue(true);
    if (BreaksAt("DownloadAndPlayController", "beforeStartDownload", nullptr, onFinished)) return;
    const auto finish = [onFinished] { OnDownloadSuccess(onFinished); };
    if (IsUseBackgroundDownload())
        return BackgroundDownloadManager::Instance()->StartDownload(finish, OnDownloadFailed);
    // A failure disposes of the plan. Without a new one, the download would succeed at once.
    if (DownloadManager::FindInstance() == nullptr) {
        if (CompareFile() == "0") return finish();
        SetDownloadingValue(true);
    }
    PlayController().hotfixThread.Init(finish);
    PlayController().hotfixThread.StartDownload();
}

void DownloadAndPlayController::UpdateDownloadInfo() {
    HOT_PATCH_STATIC(DownloadAndPlayController, UpdateDownloadInfo);
    if (!PlayPhase().IsGuideAsset || !PlayPhase().IsDownloading) return;
    Status& status = Current();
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

void DownloadAndPlayController::OnDownloadSuccess(const std::function<void()>& onFinished) {
    HOT_PATCH_STATIC(DownloadAndPlayController, OnDownloadSuccess, onFinished);
    SetDownloadingValue(false);
    SetGuideAssetValue(false);
    DeleteStaleFiles(PlayController());
    if (onFinished) onFinished();
}

void DownloadAndPlayController::OnDownloadFailed() {
    HOT_PATCH_STATIC(DownloadAndPlayController, OnDownloadFailed);
    SetDownloadingValue(false);
    if (const std::function<void()> callback = Current().failCallback) callback();
}

void DownloadAndPlayController::SetDownloadingValue(bool isDownloading) {
    StorePhaseFlag("IsDownloading", PlayPhase().IsDownloading, isDownloading);
}

void DownloadAndPlayController::SetGuideAssetValue(bool isGuideAsset) {
    StorePhaseFlag("IsGuideAsset", PlayPhase().IsGuideAsset, isGuideAsset);
}

bool DownloadAndPlayController::IsUseBackgroundDownload() {
    if (BreaksAt("DownloadAndPlayController", "beforeIsUseBackgroundDownload", nullptr)) return false;
    return Current().UseBackgroundDownload && DownloadSetting::IsUseBackgroundDownload();
}

void DownloadAndPlayController::SetBgDownloadEnable(bool enable) {
    HOT_PATCH_STATIC(DownloadAndPlayController, SetBgDownloadEnable, enable);
    Current().UseBackgroundDownload = enable;
    GameSetting::Instance().SWBackgroundDownload = enable ? 1 : 2;
}

String DownloadAndPlayController::GetText(std::int32_t index) { return PlayController().GetText(StartText{index}); }

std::int32_t DownloadAndPlayController::GetNetworkState() {
    return static_cast<std::int32_t>(engine::Application::Get().networkReachability);
}

}  // namespace rail::online
