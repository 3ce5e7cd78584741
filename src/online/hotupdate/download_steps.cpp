/*
 * Runs the steps of a hot update after the comparison: ask and download, verify, write the
 * version, clean up. Each step sets its texts in `Excute` and calls `Finish` to hand over; longer
 * ones report progress from `UpdateView` until they are done. The steps share the controller with
 * its thread and view, while the plan comes from the download manager or the background manager. A
 * failed download or verification goes to the controller's `ProcessFail` instead of `Finish`.
 */
#include "online/hotupdate/download_steps.h"

#include <algorithm>
#include <filesystem>

#include "base/text/split.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "engine/platform/application.h"
#include "online/download/hotfix_log.h"
#include "online/download/local_file.h"
#include "online/hotupdate/background_download_manager.h"
#include "online/hotupdate/check_version.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/hotfix_controller.h"
#include "online/hotupdate/hotfix_view.h"

namespace rail::online {

namespace {

constexpr std::string_view verificationId = "ProcessHotfixVerificationFile";

// Appends the size after every part and cuts off the last one. "Get %d now" with "5 MB" first
// becomes "Get 5 MB now5 MB", then "Get 5 MB now". A prompt without "%d" comes out unchanged.
std::string WithSize(const String& prompt, const std::string& size) {
    std::string text;
    for (const std::string_view part : Split(prompt, "%d")) text.append(part) += size;
    return text.substr(0, text.size() - size.size());
}

// Without a manager nothing has been planned, which counts as an empty list.
DownloadTargets PlannedChains() {
    const DownloadManager* manager = DownloadManager::FindInstance();
    return manager == nullptr ? DownloadTargets() : manager->QueuedTargets();
}

const std::vector<VerificationFileInfo>& FilesToVerify() { return HotfixSetting::Instance().verificationFileInfoList; }

}  // namespace

void ProcessDownloadPatch::Excute() {
    ProcessBase::Excute();
    info = name = _hotfixController->GetText(StartText::Downloading);
    isShowPercentBar = true;
    CheckWifi();
}

// Polling also delivers failures: the thread gets the handler here and not when it is started.
void ProcessDownloadPatch::UpdateView() {
    if (BreaksAt("ProcessDownloadPatch", "beforeUpdateView", this)) return;
    const HotfixThread::Status status =
        _hotfixController->hotfixThread.UpdateDownloadInfo([this] { OnDownloadFailed(); });
    info = status.text;
    _percent = status.percent;
}

bool ProcessDownloadPatch::HasDownloads() {
    if (DownloadSetting::IsUseBackgroundDownload()) return BackgroundDownloadManager::Instance()->HasWork();
    return !PlannedChains().empty();
}

std::int64_t ProcessDownloadPatch::GetPatchDownloadSize(bool countPatch, bool countPackage) {
    // The background model keeps one total, so the two filters have no effect in this mode.
    if (DownloadSetting::IsUseBackgroundDownload()) return DownloadModel::Get().TotalFileSize;
    std::int64_t size = 0;
    for (const DownloadTarget& head : PlannedChains()) {
        if (head->IsPackage ? countPackage : countPatch) size += head->TotalSize();
    }
    return size;
}

std::string ProcessDownloadPatch::GetSizeInfo(std::int64_t size) { return SizeText(size, 2); }

void ProcessDownloadPatch::CheckWifi() {
    // Nothing planned ends the step at once. A plan whose size is 0 still has files to create, so
    // it is downloaded, but without asking the player.
    if (!HasDownloads()) return Finish();
    const std::int64_t size = TotalDownloadSize();
    if (size == 0) return StartDownloadPackage();

    HotfixController& controller = *_hotfixController;
    std::error_code ignored;
    // If the free space can't be read, `available` is the largest possible value, so the
    // comparison below doesn't report a lack of room.
    const auto room = std::filesystem::space(GameSetting::Instance().GetPatchPath().Str(), ignored).available;
    // Too little room ends the step here just when the controller can go on without the update;
    // otherwise the player is still asked.
    if (room < static_cast<std::uintmax_t>(size) && controller.GoOnIfOptional()) return;

    const auto prompt = [&](StartText text) { return WithSize(controller.GetText(text), GetSizeInfo(size)); };
    // The answer may come after this call has returned, so the callback holds its own reference to
    // the step.
    const auto start = [self = Ref(*this)] { self->StartDownloadPackage(); };
    switch (engine::Application::Get().networkReachability) {
        case engine::NetworkReachability::Local:
            return controller.Tell(prompt(StartText::DownloadOnLocalNetwork), start);
        case engine::NetworkReachability::Carrier:
            return controller.AskOrQuit(prompt(StartText::DownloadOnMobileData), start);
        case engine::NetworkReachability::None:
            // Retrying runs the whole update again and not just this step.
            return controller.AskOrQuit(controller.GetText(StartText::NetworkFailed),
                                        [again = _hotfixController] { again->Execute(); });
    }
}

void ProcessDownloadPatch::StartDownloadPackage() {
    _hotfixController->hotfixView->ResumeVideo();
    _hotfixController->hotfixView->ActivePublicVersion(false);
    const auto finish = [self = Ref(*this)] { self->Finish(); };
    if (DownloadSetting::IsUseBackgroundDownload()) {
        return BackgroundDownloadManager::Instance()->StartDownload(finish,
                                                                    [self = Ref(*this)] { self->OnDownloadFailed(); });
    }
    // The finish callback must be in place before the thread starts.
    _hotfixController->hotfixThread.Init(finish);
    _hotfixController->hotfixThread.StartDownload();
}

void ProcessDownloadPatch::OnDownloadFailed() const {
    // The background download names its own cause.
    if (HotfixModel::Model().DownloadFailTip().empty()) _hotfixController->SetModel(StartText::DownloadFailed);
    _hotfixController->ProcessFail();
}

void ProcessHotfixVerificationFile::Excute() {
    ProcessBase::Excute();
    info = name = _hotfixController->GetText(StartText::Verifying);
    if (!GameSetting::Instance().isVerificationFile || FilesToVerify().empty()) return Finish();
    // `Update` works only while both are set, so after the early return above it has no files to
    // check.
    isShowPercentBar = _isPass = true;
    _index = 0;
}

void ProcessHotfixVerificationFile::Update() {
    if (!isShowPercentBar || !_isPass || BreaksAt(verificationId, "beforeUpdate", this)) return;
    const HotfixSetting& setting = HotfixSetting::Instance();
    // At least one file per frame, since a setting of 0 or less would never let the step end.
    const auto batchSize = static_cast<std::size_t>(std::max(1, setting.perFrameVerificationFileCount));
    // Ten files with a batch of four are checked as 0 to 3, 4 to 7 and 8 to 9. A bad file doesn't
    // end its batch, so the log names the other bad ones in it too.
    for (const std::size_t end = std::min(FilesToVerify().size(), _index + batchSize); _index < end; ++_index) {
        const VerificationFileInfo& file = FilesToVerify()[_index];
        if (IsFileAsDescribed(setting.localPatchPath_l.Str() + file.path.Str(), file.size, file.crc)) continue;
        engine::Log::Error(Format("{0} isn't as the update describes it", file.path));
        _isPass = false;
    }
    // After a failure `_isPass` blocks both `Update` and `UpdateView`, so `ProcessFail` is called
    // once and `Finish` can't follow it.
    if (_isPass) return;
    _hotfixController->SetModel(StartText::VerificationFailed);
    _hotfixController->ProcessFail();
}

void ProcessHotfixVerificationFile::UpdateView() {
    if (!_isPass || BreaksAt(verificationId, "beforeUpdateView", this)) return;
    const std::size_t count = FilesToVerify().size();
    // The step finishes here and not in `Update`, after the last batch has passed.
    if (_index >= count) return Finish();
    // Before the first batch there is no last file to name, and `_index - 1` would wrap around.
    if (_index == 0) return;
    info = Format("{0}({1}/{2}) {3}", name, _index, count, FilesToVerify()[_index - 1].path);
    _percent = static_cast<float>(_index) / static_cast<float>(count);
}

void ProcessWriteVersionCfg::Excute() {
    ProcessBase::Excute();
    name = _hotfixController->GetText(StartText::Finishing);
    const HotfixSetting& versions = HotfixSetting::Instance();
    // If writing the versions fails, `Attempt` returns false and the step doesn't hand over, so
    // the update isn't treated as finished.
    if (Attempt([&] { FinishUpdate(versions.serverPackageVersion, versions.serverPatchVersion); })) Finish();
}

void ProcessDeletePatch::Excute() {
    ProcessBase::Excute();
    name = _hotfixController->GetText(StartText::Finishing);
    Finish();
}

void ProcessDeleteUnnecessaryAssets::Excute() {
    ProcessBase::Excute();
    name = _hotfixController->GetText(StartText::Downloading);
    // Comes after the version step, so the old files are still there if an earlier step fails.
    DeleteStaleFiles(*_hotfixController);
    Finish();
}

}  // namespace rail::online
