#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "base/containers/ordered_set.h"
#include "core/files/download_info.h"
#include "online/download/download_info.h"
#include "online/download/hotfix_desc.h"

namespace rail::online {

// What the patch folder lacks of the server's package and patch versions. An item is a file's path below the server's
// platform folder, starting with its version.
class FileComparison {
public:
    static inline bool deleteRedundentFilesOnPackageChange = true;

    // Either description may be null. In a split package's guide phase, it removes from them what the other pass
    // fetches. `onTop` are files that other versions may have put over the package's. Throws if the package's
    // description contradicts itself.
    FileComparison(VO_hotfixDesc* patchDesc, VO_hotfixDesc* packageDesc, const Object* patchedAs = nullptr,
                   const std::set<std::string>& onTop = {});

    DownloadTargets CollectDownloadInfo() const;  // packages come first

    const VO_hotfixDescFileInfo* FindFile(std::string_view item) const;  // of either list to download, or null
    // The item of the archive that will bring this asset, or a file that has the name of one of its folders. Or null.
    const String* FindArchiveOf(std::string_view path) const;

    // Whether the running pass leaves this path to the other one. At start-up those are all but the guide's assets and
    // the archives.
    static bool IsLeftToOtherPass(std::string_view path);
    // Returns those paths.
    static std::vector<String> FilterGuideAssetList(const std::vector<String>& paths,
                                                    const Object* patchedAs = nullptr);

    struct Sizes {
        std::int64_t guideAssetSize = 0;  // what the running pass keeps
        std::int64_t allAssetSize = 0;
    };
    static Sizes GetFileListSize(const VO_hotfixDesc* patchDesc, const VO_hotfixDesc* packageDesc);

    using Items = OrderedMap<String, VO_hotfixDescFileInfo>;
    Items toDownloadPackageList;
    Items toDownloadPatchList;  // all of the patch's files: the download manager drops those that are in place
    std::vector<std::string> toDeleteList;
    std::vector<VerificationFileInfo> verificationList;  // the contents of the packages to download

private:
    void ListUnknownAssets(const VO_hotfixDesc* patchDesc, const VO_hotfixDesc& packageDesc);
    bool ComparePackage(const VO_hotfixDesc* patchDesc, VO_hotfixDesc& packageDesc, const std::set<std::string>& onTop);
    void AddArchive(const VO_hotfixDesc& packageDesc, const String& archive);
    void ListPatch(VO_hotfixDesc& patchDesc);
    void Collect(const Items& items, bool isPackage, DownloadTargets& targets) const;

    const Object* const _patchedAs;      // the object that patches see
    OrderedMap<String, String> _resDic;  // an asset's path to the item of its archive
    OrderedSet<String> _smallFileList;   // the patch's files that are also in its merged archives
    OrderedSet<String> _mergeFileList;   // those archives
};

}  // namespace rail::online
