#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/files/file_tool.h"
#include "engine/time/routine.h"
#include "online/hotupdate/process.h"
#include "online/hotupdate/version_index.h"

namespace rail::online {

// Fetches the index, takes the servers and versions from this build's line, and decides whether the app must be
// updated, its content must be, or neither.
class ProcessHotfixCheckVersion final : public ProcessBase {
public:
    using ProcessBase::ProcessBase;
    void Excute() override;

private:
    // Beyond this, the next server is tried.
    static constexpr DownloadLimit indexLimit{.bytes = 16 << 20, .seconds = 30};

    using Handler = void (ProcessHotfixCheckVersion::*)(std::string_view);

    static engine::Routine NoteLostFiles(Shared<ProcessHotfixCheckVersion> self);
    void DownloadIndex();
    void AfterWhiteListDownload(std::string_view text);
    void DownloadLocalIndex(std::string_view errorCode = {});
    void DownloadRemoteIndex();
    void FetchIndex(const String& server);
    void FetchIndexSignature(std::string_view text);
    void CheckIndex(std::string_view signature);
    void DownloadFail(std::string_view errorCode);
    void AfterIndexDownload(std::string_view text);
    void AfterIndexLoadedInner(const IndexData& line);
    bool PrepareRepair() const;
    void FetchPatchPackage(const std::string& url, std::string_view packageName) const;
    void Fetch(const std::string& url, Handler onSuccess, Handler onFailure, DownloadLimit limit = indexLimit);

    std::string _indexUrl, _index;           // while its signature is fetched
    std::string _missingFile;                // the last one that couldn't be fetched
    bool _isFaileOnDownloadIndex_1 = false;  // the next failure prompts the player instead of trying the backup server
};

// Writes "Version.cfg": the versions of the app, the package and the patch, one to a line. From then on, the update's
// files are the installed ones.
void FinishUpdate(const String& packageVersion, const String& patchVersion);

}  // namespace rail::online
