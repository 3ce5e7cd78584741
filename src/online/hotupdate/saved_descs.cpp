#include "online/hotupdate/saved_descs.h"

#include <filesystem>

#include "base/error/exception.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/update_journal.h"
#include "online/download/hotfix_log.h"
#include "online/hotupdate/file_comparison.h"

namespace rail::online {

using engine::Log;

namespace {

// Null if it can't be read, or belongs to another version.
Shared<VO_hotfixDesc> FindInstalledDesc(std::string_view name, const String& version,
                                        const InstalledFiles::List& signedFiles) {
    try {
        auto desc = ReadSavedDesc(name, signedFiles);
        return desc && desc->patchVersion == version ? desc : nullptr;
    } catch (const Exception& error) {
        Log::Info(Format("The installed {0} description isn't used: {1}", name, error.Message()));
        return nullptr;
    }
}

}  // namespace

Shared<VO_hotfixDesc> ReadDesc(std::string_view name, const std::string& bytes,
                               const InstalledFiles::List& signedFiles) {
    LogHotfix("{0}Desc解析前体积{1}", name, bytes.size());
    if (signedFiles != nullptr && !signedFiles->Matches(HotfixSetting::Instance().hashListName, bytes)) {
        throw InvalidOperationException("the publisher hasn't signed it");
    }
    auto desc = VO_hotfixDesc::Deserilize(name, VO_hotfixDesc::Uncompress(bytes));
    desc->signedFiles = signedFiles;
    return desc;
}

Shared<VO_hotfixDesc> ReadSavedDesc(std::string_view name, const InstalledFiles::List& signedFiles) {
    const std::string path = UpdateJournal::PathOf(DescriptionOf(name));
    const std::optional<std::string> bytes = FileTool::Read(path);
    if (!bytes) Log::Info("读取desc.bin文件不存在: " + path);
    return bytes ? ReadDesc(name, *bytes, signedFiles) : nullptr;
}

InstalledDescs InstalledDescs::Read(const InstalledFiles::Lists& signedFiles) {
    const HotfixSetting& versions = HotfixSetting::Instance();
    return {.package = FindInstalledDesc(packageName, versions.clientPackageVersion, signedFiles.package),
            .patch = FindInstalledDesc(patchName, versions.clientPatchVersion, signedFiles.patch)};
}

bool InstalledDescs::AreKnown() const {
    const HotfixSetting& versions = HotfixSetting::Instance();
    return (package || versions.clientPackageVersion == versions.clientAppVersion) &&
           (patch || versions.clientPatchVersion == versions.clientPackageVersion);
}

std::string InstalledDescs::FindLostFile(bool isGuidePhase) const {
    // Listing the folder takes far fewer system calls than looking for each file.
    const std::set<std::string> present = UpdateJournal::FilesInPatchFolder();
    const auto isLost = [&](const String& path) {
        if (present.contains(path.Str()) || (isGuidePhase && FileComparison::IsLeftToOtherPass(path))) return false;
        std::error_code error;  // another one if the patch has replaced its folder by a file
        return !std::filesystem::is_regular_file(UpdateJournal::PathOf("Patch/" + path.Str()), error) &&
               error == std::errc::no_such_file_or_directory;
    };
    if (patch) {
        for (const auto& file : patch->files) {
            if (!IsArchivePath(file.Key()) && isLost(file.Key())) return file.Key().Str();
        }
    }
    if (package) {
        for (const auto& [path, asset] : package->jabItemInfoDic) {
            const bool isOverridden = patch && patch->Overrides(asset.jabName);
            if (!isOverridden && isLost(path)) return path.Str();
        }
    }
    return "";
}

bool InstalledDescs::IsPackageMissedBy(const VO_hotfixDesc& next) const {
    if (!AreKnown()) return true;
    if (!patch) return false;  // nothing was replaced
    const auto returns = [&](std::string_view path) { return package->Lists(path) && !next.Lists(path); };
    for (const auto& file : patch->files) {
        if (returns(file.Key())) return true;
    }
    for (const auto& asset : patch->jabItemInfoDic) {
        if (returns(asset.Key())) return true;
    }
    for (const auto& archive : package->files) {
        if (patch->Overrides(archive.Key()) && !next.Overrides(archive.Key())) return true;
    }
    return false;
}

std::set<std::string> InstalledDescs::FilesOnTop() const {
    std::set<std::string> paths;
    if (patch) patch->AddPaths(paths);
    for (std::string& path : UpdateJournal::StaleFiles()) paths.insert(std::move(path));
    for (const std::string_view part : {packageName, patchName}) {
        const std::string bytes = UpdateJournal::BegunRecord(DescriptionOf(part));
        if (bytes.empty()) continue;
        try {
            ReadDesc(part, bytes, nullptr)->AddPaths(paths);
        } catch (const Exception& error) {
            Log::Info(Format("The {0} description of an unfinished update isn't used: {1}", part, error.Message()));
        }
    }
    return paths;
}

}  // namespace rail::online
