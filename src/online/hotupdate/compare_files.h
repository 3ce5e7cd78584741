#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/files/file_tool.h"
#include "core/files/installed_files.h"
#include "core/files/update_journal.h"
#include "engine/time/routine.h"
#include "online/download/download_manager.h"
#include "online/download/hotfix_desc.h"
#include "online/hotupdate/file_comparison.h"
#include "online/hotupdate/process.h"
#include "online/hotupdate/saved_descs.h"

namespace rail::online {

// Fetches the descriptions of the server's package and patch, compares them with the patch folder, and has the download
// manager plan what is missing.
class ProcessHotfixCompareFile final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;

    // The second pass of a split package, during the game. It uses the descriptions that the first pass saved. Plans
    // nothing if there are none, and throws if they are damaged.
    void DownLoadAndPlay();

    // The parts of a pass, for patches that replace another part.
    void StartDownload();
    void DownloadPatch();
    void DownloadFail(std::string_view errorCode);
    void WriteDownInfos();

    // About the last comparison; 0 or null if it doesn't know the file.
    std::int32_t GetPatchSizeByPath(std::string_view item) const;
    std::uint32_t GetPatchHashByPath(std::string_view item) const;
    String GetResJABPath(std::string_view resPath) const;  // the item of the archive that will bring this asset

    Shared<VO_hotfixDesc> packageDic() const { return _packageDic; }
    Shared<VO_hotfixDesc> patchDic() const { return _patchDic; }

private:
    struct Compared {
        std::shared_ptr<FileComparison> comparison;
        DownloadTargets targets;
        std::vector<std::string> staleFiles;
    };

    void AfterPatchArrived();
    static engine::Routine FetchMissedPackage(Shared<ProcessHotfixCompareFile> self);
    void AfterPatchDescDownload();
    static engine::Routine PlanInBackground(Shared<ProcessHotfixCompareFile> self);
    Compared Compare();
    std::vector<std::string> FindStaleFiles(const InstalledDescs& installed, std::set<std::string> known) const;
    Shared<DownloadManager> Take(const Compared& compared);  // null if there is nothing to download
    using Continuation = void (ProcessHotfixCompareFile::*)();
    void FetchPackage(Continuation next);
    void Fetch(std::string_view descName, const String& version, const std::string& md5, Shared<VO_hotfixDesc>& desc,
               Continuation next);
    void FetchSignedFiles(const std::string& place, const std::function<void(const InstalledFiles::List&)>& next);
    void Download(const std::string& path, std::int64_t longest, FileTool::BytesCallback succeed,
                  const std::string& md5 = {});
    struct ArrivedDesc {
        std::string_view name;
        std::shared_ptr<const std::string> bytes;  // shared, since copies of a long one would hold up the frame
        InstalledFiles::List signedFiles;
    };
    static engine::Routine TakeDesc(Shared<ProcessHotfixCompareFile> self, ArrivedDesc arrived,
                                    Shared<VO_hotfixDesc>& desc, Continuation next);
    VO_hotfixDescFileInfo FindFile(std::string_view item) const;

    Shared<VO_hotfixDesc> _packageDic, _patchDic;
    UpdateJournal::Records _records;  // of the versions to install
    InstalledFiles::Lists _installedLists;
    std::shared_ptr<FileComparison> _comparison;
};

}  // namespace rail::online
