#include "online/hotupdate/check_version.h"

#include <algorithm>
#include <filesystem>

#include "base/text/path.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "base/text/utf16.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/installed_files.h"
#include "core/files/tool.h"
#include "core/files/update_journal.h"
#include "core/hotpatch/breaks_at.h"
#include "engine/platform/files.h"
#include "engine/platform/player_prefs.h"
#include "framework/encryption/signature.h"
#include "framework/threading/task.h"
#include "online/download/hotfix_log.h"
#include "online/hotpatch/patch_manager.h"
#include "online/hotupdate/download_and_play_controller.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/hotfix_controller.h"
#include "online/hotupdate/saved_descs.h"
#include "online/sdk/game_sdk_helper.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "resources/loading/split_package_controller.h"

namespace rail::online {

using engine::Log;

namespace {

constexpr std::string_view checkVersionId = "ProcessHotfixCheckVersion";
constexpr std::string_view indexTesterName = "indexTester";  // this `fileSynAuthorName` reads the desktop's index
constexpr DownloadLimit signatureLimit{.bytes = signatureLength, .seconds = 30};

struct InstalledVersions {
    String package, patch;
};

std::string VersionText(const InstalledVersions& installed) {
    return Format("{0}\n{1}\n{2}\n", HotfixSetting::Instance().clientAppVersion, installed.package, installed.patch);
}

void SetClientVersions(const InstalledVersions& installed) {
    HotfixSetting::Instance().clientPackageVersion = installed.package;
    HotfixSetting::Instance().clientPatchVersion = installed.patch;
    InstalledFiles::Reload();
}

// A newer app from the store contains what older updates brought. What is left of those would hide its files.
InstalledVersions AfterChangeOfApp(const String& oldApp, InstalledVersions installed) {
    const String& app = HotfixSetting::Instance().clientAppVersion;
    const bool wasPackaged = installed.package == oldApp;
    if (!wasPackaged && !Tool::CheckVersion(app, installed.package)) return installed;
    installed.package = app;
    UpdateJournal::DeleteRecordsOf(packageName);  // or a split package would fetch the rest of the old one
    // Signed lists tell the patch's files from those of the old package. An older app lacks the package below them.
    const bool keepsPatch = wasPackaged ? !Tool::CheckVersion(oldApp, app) : HotfixSetting::HasSignKey();
    if (keepsPatch && Tool::CheckVersion(installed.patch, app)) return installed;
    UpdateJournal::DeleteEverything();
    DownloadAndPlayController::SetGuideAssetValue(GameSetting::Instance().IsGuideAsset());
    return {.package = app, .patch = app};
}

// The files of a version whose signed list is missing must all be compared, as if they had never been installed.
InstalledVersions WithoutUnsigned(InstalledVersions installed) {
    const InstalledFiles::Lists& lists = InstalledFiles::Get().Installed();
    if (lists.package == nullptr) installed.package = HotfixSetting::Instance().clientAppVersion;
    if (lists.patch == nullptr) installed.patch = installed.package;
    return installed;
}

void ReadVersionFile() {
    HotfixSetting& versions = HotfixSetting::Instance();
    const std::string text = FileTool::Read(versions.versionFilePath.Str()).value_or("");
    const std::vector<std::string_view> lines = Lines(text);
    const auto isVersion = [](std::string_view line) {
        return IsVersionText(line) && Split(line, ".").size() == HotfixSetting::versionLength;
    };
    InstalledVersions installed{.package = versions.clientAppVersion, .patch = versions.clientAppVersion};
    if (lines.size() >= 3 && isVersion(lines[1]) && isVersion(lines[2])) {
        installed = {.package = lines[1], .patch = lines[2]};
        if (lines[0] != versions.clientAppVersion) installed = AfterChangeOfApp(lines[0], installed);
    }
    if (HotfixSetting::HasSignKey()) installed = WithoutUnsigned(installed);
    try {
        UpdateJournal::CheckOrigin(VersionText(installed));
        const std::string& path = versions.versionFilePath.Str();
        if (text != VersionText(installed)) engine::Files::Write(path, VersionText(installed));
    } catch (const std::exception& error) {
        Log::Error(error.what());  // the disk is full; the next start decides the same
    }
    SetClientVersions(installed);
    versions.serverPatchVersion = versions.clientPatchVersion;
}

std::string IndexUrlOn(const String& server) {
    return Format("{0}/index_{1}.txt", server, GameSetting::Instance().buildModeStr());
}

void UseServersOf(const IndexData& line) {
    GameSetting& setting = GameSetting::Instance();
    const std::size_t colon = line.serverIpPort.rfind(':');
    const bool hasPort = colon != std::string::npos && line.serverIpPort.find('/', colon) == std::string::npos;
    setting.serverAdress = hasPort ? line.serverIpPort.substr(0, colon) : line.serverIpPort;
    if (hasPort) setting.serverPort = setting.serverLoginPort = line.serverIpPort.substr(colon + 1);

    HotfixSetting& versions = HotfixSetting::Instance();
    versions.serverPackageVersion = line.serverPackageVersion;
    versions.serverPatchVersion = line.serverPatchVersion;
    versions.serverNotice = line.noticeURL_l;
    versions.serverPatch = line.staticURL_l;
}

void LoadPatchPackage(std::string_view name, std::string_view text) {
    try {
        PatchManager::Get().loadEncTzqB64(name, text);
    } catch (const Exception& error) {
        Log::Error(Format("The patch package {0} can't be read: {1}", name, error.Message()));
    }
}

// Whether a split package still lacks its rest.
bool IsGuidePhase(const OrderedMap<std::string, bool>& flags) {
    const bool* stored = flags.Find("IsGuideAsset");
    return SplitPackageController::IsSplitPackage() &&
           (stored != nullptr ? *stored : GameSetting::Instance().IsGuideAsset());
}

// Returns false if a patch takes over.
bool RestoreGuidePhase(const Object& process) {
    SplitPackageController::Phase& phase = SplitPackageController::CurrentPhase();
    phase.IsGuideAsset = phase.IsDownloading = false;
    const OrderedMap<std::string, bool> flags = SplitPackageController::ReadHotfixConfigBinary();
    if (BreaksAt(checkVersionId, "afterGuideAsset", &process, flags)) return false;
    DownloadAndPlayController::SetGuideAssetValue(IsGuidePhase(flags));
    return true;
}

}  // namespace

void FinishUpdate(const String& packageVersion, const String& patchVersion) {
    const InstalledVersions installed{.package = packageVersion, .patch = patchVersion};
    UpdateJournal::Finish(VersionText(installed));
    SetClientVersions(installed);
}

void ProcessHotfixCheckVersion::Excute() {
    ProcessBase::Excute();
    name = _hotfixController->GetText(StartText::CheckingVersion);
    if (!Attempt(ReadVersionFile)) return;
    _hotfixController->RefreshVersionInfo();
    _hotfixController->CoroutineReg(NoteLostFiles(Shared(this)));
}

// Runs before the index is fetched, so that lost files return whatever version it offers. The search is off the main
// thread, since there may be 100,000 files.
engine::Routine ProcessHotfixCheckVersion::NoteLostFiles(Shared<ProcessHotfixCheckVersion> self) {
    const HotfixSetting& versions = HotfixSetting::Instance();
    try {
        if (versions.clientPatchVersion != versions.clientAppVersion && !UpdateJournal::HasWork()) {
            const bool isGuidePhase = IsGuidePhase(SplitPackageController::ReadHotfixConfigBinary());
            const auto find = [lists = InstalledFiles::Get().Installed(), isGuidePhase] {
                return InstalledDescs::Read(lists).FindLostFile(isGuidePhase);
            };
            auto finding = Task<std::string>::Run(find, [](const std::string&) {});
            co_await finding;
            const std::string& lost = finding.Get();
            // If a repair didn't bring it, such as when a hot patch skips it, the next ones won't either.
            if (!lost.empty() && !UpdateJournal::WasRepaired(lost)) UpdateJournal::NoteDamage(lost);
        }
    } catch (const std::exception& error) {  // the start must go on
        Log::Error(Format("Lost files can't be looked for: {0}", error.what()));
    }
    self->DownloadIndex();
}

void ProcessHotfixCheckVersion::DownloadIndex() {
    const GameSetting& setting = GameSetting::Instance();
    if (setting.buildMode() == BuildMode::Debug) {
        Fetch(Format("{0}/{1}", setting.mainIndexURL(), setting.UID_WhileList),
              &ProcessHotfixCheckVersion::AfterWhiteListDownload, &ProcessHotfixCheckVersion::DownloadLocalIndex);
    } else if (setting.isUseLocalIndex) {
        DownloadLocalIndex();
    } else {
        DownloadRemoteIndex();
    }
}

// Only the listed devices may stay in debug mode.
void ProcessHotfixCheckVersion::AfterWhiteListDownload(std::string_view text) {
    const GameSetting& setting = GameSetting::Instance();
    const auto isThisDevice = [&](std::string_view line) {
        return setting.RandomUID() == utf16::Cut(Trim(line), 0, static_cast<std::size_t>(setting.uidLength));
    };
    if (Trim(text).empty() || std::ranges::any_of(Lines(text), isThisDevice)) return DownloadLocalIndex();
    engine::PlayerPrefs::Get().DeleteKey("BuildMode");
    engine::PlayerPrefs::Get().Save();
    DownloadRemoteIndex();
}

void ProcessHotfixCheckVersion::DownloadLocalIndex(std::string_view) {
    const std::string path = GameSetting::Instance().InternalIndexPath().Str();
    if (!std::filesystem::is_regular_file(path)) return DownloadRemoteIndex();
    if (HotfixSetting::HasSignKey() &&
        !IsSignedFor(FileNameOf(path), FileTool::Read(path).value_or(""), FileTool::Read(path + ".sig"))) {
        Log::Error(path + " is ignored, because the publisher hasn't signed it");
        return DownloadRemoteIndex();
    }
    _isFaileOnDownloadIndex_1 = true;
    Fetch("file://" + path, &ProcessHotfixCheckVersion::AfterIndexDownload, &ProcessHotfixCheckVersion::DownloadFail);
}

void ProcessHotfixCheckVersion::DownloadRemoteIndex() {
    _isFaileOnDownloadIndex_1 = false;
    FetchIndex(GameSetting::Instance().mainIndexURL());
}

// Without a valid signature, it counts as missing.
void ProcessHotfixCheckVersion::FetchIndex(const String& server) {
    _indexUrl = IndexUrlOn(server);
    const bool hasKey = HotfixSetting::HasSignKey();
    Fetch(_indexUrl,
          hasKey ? &ProcessHotfixCheckVersion::FetchIndexSignature : &ProcessHotfixCheckVersion::AfterIndexDownload,
          &ProcessHotfixCheckVersion::DownloadFail);
}

void ProcessHotfixCheckVersion::FetchIndexSignature(std::string_view text) {
    _index = text;
    Fetch(_indexUrl + ".sig", &ProcessHotfixCheckVersion::CheckIndex, &ProcessHotfixCheckVersion::DownloadFail,
          signatureLimit);
}

void ProcessHotfixCheckVersion::CheckIndex(std::string_view signature) {
    if (IsSignedFor(FileNameOf(_indexUrl), _index, std::string(signature))) return AfterIndexDownload(_index);
    Log::Error(_indexUrl + " is refused, because the publisher hasn't signed it");
    DownloadFail("(02)");
}

void ProcessHotfixCheckVersion::DownloadFail(std::string_view errorCode) {
    if (std::exchange(_isFaileOnDownloadIndex_1, true)) {
        if (!_missingFile.empty()) _hotfixController->NameMissingFile(std::exchange(_missingFile, {}));
        _hotfixController->Tell(String(errorCode, _hotfixController->GetText(StartText::NetworkFailed)),
                                [self = Ref(*this)] { self->DownloadIndex(); });
    } else {
        FetchIndex(GameSetting::Instance().backupIndexURL());
    }
}

void ProcessHotfixCheckVersion::AfterIndexDownload(std::string_view text) {
    const GameSetting& setting = GameSetting::Instance();
    const HotfixSetting& versions = HotfixSetting::Instance();
    std::string index(text);
    if (setting.fileSynAuthorName == indexTesterName) {
        Log::Info("正在使用[桌面/TestIndex]");
        index = FileTool::Read(engine::Files::DesktopFolder() + "/TestIndex.txt").value_or(index);
    }
    const String platform = setting.platform();
    const std::vector<IndexData> lines = AnalysisIndex(index);
    const IndexData* line = MatchIndex(lines, {.platform = platform,
                                               .channel = setting.fromRes,
                                               .appVersion = versions.clientAppVersion,
                                               .packageVersion = versions.clientPackageVersion});
    const std::string build =
        Format("PLATFORM={0}, CHANNEL={1}, EMBED={2}, VERSIONS={2}/{3}/{4}", platform, setting.fromRes,
               versions.clientAppVersion, versions.clientPackageVersion, versions.clientPatchVersion);
    if (line == nullptr) {
        Log::Error(Format("index上不存在匹配的版本，\n需要联系运维更新index.txt，本机版本如下\n版本类型={0}, {1}",
                          setting.buildModeStr(), build));
        Log::Error(index);
        return DownloadFail("(01)");
    }
    LogHotfix("{0}", build);
    LogHotfix("匹配到{0}", line->rawString);
    UseServersOf(*line);
    AfterIndexLoadedInner(*line);
    GameSdkMonoMgr::Instance()->InitSdk();
}

void ProcessHotfixCheckVersion::AfterIndexLoadedInner(const IndexData& line) {
    GameSetting& setting = GameSetting::Instance();
    HotfixSetting& versions = HotfixSetting::Instance();
    _hotfixController->isResetApp = line.isResetApp;
    _hotfixController->packageMD5 = line.packageMD5;
    _hotfixController->patchMD5 = line.patchMD5;
    if (setting.buildMode() == BuildMode::Release) setting.SetLogSwitchAll(false);
    LoadPatchPackage("index", line.bdhu);
    if (BreaksAt(checkVersionId, "beforeAfterIndexDownload", this, &versions)) return;
    if (setting.lanIndex || setting.buildMode() == BuildMode::Debug)
        FetchPatchPackage(setting.lanIndexAdress.Str(), "lanIndex");
    if (setting.rIndex) FetchPatchPackage(Format("{0}/{1}.txt", setting.mainIndexURL(), setting.RandomUID()), "rIndex");

    if (Tool::IsUpdateClient(versions.serverPatchVersion, versions.clientAppVersion)) {
        return _hotfixController->Tell(_hotfixController->GetText(StartText::UpdateApp), [] {
            if (!GameSdkHelper::TryUseSdkForceUpdatePackage()) HotfixSetting::Instance().UpdateClient();
        });
    }
    if (!RestoreGuidePhase(*this)) return;
    const bool isNewer = Tool::CheckVersion(versions.serverPatchVersion, versions.clientPatchVersion);
    if (!isNewer && DownloadSetting::IsUseBackgroundDownload()) DownloadHelper::DeleteTempFolder();
    _hotfixController->isOptional = false;
    ChangeState(isNewer || PrepareRepair());
}

// Returns whether installed files must be restored, though there is no newer version.
bool ProcessHotfixCheckVersion::PrepareRepair() const {
    HotfixSetting& versions = HotfixSetting::Instance();
    if (!UpdateJournal::HasWork()) return false;
    const bool isTakenBack = versions.serverPatchVersion != versions.clientPatchVersion;
    // The game could be played with what an older build or an unfinished repair has left, so it can start without this.
    _hotfixController->isOptional = isTakenBack || !UpdateJournal::IsMixed() || !UpdateJournal::KnowsOrigin();
    if (isTakenBack) {
        versions.serverPackageVersion = versions.clientPackageVersion;
        versions.serverPatchVersion = versions.clientPatchVersion;
        _hotfixController->packageMD5 = _hotfixController->patchMD5 = "";
    }
    return true;
}

// The update doesn't wait for it.
void ProcessHotfixCheckVersion::FetchPatchPackage(const std::string& url, std::string_view packageName) const {
    const auto load = [packageName](const std::string& text) {
        if (text.empty()) return;
        LoadPatchPackage(packageName, text);
        BreaksAt(packageName, packageName, nullptr, text);
    };
    if (!url.empty()) _hotfixController->CoroutineReg(FileTool::Download(url, load, nullptr, indexLimit));
}

void ProcessHotfixCheckVersion::Fetch(const std::string& url, Handler onSuccess, Handler onFailure,
                                      DownloadLimit limit) {
    const Shared<ProcessHotfixCheckVersion> self(this);
    const auto fail = [self, url, onFailure](std::string_view code) {
        self->_missingFile = url;
        (*self.*onFailure)(code);
    };
    const auto succeed = [self, onSuccess, fail](const std::string& text) {
        if (text.empty()) return fail("(02)");
        (*self.*onSuccess)(text);
    };
    _hotfixController->CoroutineReg(FileTool::Download(url, succeed, fail, limit));
}

}  // namespace rail::online
