#include "online/hotupdate/compare_files.h"

#include <algorithm>

#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/tool.h"
#include "core/hotpatch/breaks_at.h"
#include "framework/encryption/signature.h"
#include "framework/threading/task.h"
#include "online/download/hotfix_log.h"
#include "online/hotupdate/background_download_manager.h"
#include "online/hotupdate/download_model.h"
#include "online/hotupdate/hotfix_controller.h"
#include "resources/loading/split_package_controller.h"

namespace rail::online {

using engine::Log;

namespace {

constexpr std::string_view compareStepId = "ProcessHotfixCompareFile";
constexpr std::int64_t longestList = 16 << 20;  // in bytes; a longer one would hold up the main thread

DownloadSettings GameDownloadSettings() {
    const GameSetting& setting = GameSetting::Instance();
    return {.retry = setting.DownloadRetry,
            .retryInterval = setting.DownloadRetryInterval,
            .threadNum = setting.DownloadThreadNum,
            .timeout = setting.DownloadTimeout,
            .uploadErrReport = setting.UploadDownloadErrorReport};
}

void LogPlan(const DownloadManager& manager) {
    const DownloadTargets heads = manager.QueuedTargets();
    std::string lines;
    for (const DownloadTarget& head : heads) {
        for (const DownloadInfo* link = head.get(); link != nullptr; link = link->FirstPatch().get()) {
            lines += Format("{0}{1} {2}\n", link == head.get() ? "" : "\t", SizeText(link->size), link->url);
        }
    }
    const DownloadTotals totals = manager.Totals();
    LogHotfix("DewnloadInfo::合并后{0}组={1}项={2}\n{3}", heads.size(), totals.TotalCount, SizeText(totals.TotalSize),
              lines);
}

bool IsPackageOfApp() {
    const HotfixSetting& versions = HotfixSetting::Instance();
    return versions.serverPackageVersion == versions.clientAppVersion;
}

}  // namespace

void ProcessHotfixCompareFile::Excute() {
    ProcessBase::Excute();
    name = _hotfixController->GetText(StartText::Comparing);
    StartDownload();
}

void ProcessHotfixCompareFile::DownLoadAndPlay() {
    if (BreaksAt(compareStepId, "beforeDownLoadAndPlay", this)) return;
    _installedLists = InstalledFiles::Get().Installed();
    // The server's may be those of a language's update that was cancelled.
    HotfixSetting& versions = HotfixSetting::Instance();
    versions.serverPackageVersion = versions.clientPackageVersion;
    versions.serverPatchVersion = versions.clientPatchVersion;
    const auto read = [](std::string_view descName, const InstalledFiles::List& signedFiles) {
        auto desc = ReadSavedDesc(descName, signedFiles);
        if (desc && signedFiles == nullptr && HotfixSetting::HasSignKey()) {
            throw InvalidOperationException(
                Format("the {0} description isn't used, because the list of signed files is missing", descName));
        }
        return desc;
    };
    // An older build of the game may have left the descriptions of an update that it didn't finish.
    const bool hasPackage = !IsPackageOfApp(), hasPatch = versions.clientPatchVersion != versions.clientPackageVersion;
    _packageDic = hasPackage ? read(packageName, _installedLists.package) : nullptr;
    _patchDic = hasPatch ? read(patchName, _installedLists.patch) : nullptr;
    if (!_packageDic && !_patchDic) return Log::Error("边下边玩获取DESC失败！");
    WriteDownInfos();
    BreaksAt(compareStepId, "afterDownLoadAndPlay", this);
}

void ProcessHotfixCompareFile::StartDownload() {
    if (BreaksAt(compareStepId, "BeforeStartDownload", this)) return;
    _packageDic = _patchDic = nullptr;
    _records.clear();
    _installedLists = InstalledFiles::Get().Installed();
    HotfixSetting& versions = HotfixSetting::Instance();
    // A newer app than the index knows contains the package.
    if (Tool::CheckVersion(versions.clientAppVersion, versions.serverPackageVersion)) {
        versions.serverPackageVersion = versions.clientAppVersion;
    }
    const bool isThere = versions.serverPackageVersion == versions.clientPackageVersion || IsPackageOfApp();
    isThere ? DownloadPatch() : FetchPackage(&ProcessHotfixCompareFile::DownloadPatch);
    BreaksAt(compareStepId, "AfterStartDownload", this);
}

void ProcessHotfixCompareFile::DownloadPatch() {
    const HotfixSetting& versions = HotfixSetting::Instance();
    if (versions.serverPatchVersion == versions.serverPackageVersion) {
        _records[DescriptionOf(patchName)] = _records[SignedListOf(patchName)] = "";  // they belong to an older package
        return AfterPatchArrived();
    }
    Fetch(patchName, versions.serverPatchVersion, _hotfixController->patchMD5, _patchDic,
          &ProcessHotfixCompareFile::AfterPatchArrived);
}

void ProcessHotfixCompareFile::AfterPatchArrived() {
    if (IsPackageOfApp()) _records[DescriptionOf(packageName)] = _records[SignedListOf(packageName)] = "";
    if (_packageDic || IsPackageOfApp()) return AfterPatchDescDownload();
    _hotfixController->CoroutineReg(FetchMissedPackage(Shared(this)));
}

// The installed package is compared again only if its files may be damaged or replaced.
engine::Routine ProcessHotfixCompareFile::FetchMissedPackage(Shared<ProcessHotfixCompareFile> self) {
    const auto isMissed = [lists = self->_installedLists, patch = self->_patchDic] {
        return UpdateJournal::HasWork() || (patch && InstalledDescs::Read(lists).IsPackageMissedBy(*patch));
    };
    auto checking = Task<bool>::Run(isMissed, [](bool) {});
    co_await checking;
    bool needsPackage = false;
    if (!self->Attempt([&] { needsPackage = checking.Get(); })) co_return;
    if (needsPackage) {
        self->FetchPackage(&ProcessHotfixCompareFile::AfterPatchDescDownload);
    } else {
        self->AfterPatchDescDownload();
    }
}

void ProcessHotfixCompareFile::AfterPatchDescDownload() {
    if (BreaksAt(compareStepId, "beforeAfterPatchDescDownload", this)) return;
    if (!_packageDic && !_patchDic && !UpdateJournal::HasWork()) {
        Log::Error("热更新获取DESC失败！");  // the index contradicts itself
        _hotfixController->SetModel(StartText::DownloadFailed);
        return _hotfixController->ProcessFail();
    }
    // Patches expect the main thread.
    constexpr std::string_view patchable[] = {compareStepId, "DownloadManager", "DownloadInfo", "HotfixSetting"};
    if (std::ranges::none_of(patchable, BDHUManager::HasBDID)) {
        _hotfixController->CoroutineReg(PlanInBackground(Shared(this)));
    } else if (Attempt([this] { WriteDownInfos(); })) {
        GoToNextStep();
    }
}

// The same as `WriteDownInfos`, but the screen stays alive: the descriptions may list 100,000 files, and each is
// compared with what is installed.
engine::Routine ProcessHotfixCompareFile::PlanInBackground(Shared<ProcessHotfixCompareFile> self) {
    auto comparing = Task<Compared>::Run([self] { return self->Compare(); }, [](const Compared&) {});
    co_await comparing;
    Shared<DownloadManager> manager;
    if (!self->Attempt([&] { manager = self->Take(comparing.Get()); })) co_return;
    if (manager) {
        const auto plan = [manager, targets = comparing.Get().targets, desc = self->_patchDic] {
            return manager->InitDownloadTargets(targets, desc.Get());
        };
        auto planning = Task<bool>::Run(plan, [](bool) {});
        co_await planning;
        if (!self->Attempt([&] { planning.Get(); })) co_return;
        if (IsHotfixLogOn()) LogPlan(*manager);
    }
    self->GoToNextStep();
}

void ProcessHotfixCompareFile::FetchPackage(Continuation next) {
    Fetch(packageName, HotfixSetting::Instance().serverPackageVersion, _hotfixController->packageMD5, _packageDic,
          next);
}

void ProcessHotfixCompareFile::Fetch(std::string_view descName, const String& version, const std::string& md5,
                                     Shared<VO_hotfixDesc>& desc, Continuation next) {
    const Shared<ProcessHotfixCompareFile> self(this);
    const GameSetting& setting = GameSetting::Instance();
    const std::string folder = Format("{0}/{1}/{2}/", setting.fromRes, setting.platform(), version);
    const auto fetchDesc = [self, descName, folder, md5, &desc, next](const InstalledFiles::List& signedFiles) {
        const auto succeed = [self, descName, signedFiles, &desc, next](const std::string& bytes) {
            ArrivedDesc arrived{
                .name = descName, .bytes = std::make_shared<const std::string>(bytes), .signedFiles = signedFiles};
            self->_hotfixController->CoroutineReg(TakeDesc(self, std::move(arrived), desc, next));
        };
        self->Download(folder + HotfixSetting::Instance().hashListName.Str(), longestList, succeed, md5);
    };
    if (!HotfixSetting::HasSignKey()) return fetchDesc(nullptr);
    FetchSignedFiles(folder + std::string(SignedFiles::fileName), fetchDesc);
}

void ProcessHotfixCompareFile::FetchSignedFiles(const std::string& place,
                                                const std::function<void(const InstalledFiles::List&)>& next) {
    const Shared<ProcessHotfixCompareFile> self(this);
    Download(place + ".sig", signatureLength, [self, place, next](const std::string& signature) {
        self->Download(place, longestList, [self, place, next, signature](const std::string& text) {
            InstalledFiles::List files;
            try {
                files = InstalledFiles::Get().ReadNext(place, signature, text);
            } catch (const Exception& error) {
                Log::Error(error.Message());
                return self->DownloadFail("(02)");
            }
            next(files);
        });
    });
}

void ProcessHotfixCompareFile::Download(const std::string& path, std::int64_t longest, FileTool::BytesCallback succeed,
                                        const std::string& md5) {
    const auto fail = [self = Shared(this), path](std::string_view code) {
        self->_hotfixController->NameMissingFile(HotfixSetting::Instance().serverPatch.Str() + path);
        self->DownloadFail(code);
    };
    _hotfixController->CoroutineReg(FileTool::Download(path, std::move(succeed), fail, md5, {}, {.bytes = longest}));
}

// Off the main thread, since it may be long.
engine::Routine ProcessHotfixCompareFile::TakeDesc(Shared<ProcessHotfixCompareFile> self, ArrivedDesc arrived,
                                                   Shared<VO_hotfixDesc>& desc, Continuation next) {
    const auto read = [arrived] { return ReadDesc(arrived.name, *arrived.bytes, arrived.signedFiles); };
    auto reading = Task<Shared<VO_hotfixDesc>>::Run(read, [](const Shared<VO_hotfixDesc>&) {});
    co_await reading;
    try {
        desc = reading.Get();
    } catch (const Exception& error) {
        Log::Error(Format("The {0} description is refused: {1}", arrived.name, error.Message()));
        co_return self->DownloadFail("(02)");
    }
    self->_records[DescriptionOf(arrived.name)] = *arrived.bytes;
    if (arrived.signedFiles != nullptr) {
        self->_records[SignedListOf(arrived.name)] = arrived.signedFiles->SignatureAndText();
    }
    (*self.*next)();
}

void ProcessHotfixCompareFile::DownloadFail(std::string_view errorCode) {
    if (_hotfixController->GoOnIfOptional()) return;
    _hotfixController->Tell(String(errorCode, _hotfixController->GetText(StartText::NetworkFailed)),
                            [self = Ref(*this)] { self->StartDownload(); });
}

void ProcessHotfixCompareFile::WriteDownInfos() {
    const Compared compared = Compare();
    const Shared<DownloadManager> manager = Take(compared);
    if (!manager) return;
    manager->InitDownloadTargets(compared.targets, _patchDic.Get());
    if (IsHotfixLogOn()) LogPlan(*manager);
}

ProcessHotfixCompareFile::Compared ProcessHotfixCompareFile::Compare() {
    UpdateJournal::DeleteDamagedFiles();
    Compared compared;
    std::set<std::string> onTop;
    if (!SplitPackageController::CurrentPhase().IsInsideDownloading) {
        const InstalledDescs installed = InstalledDescs::Read(_installedLists);
        onTop = installed.FilesOnTop();
        // First, since the comparison drops what the other pass fetches from the descriptions.
        compared.staleFiles = FindStaleFiles(installed, onTop);
    }
    compared.comparison = std::make_shared<FileComparison>(_patchDic.Get(), _packageDic.Get(), this, onTop);
    compared.targets = compared.comparison->CollectDownloadInfo();
    return compared;
}

// Returns what neither the new package nor the new patch lists.
std::vector<std::string> ProcessHotfixCompareFile::FindStaleFiles(const InstalledDescs& installed,
                                                                  std::set<std::string> known) const {
    if (installed.package) installed.package->AddPaths(known);
    const Shared<VO_hotfixDesc> package =
        _records.contains(DescriptionOf(packageName)) ? _packageDic : installed.package;
    const auto listsAll = [](const Shared<VO_hotfixDesc>& desc) { return !desc || desc->ListsAll(); };
    if ((UpdateJournal::IsMixed() || !installed.AreKnown()) && listsAll(package) && listsAll(_patchDic)) {
        known.merge(UpdateJournal::FilesInPatchFolder());
    }
    std::erase_if(known, [&](const std::string& path) {
        return (package && package->Lists(path)) || (_patchDic && _patchDic->Lists(path));
    });
    return {known.begin(), known.end()};
}

Shared<DownloadManager> ProcessHotfixCompareFile::Take(const Compared& compared) {
    _comparison = compared.comparison;
    _hotfixController->toDeleteList = std::move(_comparison->toDeleteList);
    HotfixSetting::Instance().verificationFileInfoList = std::move(_comparison->verificationList);
    _hotfixController->hotfixThread.downloadInfos = compared.targets;
    const InstalledFiles::Lists lists = {.package = _packageDic ? _packageDic->signedFiles : nullptr,
                                         .patch = _patchDic ? _patchDic->signedFiles : nullptr};
    for (const DownloadTarget& target : compared.targets) {
        target->signedFiles = target->IsPackage ? lists.package : lists.patch;
    }
    // A repair of single files mixes no versions, unless the publisher has uploaded this one again.
    const auto isInstalled = [](const auto& record) {
        return FileTool::Read(UpdateJournal::PathOf(record.first)).value_or("") == record.second;
    };
    const bool isRepair = _hotfixController->isOptional && !UpdateJournal::IsMixed();
    if (!SplitPackageController::CurrentPhase().IsInsideDownloading &&
        !(isRepair && std::ranges::all_of(_records, isInstalled))) {
        UpdateJournal::Begin(_records, compared.staleFiles);
        if (isRepair) UpdateJournal::ForgetOrigin();  // keeps it optional for the next starts
        InstalledFiles::Get().Expect(lists);
    }

    // An earlier plan may never have been started.
    if (DownloadManager* earlier = DownloadManager::FindInstance()) earlier->Dispose();
    if (DownloadSetting::IsUseBackgroundDownload()) {
        BackgroundDownloadManager::Instance()->InitDownloadTargets(compared.targets);
    }
    return compared.targets.empty() ? nullptr : DownloadManager::GetInstance(GameDownloadSettings());
}

std::int32_t ProcessHotfixCompareFile::GetPatchSizeByPath(std::string_view item) const { return FindFile(item).size; }

std::uint32_t ProcessHotfixCompareFile::GetPatchHashByPath(std::string_view item) const { return FindFile(item).crc; }

String ProcessHotfixCompareFile::GetResJABPath(std::string_view resPath) const {
    const String* archive = _comparison ? _comparison->FindArchiveOf(resPath) : nullptr;
    return archive == nullptr ? String() : *archive;
}

VO_hotfixDescFileInfo ProcessHotfixCompareFile::FindFile(std::string_view item) const {
    const VO_hotfixDescFileInfo* file = _comparison ? _comparison->FindFile(item) : nullptr;
    return file == nullptr ? VO_hotfixDescFileInfo() : *file;
}

}  // namespace rail::online
