#pragma once

#include <functional>
#include <string>
#include <string_view>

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
    using Handler = void (ProcessHotfixCheckVersion::*)(std::string_view);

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
    void FetchPatchPackage(const std::string& url, std::string_view packageName) const;
    void Fetch(const std::string& url, Handler onSuccess, Handler onFailure);

    std::string _indexUrl, _index;           // while its signature is fetched
    bool _isFaileOnDownloadIndex_1 = false;  // the next failure prompts the player instead of trying the backup server
};

// "Version.cfg": the versions of the app, the package and the patch, one to a line.
void WriteVersionFile(std::string_view packageVersion, std::string_view patchVersion);

}  // namespace rail::online
