#include "online/hotupdate/background_transfer.h"

#include <algorithm>
#include <filesystem>

#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "engine/platform/files.h"
#include "framework/io/utils_io.h"
#include "framework/utils/utils_math.h"
#include "online/download/downloader.h"
#include "online/download/hotfix_log.h"
#include "online/download/local_file.h"
#include "online/hotupdate/download_model.h"
#include "resources/archives/utils_jab.h"

namespace rail::online {

namespace {

using Service = engine::BackgroundDownload;
using Copy = BackgroundDownloadInfo::Copy;
using Outcome = BackgroundDownloadInfo::Outcome;

bool FailsLocalCheck(std::string_view what, const FormatArgument& remote, const FormatArgument& local) {
    DownloadHelper::Log(FormatList("CheckLocalResExists Failed remote{0}={1} local{0} = {2}", {what, remote, local}));
    return false;
}

bool HasArrived(const BackgroundDownloadInfo& file) {
    return file.copy != Copy::None ||
           (file.BDownload != nullptr && file.BDownload->GetStatus() == Service::Status::Done);
}

}  // namespace

bool BackgroundDownloadInfo::CheckLocalResExists(const std::string& path, const String& remoteMD5,
                                                 std::int64_t remoteCRC, std::int64_t size, bool useMD5) {
    if (!std::filesystem::is_regular_file(path)) return false;
    std::int64_t length = 0;
    const std::uint32_t crc = UtilsIo::GenerateCRCByFile(path, length);
    if (size > 0 && length != size) return FailsLocalCheck("Size", size, length);
    if (remoteCRC > 0 && crc != remoteCRC) return FailsLocalCheck("CRC", remoteCRC, crc);
    if (!useMD5 || remoteMD5.IsNullOrEmpty()) return true;
    const String md5 = UtilsIo::GenerateMd5OfFile(path, length);
    return md5 == remoteMD5 || FailsLocalCheck("MD5", remoteMD5, md5);
}

BackgroundDownloadInfo::BackgroundDownloadInfo(DownloadTarget target) : Info(std::move(target)) {
    if (Info->decompression) return;
    if (IsGoodAt(Info->savePath, Check::WithoutMd5)) {
        copy = Info->IsPackage || Info->OriginPackUrl.IsNullOrEmpty() ? Copy::SavePath : Copy::Parked;
    } else if (IsGoodAt(Info->downloadPath, Check::WithoutMd5)) {
        copy = Copy::DownloadPath;
    }
}

Outcome BackgroundDownloadInfo::StartProcess(const std::string& patchFolder) {
    DownloadHelper::Log("[下载]StartProcess file:" + ToString());
    if (BreaksAt("BackgroundDownloadInfo", "beforeStartProcess", nullptr, *Info)) return Outcome::HeldBack;
    const Outcome outcome = PutInPlace(patchFolder);
    if (outcome != Outcome::Done) {
        DownloadHelper::Log(
            Format("[下载]StartProcess Failed state={0} file:{1}", static_cast<int>(outcome), ToString()));
        TryDeleteFile((copy == Copy::SavePath ? Info->savePath : Info->downloadPath).Str());
    }
    BreaksAt("BackgroundDownloadInfo", "afterStartProcess", nullptr, *Info);
    return outcome;
}

std::int64_t BackgroundDownloadInfo::GetDownloadedSizeByte() const {
    if (HasArrived(*this)) return Info->size;
    return BDownload == nullptr ? 0
                                : static_cast<std::int64_t>(BDownload->Progress() * static_cast<double>(Info->size));
}

std::string BackgroundDownloadInfo::ToString() const {
    return Format(
        "URL = {0} DownloadPath = {1} SavePath = {2} TotalSize = {3} Size = {4} Decompression = {5} IsPackage = {6} "
        "TotalCount = {7} Count = {8} ",
        Info->url, Info->downloadPath, Info->savePath, UtilsMath::GetDataDisplaySize(Info->TotalSize()),
        UtilsMath::GetDataDisplaySize(Info->size), Info->decompression, Info->IsPackage, Info->TotalCount(),
        Info->DownloadedCount());
}

bool BackgroundDownloadInfo::IsGoodAt(const String& path, Check check) const {
    const bool useMD5 = check == Check::Full;
    // `CheckLocalResExists` would take any file for an empty one.
    const bool isAsDescribed =
        Info->size == 0 ? IsFileAsDescribed(path.Str(), 0, 0)
                        : CheckLocalResExists(path.Str(), Info->md5CheckCode, Info->crcCheckCode, Info->size, useMD5);
    if (!isAsDescribed || Info->signedFiles == nullptr) return isAsDescribed;
    return path == Info->savePath ? Info->signedFiles->IsInPlace(Info->fileName, path.Str())
                                  : Info->signedFiles->MatchesFile(Info->fileName, path.Str());
}

Outcome BackgroundDownloadInfo::PutInPlace(const std::string& patchFolder) const {
    if (UseFileCheck && !IsGoodAt(copy == Copy::SavePath ? Info->savePath : Info->downloadPath, Check::Full)) {
        return Outcome::CheckFailed;
    }
    if (copy == Copy::SavePath) return Outcome::Done;
    const std::string from = Info->downloadPath.Str(), to = Info->savePath.Str();
    if (!Info->decompression) return TryInstallFile(from, to, patchFolder) ? Outcome::Done : Outcome::NotMoved;
    return UtilsJab::Decode(from, to, Downloader::BufferSize) ? Outcome::Done : Outcome::NotExtracted;
}

BackgroundTransfer::BackgroundTransfer(const DownloadTargets& targets)
    : _server(std::make_shared<const HotfixSetting>(HotfixSetting::Instance())),
      _persistentFolder(GameSetting::Instance().GetPatchPath().Str() + "/") {
    for (const DownloadTarget& target : targets) {
        if (!target->downloadPath.View().starts_with(_persistentFolder)) {
            throw ArgumentException(Format("{0} is outside the persistent folder", target->downloadPath));
        }
        if (_files.emplace_back(target).copy != Copy::None) continue;
        _total.size += target->size;
        ++_total.count;
    }
}

void BackgroundTransfer::Run(engine::BackgroundThread& thread) {
    try {
        StartDownloads();
        while (!(ProcessArrived(FileKind::Package) && ProcessArrived(FileKind::Patch)) && !_failure) {
            if (!thread.Sleep(std::chrono::milliseconds(20))) _failure = {.message = "StopThreadDownload"};
        }
        if (!_failure) engine::Files::SyncToDisk(_persistentFolder);
    } catch (const std::exception& error) {
        _failure = {.message = Format("[367] Exception info:{0}", error.what())};
    }
    if (_failure) CleanUp();
    _isOver = true;
}

bool BackgroundTransfer::HasWork() const {
    return std::ranges::any_of(_files, [](const auto& file) { return file.copy != Copy::SavePath; });
}

BackgroundTransfer::Progress BackgroundTransfer::Downloaded() const {
    const std::lock_guard guard(_lock);
    Progress progress;
    for (const BackgroundDownloadInfo& file : _files) {
        if (file.copy != Copy::None) continue;
        progress.size += file.GetDownloadedSizeByte();
        progress.count += HasArrived(file) ? 1 : 0;
    }
    return progress;
}

std::string BackgroundTransfer::StringUnfinishedPackageRes() const {
    const std::lock_guard guard(_lock);
    std::string text;
    for (const BackgroundDownloadInfo& file : _files) {
        if (!file.Info->IsPackage || file.isProcessDone) continue;
        text += Format("{0}({1} {2});", file.Info->downloadPath, UtilsMath::GetDataDisplaySize(file.Info->size),
                       UtilsMath::GetPercentText(file.GetDownloadedSizeByte(), file.Info->size));
    }
    return text;
}

std::int32_t BackgroundTransfer::GetUnfinishedPackageResNum() const {
    const std::lock_guard guard(_lock);
    const auto isUnfinished = [](const auto& file) { return file.Info->IsPackage && !file.isProcessDone; };
    return static_cast<std::int32_t>(std::ranges::count_if(_files, isUnfinished));
}

std::int32_t BackgroundTransfer::GetDownloadingPackageResCount() const {
    const std::lock_guard guard(_lock);
    const auto isDownloading = [](const BackgroundDownloadInfo& file) {
        return file.Info->IsPackage && file.BDownload != nullptr && !HasArrived(file);
    };
    return static_cast<std::int32_t>(std::ranges::count_if(_files, isDownloading));
}

// The service queues them, and goes on while the app is suspended.
void BackgroundTransfer::StartDownloads() {
    for (BackgroundDownloadInfo& file : _files) {
        if (file.copy == Copy::Parked && !TryMoveFile(file.Info->savePath.Str(), file.Info->downloadPath.Str())) {
            throw Exception(Format("{0} can't be moved aside", file.Info->savePath));
        }
        if (file.copy != Copy::None) continue;
        const auto download = engine::BackgroundDownloads::Get().Create(
            _server->GetAuthURL(file.Info->url.Str()), file.Info->downloadPath.View().substr(_persistentFolder.size()));
        download->Resume();
        const std::lock_guard guard(_lock);
        file.BDownload = download;
    }
}

// Returns whether all files of the kind are in place.
bool BackgroundTransfer::ProcessArrived(FileKind kind) {
    const bool isPackage = kind == FileKind::Package;
    bool isComplete = true;
    for (BackgroundDownloadInfo& file : _files) {
        if (file.BDownload != nullptr && file.BDownload->GetStatus() == Service::Status::Failed) {
            const std::string error = file.BDownload->Error();
            _failure = {.message = Format("[305]:{0} info:{1}", error, file.ToString()), .serviceError = error};
            return false;
        }
        if (file.Info->IsPackage != isPackage || file.isProcessDone) continue;
        if (!HasArrived(file)) {
            isComplete = false;
        } else if (const Outcome outcome = file.StartProcess(_server->localPatchPath_l.Str());
                   outcome != Outcome::Done) {
            _failure = {.message = Format("{0} Res Process Fail ret = {1},info:{2}", isPackage ? "Package" : "Patch",
                                          static_cast<int>(outcome), file.ToString()),
                        .outcome = outcome};
            return false;
        } else {
            const std::lock_guard guard(_lock);
            file.isProcessDone = true;
        }
    }
    return isComplete;
}

void BackgroundTransfer::CleanUp() {
    for (const BackgroundDownloadInfo& file : _files) {
        if (file.BDownload != nullptr) file.BDownload->Dispose();
        if (file.copy == Copy::Parked && !file.isProcessDone) {
            TryMoveFile(file.Info->downloadPath.Str(), file.Info->savePath.Str());
        }
    }
}

}  // namespace rail::online
