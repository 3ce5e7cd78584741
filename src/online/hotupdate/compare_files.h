#pragma once

#include <functional>
#include <optional>
#include <string>

#include "online/download/hotfix_desc.h"
#include "online/hotupdate/process.h"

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

private:
    void StartDownload();
    void DownloadPatch();
    void AfterPatchDescDownload();
    void Fetch(std::string_view descName, const String& version, const std::string& md5, Shared<VO_hotfixDesc>& desc,
               void (ProcessHotfixCompareFile::*next)());
    void DownloadFail(std::string_view errorCode);
    void WriteDownInfos();

    Shared<VO_hotfixDesc> _packageDic, _patchDic;
};

}  // namespace rail::online
