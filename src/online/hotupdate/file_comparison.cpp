/*
 * Compares the descriptions of a package and a patch with the installed files and lists what to
 * download, verify and delete. The package comes first: a differing asset queues its whole
 * archive, unless the patch replaces it. The patch's files are then queued, and
 * `CollectDownloadInfo` turns both lists into targets with addresses and paths. For a split
 * package the work is divided into two passes, one before the game and one during it, and each
 * drops the other's entries from the descriptions it was given. Script patches can step in at
 * named points and end or alter a stage.
 */
#include "online/hotupdate/file_comparison.h"

#include <algorithm>
#include <filesystem>
#include <unordered_set>

#include "base/text/path.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/breaks_at.h"
#include "framework/io/relative_path.h"
#include "online/download/hotfix_log.h"
#include "resources/loading/split_package_controller.h"

namespace rail::online {

using engine::Log;

namespace {

constexpr std::string_view comparisonId = "ProcessHotfixCompareFile";

const SplitPackageController::Phase& SplitPhase() { return SplitPackageController::CurrentPhase(); }

template <class T>
std::vector<String> KeysOf(const OrderedMap<String, T>& files) {
    std::vector<String> keys;
    for (const auto& file : files) keys.emplace_back(file.Key());
    return keys;
}

template <class T>
std::vector<String> FilesOfOtherPass(const OrderedMap<String, T>& files, const Object* patchedAs) {
    return FileComparison::FilterGuideAssetList(KeysOf(files), patchedAs);
}

// The paths are collected before the first is erased, so the map isn't changed while it is being
// walked.
template <class T>
void DropFilesOfOtherPass(OrderedMap<String, T>& files, const Object* patchedAs) {
    for (const String& path : FilesOfOtherPass(files, patchedAs)) files.Erase(path);
}

// Subtracts what is left to the other pass. Files of 100 and 50 bytes, the second left over, give
// 150 for all and 100 for the guide. The split follows the current pass, so during the game the
// second figure covers that pass's files.
template <class T>
FileComparison::Sizes SizesOf(const OrderedMap<String, T>& files) {
    FileComparison::Sizes sizes;
    for (const auto& file : files) sizes.allAssetSize += file.value.size;
    sizes.guideAssetSize = sizes.allAssetSize;
    for (const String& path : FilesOfOtherPass(files, nullptr)) sizes.guideAssetSize -= files.Get(path).size;
    return sizes;
}

// A mismatch is just logged; the comparison goes on with the descriptions as they are.
void WarnOfWrongFolder(std::string_view what, const String& version, const String& folder) {
    if (version == folder) return;
    Log::Warning(Format("Hotfix::{0}{1}与其所在文件夹{2}不一致，可能导致错误，如果这是测试原因修改文件夹名请忽视", what,
                        version, folder));
}

void WarnOfPackageVersions(const VO_hotfixDesc* patch, const VO_hotfixDesc& package) {
    const String& folder = HotfixSetting::Instance().serverPackageVersion;
    WarnOfWrongFolder("packageDesc内置母包版本", package.baseVersion, folder);
    WarnOfWrongFolder("packageDesc内置版本", package.patchVersion, folder);
    if (package.patchVersion != package.baseVersion) {
        Log::Warning(Format("Hotfix::packageDesc作为母包描述文件，补丁版本和母包版本不一致：{0} <> {1}",
                            package.patchVersion, package.baseVersion));
    }
    if (patch != nullptr && patch->baseVersion != package.patchVersion) {
        Log::Warning(Format("Hotfix::patchDesc需要母包版本{0}，当前packageDesc的版本是{1}", patch->baseVersion,
                            package.patchVersion));
    }
}

// The version is the first part of the key, as in "12/a.jab" for version 12. `Collect` splits it
// off again at the first slash.
String PackageItemOf(std::string_view archive) {
    return Format("{0}/{1}", HotfixSetting::Instance().serverPackageVersion, archive);
}

// Must run before the patch is listed or with the package's items alone, since the count subtracts
// `fetched` from the package's files.
void LogSkippedArchives(const VO_hotfixDesc* patch, const VO_hotfixDesc& package,
                        const FileComparison::Items& fetched) {
    std::string lines;
    for (const auto& [name, file] : package.files) {
        if (fetched.Contains(PackageItemOf(name))) continue;
        const bool isOverridden = patch != nullptr && patch->Overrides(name);
        lines += Format("{0}{1}  {2}\n", isOverridden ? "(OVERRIDE)" : "(CRC)", name, SizeText(file.size));
    }
    LogHotfix("以下[{0}/{1}]母包跳过不下载：\n{2}", package.files.Size() - fetched.Size(), package.files.Size(), lines);
}

// The paths of the package that a patch replaces: its files, their folders, and everything below a file.
class PatchedPaths {
public:
    // The folders are views into the patch's keys, so the patch's files mustn't change while this
    // object is in use.
    explicit PatchedPaths(const VO_hotfixDesc* patchDesc) : _patchDesc(patchDesc) {
        if (patchDesc == nullptr) return;
        for (const auto& [path, file] : patchDesc->files) {
            for (std::string_view folder = DirectoryOf(path); !folder.empty(); folder = DirectoryOf(folder)) {
                // A known folder has had its parents added as well, so the walk can stop. After
                // "Asset/a/b.asset" has added "Asset/a" and "Asset", "Asset/a/c.asset" stops at
                // its first step.
                if (!_folders.insert(folder).second) break;
            }
        }
    }
    // Returns the patch's file or folder that replaces the path, or an empty string.
    std::string_view Find(std::string_view path) const {
        // A path that is a folder in the patch is replaced by that folder and returned as it is.
        // Otherwise the walk goes upwards: if the patch has a file "Asset/x", the package's
        // "Asset/x/y" yields "Asset/x". Reaching the top gives an empty string.
        if (_patchDesc == nullptr || _folders.contains(path)) return _patchDesc == nullptr ? "" : path;
        while (!path.empty() && !_patchDesc->files.Contains(path)) path = DirectoryOf(path);
        return path;
    }

private:
    const VO_hotfixDesc* const _patchDesc;
    std::unordered_set<std::string_view> _folders;
};

std::string DownloadSizeText(const FileComparison::Items& items) {
    std::int64_t size = 0;
    for (const auto& item : items) size += item.value.size;
    return SizeText(size, 2);
}

}  // namespace

// Changes the descriptions it gets: for a split package, entries of the other pass are erased. The
// package must be compared before the patch is listed, because `ListPatch` asks which archives are
// queued.
FileComparison::FileComparison(VO_hotfixDesc* patchDesc, VO_hotfixDesc* packageDesc, const Object* patchedAs,
                               const std::set<std::string>& onTop)
    : _patchedAs(patchedAs) {
    if (BreaksAt(comparisonId, "beforeCompareFileList", _patchedAs, patchDesc, packageDesc)) return;
    if (packageDesc != nullptr) {
        // Has to come before `ComparePackage`, which may erase the other pass's assets from the
        // description. Their files would then look unknown and be listed for deletion.
        if (deleteRedundentFilesOnPackageChange) ListUnknownAssets(patchDesc, *packageDesc);
        if (!ComparePackage(patchDesc, *packageDesc, onTop)) return;
    }
    if (patchDesc != nullptr) ListPatch(*patchDesc);
    // The check spares the summing and formatting when the log is off.
    if (IsHotfixLogOn()) {
        LogHotfix("初查需要下载母包：ToDelete num={0}, package {1}/{2}={3}, patch {4}={5}", toDeleteList.size(),
                  toDownloadPackageList.Size(), packageDesc == nullptr ? 0 : packageDesc->files.Size(),
                  DownloadSizeText(toDownloadPackageList), toDownloadPatchList.Size(),
                  DownloadSizeText(toDownloadPatchList));
    }
    BreaksAt(comparisonId, "afterCompareFileList", _patchedAs, patchDesc, packageDesc);
}

DownloadTargets FileComparison::CollectDownloadInfo() const {
    DownloadTargets targets;
    // Package targets come before patch targets in the result.
    Collect(toDownloadPackageList, true, targets);
    Collect(toDownloadPatchList, false, targets);
    return targets;
}

const VO_hotfixDescFileInfo* FileComparison::FindFile(std::string_view item) const {
    // Looks in the patch's list first, so its entry wins if both lists have the item.
    const VO_hotfixDescFileInfo* file = toDownloadPatchList.Find(item);
    return file != nullptr ? file : toDownloadPackageList.Find(item);
}

const String* FileComparison::FindArchiveOf(std::string_view path) const {
    // The nearest entry decides. If its archive isn't queued, the result is null and the folders
    // above aren't tried.
    for (; !path.empty(); path = DirectoryOf(path)) {
        const String* archive = _resDic.Find(path);
        if (archive != nullptr) return toDownloadPackageList.Contains(*archive) ? archive : nullptr;
    }
    return nullptr;
}

bool FileComparison::IsLeftToOtherPass(std::string_view path) {
    if (path == "Asset/Asset") return false;  // the bundles' manifest, which both passes need
    // Before the game the guide's files are kept and the others left; during the game it is the
    // reverse. For example, a path with ".jab" is left over just when `IsInsideDownloading` is
    // true.
    const bool isForGuide = path.find(".jab") != path.npos ||
                            path.find(std::string("Asset/").append(SplitPackageController::Prefix())) != path.npos;
    return isForGuide == SplitPhase().IsInsideDownloading;
}

// Returns the paths to drop, not those to keep. If a patch breaks in at the start, the list is
// empty and the callers drop nothing.
std::vector<String> FileComparison::FilterGuideAssetList(const std::vector<String>& paths, const Object* patchedAs) {
    const Value step(patchedAs);
    if (BreaksAt(comparisonId, "beforeFilterGuideAssetList", patchedAs, step, paths)) return {};
    std::vector<String> left;
    std::ranges::copy_if(paths, std::back_inserter(left), IsLeftToOtherPass, &String::View);
    BreaksAt(comparisonId, "afterFilterGuideAssetList", patchedAs, step, paths, left);
    return left;
}

FileComparison::Sizes FileComparison::GetFileListSize(const VO_hotfixDesc* patchDesc,
                                                      const VO_hotfixDesc* packageDesc) {
    Sizes sizes;
    if (BreaksAt(comparisonId, "beforeGetFileListSize", nullptr, patchDesc, packageDesc)) return sizes;
    const auto add = [&](const Sizes& more) {
        sizes.guideAssetSize += more.guideAssetSize;
        sizes.allAssetSize += more.allAssetSize;
    };
    if (packageDesc != nullptr) {
        add(SizesOf(packageDesc->jabItemInfoDic));
        for (const String& archive : packageDesc->compressedJabNames) {
            const std::int64_t size = packageDesc->files.Get(archive).size;
            // These archives count in full towards both sizes, without being divided between the
            // passes.
            add({.guideAssetSize = size, .allAssetSize = size});
        }
    }
    if (patchDesc != nullptr) add(SizesOf(patchDesc->files));
    BreaksAt(comparisonId, "afterGetFileListSize", nullptr, patchDesc, packageDesc);
    return sizes;
}

void FileComparison::ListUnknownAssets(const VO_hotfixDesc* patchDesc, const VO_hotfixDesc& packageDesc) {
    const std::string folder = HotfixSetting::Instance().localPatchPath_l.Str();
    // Iterating over a missing folder would throw, and without one there is nothing to delete.
    if (!std::filesystem::is_directory(folder + "Asset")) return;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder + "Asset")) {
        const std::string& path = entry.path().native();
        if (!path.ends_with(".asset") || !entry.is_regular_file()) continue;
        // The descriptions use paths relative to the patch folder: with "/p/" as that folder,
        // "/p/Asset/a.asset" is looked up as "Asset/a.asset". The deletion list keeps the full
        // path.
        const std::string_view asset = std::string_view(path).substr(folder.size());
        const bool isInPatch = patchDesc != nullptr && patchDesc->files.Contains(asset);
        if (!isInPatch && !packageDesc.jabItemInfoDic.Contains(asset)) toDeleteList.push_back(path);
    }
}

// Returns false if a patch ends the comparison.
bool FileComparison::ComparePackage(const VO_hotfixDesc* patchDesc, VO_hotfixDesc& packageDesc,
                                    const std::set<std::string>& onTop) {
    WarnOfPackageVersions(patchDesc, packageDesc);
    if (SplitPhase().IsGuideAsset) {
        // Its archives may also bring what the other pass has fetched.
        for (const auto& [path, asset] : packageDesc.jabItemInfoDic) _resDic.Set(path, PackageItemOf(asset.jabName));
        // Must follow the loop above, which still needs the entries that are erased here.
        DropFilesOfOtherPass(packageDesc.jabItemInfoDic, _patchedAs);
        if (BreaksAt(comparisonId, "afterPackageGuideAsset", _patchedAs, &packageDesc, patchDesc)) return false;
    }
    const std::string folder = HotfixSetting::Instance().localPatchPath_l.Str();
    const PatchedPaths patched(patchDesc);
    String archive, item;
    for (const auto& [path, asset] : packageDesc.jabItemInfoDic) {
        // Neighbouring assets of the same archive reuse `item`, which saves formatting the key
        // again.
        if (!asset.jabName.IsSameAs(archive)) item = PackageItemOf(archive = asset.jabName);
        _resDic.Set(path, item);
        // What the patch replaces is neither compared nor verified against the package. The
        // replacement is still mapped to the archive, so `Collect` can tell where the original
        // came from even if the patch's path is a folder or file above this one.
        if (const std::string_view replacement = patched.Find(path); !replacement.empty()) {
            if (replacement != path) _resDic.Set(replacement, item);
            continue;
        }
        // One differing asset fetches the whole archive, so the following ones needn't be read.
        if (!toDownloadPackageList.Contains(item)) {
            // An archive that the patch overrides isn't fetched from the package, so its assets
            // are skipped without being read.
            if (patchDesc != nullptr && patchDesc->Overrides(archive)) continue;
            // Without a checksum or digest, another version's file of the same size would pass.
            const bool isKnownBySize = asset.crc == 0 && packageDesc.signedFiles == nullptr;
            const bool isFromOther = isKnownBySize && onTop.contains(path.Str());
            // Suppose an archive holds A, B and C, and just B differs. A is in place and skipped,
            // B queues the archive and is listed for verification, and C is listed without being
            // read because the archive is already queued.
            if (!isFromOther && packageDesc.IsInPlace(folder, path, asset.size, asset.crc)) continue;
            AddArchive(packageDesc, archive);
        }
        verificationList.push_back({.path = path, .crc = asset.crc, .size = asset.size});
    }
    // These archives are queued without comparing any assets, and just in the pass outside the
    // game, or they would be fetched again while playing.
    if (!SplitPhase().IsInsideDownloading) {
        for (const String& unlisted : packageDesc.compressedJabNames) AddArchive(packageDesc, unlisted);
    }
    if (IsHotfixLogOn()) LogSkippedArchives(patchDesc, packageDesc, toDownloadPackageList);
    return true;
}

void FileComparison::AddArchive(const VO_hotfixDesc& packageDesc, const String& archive) {
    // An archive without a file entry has no size or checksum to download by, so the description
    // is rejected as malformed.
    const VO_hotfixDescFileInfo* file = packageDesc.files.Find(archive);
    if (file == nullptr) throw FormatException(Format("packageDesc格式错误，找不到{0}的文件字典", archive));
    // Keyed by item, so an archive that is asked for twice is still downloaded once.
    toDownloadPackageList.Set(PackageItemOf(archive), *file);
}

void FileComparison::ListPatch(VO_hotfixDesc& patchDesc) {
    const String& version = HotfixSetting::Instance().serverPatchVersion;
    WarnOfWrongFolder("patchDesc内置版本", patchDesc.patchVersion, version);
    if (SplitPhase().IsGuideAsset) {
        for (const String& path : FilesOfOtherPass(patchDesc.files, _patchedAs)) {
            // Where an archive brings an older guide asset, the patch's must follow it.
            const bool isOverwritten = SplitPhase().IsInsideDownloading && FindArchiveOf(path) != nullptr;
            if (!isOverwritten) patchDesc.files.Erase(path);
        }
        DropFilesOfOtherPass(patchDesc.jabItemInfoDic, _patchedAs);
        if (BreaksAt(comparisonId, "afterPatchGuideAsset", _patchedAs, &patchDesc)) return;
    }
    // The same form of key as for archives, with the patch's version in front: "Asset/a.asset" in
    // version 15 becomes "15/Asset/a.asset".
    const std::string prefix = version.Str() + "/";
    for (const auto& [path, file] : patchDesc.files) toDownloadPatchList.Set(String(prefix, path), file);
    for (const auto& [path, asset] : patchDesc.jabItemInfoDic) {
        // A file can only come in its merged archive if this pass fetches that.
        if (!patchDesc.files.Contains(asset.jabName)) continue;
        // Both lists hold paths without the version, which is how `Collect` looks them up to set
        // the two tags.
        _smallFileList.Add(path);
        _mergeFileList.Add(asset.jabName);
    }
}

void FileComparison::Collect(const Items& items, bool isPackage, DownloadTargets& targets) const {
    const auto breaksAt = [&](std::string_view point) {
        // The first test avoids copying all the keys when no patch is attached to the comparison.
        return BDHUManager::HasBDID(comparisonId) && BreaksAt(comparisonId, point, _patchedAs, KeysOf(items));
    };
    if (breaksAt("beforeCollectDownloadInfo")) return;
    const GameSetting& setting = GameSetting::Instance();
    const std::string baseUrl = Format("{0}/{1}/", setting.fromRes, setting.platform());
    const std::string tempRoot = setting.GetPatchPath().Str() + "/Temp/";
    const String& saveRoot = HotfixSetting::Instance().localPatchPath_l;
    std::string lines;
    for (const auto& [key, file] : items) {
        const std::string item = WithSlashes(key.Str());
        // "15/Asset/a.asset" splits into the version "15" and the path "Asset/a.asset". The path
        // is a view into `item`, so it is valid for this round of the loop.
        const std::size_t slash = item.find('/');
        std::string_view path = std::string_view(item).substr(slash + 1);
        // A patch may take over an item: a true result skips it, a false one keeps the version in
        // the saved path.
        if (BreaksAt(comparisonId, "checkDownloadRes", _patchedAs, item)) {
            if (SuppliedByPatch<bool>()) continue;
            path = item;
        }
        // The item becomes part of the temporary and the final path, so one that leads out of its
        // folder ends the whole collection with an exception.
        if (!StaysInFolder(item)) throw FormatException("资源路径错误: " + item);
        const bool isArchive = IsArchivePath(item);
        const DownloadTarget target = DownloadInfo::Create({.url = String(baseUrl, item),
                                                            .version = item.substr(0, slash),
                                                            .downloadPath = String(tempRoot, item),
                                                            .savePath = isArchive ? saveRoot : String(saveRoot, path),
                                                            .size = file.size,
                                                            .crcCheckCode = file.crc,
                                                            .decompression = isArchive});
        if (target == nullptr) continue;  // a patch has refused it
        // For a file that a queued archive also brings, the target records that archive's address.
        // Archives themselves have no such origin.
        const String* archive = isArchive ? nullptr : FindArchiveOf(path);
        if (archive != nullptr) target->OriginPackUrl = String(baseUrl, *archive);
        target->IsPackage = isPackage;
        // The tags apply to the patch's items alone; the package's are false even if a path
        // matches.
        target->isSmallFileTag = !isPackage && _smallFileList.Contains(path);
        target->isMergeFileTag = !isPackage && _mergeFileList.Contains(path);
        targets.push_back(target);
        if (setting.logSwitch_hotfix) lines += "\n" + item;
    }
    LogHotfix("DewnloadInfo::{0}包合并优化前{1}项，{2}", isPackage ? "母" : "子", items.Size(), lines);
    breaksAt("afterCollectDownloadInfo");
}

}  // namespace rail::online
