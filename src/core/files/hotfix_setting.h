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

// Locates game files: first in the patch folder that hot updates write, if `InstalledFiles` lets the game use them,
// then in the read-only packaged copy. Also holds the client and server versions and signs download URLs. The keys come
// from the deployment's settings.
class HotfixSetting : public Object {
public:
    static HotfixSetting& Instance();

    HotfixSetting();

    static constexpr std::size_t versionLength = 3;  // components in a version number

    struct FilePath {
        std::string path;
        bool isOnlyRead;  // true for the packaged copy
    };
    // If the file exists in neither place, returns its path in the packaged copy.
    FilePath FindFile(FileType fileType, std::string_view filePath);
    std::string GetFilePath(FileType fileType, std::string_view filePath) { return FindFile(fileType, filePath).path; }
    static std::string PackagedPath(FileType fileType, std::string_view filePath);
    // Call this for a file that can't be parsed. If it is a damaged download, the next start repairs it, and this
    // returns true: until then, its path is that of the packaged copy.
    static bool ReplaceBroken(FileType fileType, std::string_view filePath);
    // True if the packaged copy is newer than what an older client left in the patch folder.
    bool IsInStreamingAssets();
    std::string GetFilePathInEditor(FileType fileType, std::string_view filePath, bool isFromAssetsPath = false) const;

    void UpdateClient();  // opens the download page for the new client and quits

    std::string GetAuthURL(const std::string& fileName) const;  // thread-safe
    static std::string GenerateMD5Hash(std::string_view tStr);  // in lower case
    // Records what to verify. With `isPrunePatchFile`, it then keeps only one form of the small files: the merged files
    // that contain them if there are more than `pruneFileCount`, otherwise the files themselves.
    void PrunePatchFile(std::vector<IDownloadInfo*>& downloadList);
    // Decrypts the settings file. Returns nullopt if the packaged key is missing.
    std::optional<std::string> DecryptTxt(std::string_view content) const;
    // Verifies the signature against the packaged public key. False if there is no key.
    static bool IsSigned(std::string_view content, const std::optional<std::string>& signature);
    static bool HasSignKey();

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
    String serverPatch;  // base URL of patch files
    String localPatchPath_l;
    String auth_key = "";
    String auth_type = "";               // "A", "B", "C1", "C2_oss" or "C2_obs"; otherwise URLs are unsigned
    std::int64_t auth_validTime = 1800;  // seconds

private:
    String _lastDownloadingVersion;
    bool _isInStreamingAssets = false;
};

}  // namespace rail
