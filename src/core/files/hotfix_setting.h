#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/object.h"
#include "base/text/string.h"
#include "core/files/download_info.h"

namespace rail {

enum class FileType : std::int32_t { Asset, Lua, Config, XML, Binary, Translate };

// Where the game's files are: in the patch folder that the hot update fills, else in the read-only copy
// packaged with the program. Also the versions of client and server, and how download addresses are
// signed. The keys come with the deployment's settings.
class HotfixSetting : public Object {
public:
    static HotfixSetting& Instance();

    HotfixSetting();

    static constexpr std::size_t versionLength = 3;  // numbers in every version

    struct FilePath {
        std::string path;
        bool isOnlyRead;  // it lies in the packaged copy
    };
    // A file that neither place has is looked for in the packaged copy.
    FilePath FindFile(FileType fileType, std::string_view filePath);
    std::string GetFilePath(FileType fileType, std::string_view filePath) { return FindFile(fileType, filePath).path; }
    static std::string PackagedPath(FileType fileType, std::string_view filePath);
    // Whether the packaged copy is newer than what an older program has left in the patch folder.
    bool IsInStreamingAssets();
    std::string GetFilePathInEditor(FileType fileType, std::string_view filePath, bool isFromAssetsPath = false) const;

    void UpdateClient();  // shows the page that has the new program, and quits

    std::string GetAuthURL(const std::string& fileName) const;  // from any thread
    static std::string GenerateMD5Hash(std::string_view tStr);  // in lower case
    // Notes what to verify, then drops either the small files or the merged ones, whichever costs more requests.
    void PrunePatchFile(std::vector<IDownloadInfo*>& downloadList);
    // The setting file's text; none without the packaged key.
    std::optional<std::string> DecryptTxt(std::string_view content) const;
    // By the owner of the key pair whose public half is packaged; never without that key.
    bool IsSigned(std::string_view content, const std::optional<std::string>& signature) const;

    String hashListName = "desc.bin";
    std::vector<VerificationFileInfo> verificationFileInfoList;
    std::int32_t perFrameVerificationFileCount = 13;
    float updateInterval = 1.1f;
    String versionFilePath;  // its third line is the installed patch version
    String clientAppVersion;
    String clientPackageVersion = "0.0.0";
    String clientPatchVersion = "0.0.0";
    String serverPackageVersion = "0.0.0";
    String serverPatchVersion = "0.0.0";
    String serverNotice = "";
    String serverPatch;  // base address of patch files
    String localPatchPath_l;
    String auth_key = "";
    String auth_type = "";               // "A", "B", "C1", "C2_oss" or "C2_obs"; anything else signs nothing
    std::int64_t auth_validTime = 1800;  // seconds

private:
    String _lastDownloadingVersion;
    bool _isInStreamingAssets = false;
};

}  // namespace rail
