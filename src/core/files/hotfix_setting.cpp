#include "core/files/hotfix_setting.h"

#include <algorithm>
#include <filesystem>

#include "base/bytes/base64.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/text/url_escape.h"
#include "base/time/date_time.h"
#include "core/files/file_tool.h"
#include "core/files/hash_tool.h"
#include "core/files/installed_files.h"
#include "core/files/tool.h"
#include "core/files/update_journal.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/assets/resources.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "framework/encryption/cipher.h"
#include "framework/encryption/signature.h"

namespace rail {

namespace {

struct FileKind {
    FileType type;
    const char* folder;
    const char* editorFolder;
};
constexpr FileKind fileKinds[] = {
    {.type = FileType::Asset, .folder = "Asset/", .editorFolder = "Res/"},
    {.type = FileType::Lua, .folder = "Script/", .editorFolder = "Script/"},
    {.type = FileType::Config, .folder = "Config/", .editorFolder = "Config/"},
    {.type = FileType::XML, .folder = "Config/", .editorFolder = "Config/"},
    {.type = FileType::Binary, .folder = "BinaryConfig/", .editorFolder = "BinaryConfig/"},
    {.type = FileType::Translate, .folder = "Translate/", .editorFolder = "Translate/"},
};

const FileKind& KindOf(FileType type) {
    const auto kind = std::ranges::find(fileKinds, type, &FileKind::type);
    if (kind == std::end(fileKinds))
        throw ArgumentException(Format("there is no file type {0}", static_cast<int>(type)));
    return *kind;
}

std::string PackagedBase() {
    const String address = GameSetting::Instance().virtualStreamingAddress();
    return address.IsNullOrEmpty() ? engine::Application::Get().streamingAssetsPath + "/" : address.Str();
}

// A content server's URL signing scheme. {0} is the patch URL, {1} the file, {2} the timestamp, {3} the key, and {4}
// the digest of the signed text.
struct UrlSigning {
    std::string_view type;
    const char* signedText;
    const char* url;
};
constexpr UrlSigning urlSignings[] = {
    {.type = "A", .signedText = "/{1}-{2}-0-0-{3}", .url = "{0}{1}?auth_key={2}-0-0-{4}"},
    {.type = "B", .signedText = "{3}{2}/{1}", .url = "{0}{2}/{4}/{1}"},
    {.type = "C1", .signedText = "{3}/{1}{2}", .url = "{0}{4}/{2}/{1}"},
    {.type = "C2_oss", .signedText = "{3}/{1}{2}", .url = "{0}{1}?KEY1={4}&KEY2={2}"},
    {.type = "C2_obs", .signedText = "{3}/{1}{2}", .url = "{0}{1}?auth_key={4}&timestamp={2}"},
};

bool IsVersion(std::string_view text) {
    const std::vector<std::string_view> parts = Split(text, ".");
    return parts.size() == HotfixSetting::versionLength &&
           std::ranges::all_of(parts, [](std::string_view part) { return TryParse<std::int32_t>(part).has_value(); });
}

std::string LineOf(std::string_view text, int number) {
    for (; number > 0; --number) {
        const std::size_t end = text.find('\n');
        if (end == std::string_view::npos) return {};
        text.remove_prefix(end + 1);
    }
    std::string line(text.substr(0, text.find('\n')));
    if (line.ends_with('\r')) line.pop_back();
    return line;
}

// Removes folders where the game keeps files, and files where it keeps folders. They would make every start and every
// update fail.
void RepairDataFolder(const std::string& folder) {
    std::error_code ignored;
    for (const std::string& name : UpdateJournal::RecordNames()) {
        const std::string path = Format("{0}/{1}", folder, name);
        if (std::filesystem::is_directory(path, ignored)) std::filesystem::remove_all(path, ignored);
    }
    for (const char* name : {"/Patch", "/Next"}) {
        if (std::filesystem::is_regular_file(folder + name, ignored)) std::filesystem::remove(folder + name, ignored);
    }
}

void FinishLastUpdate() {
    try {
        UpdateJournal::Resume();
    } catch (const std::exception& error) {
        engine::Log::Error(Format("The last update can't be finished: {0}", error.what()));
    }
}

constexpr std::string_view signKeyResource = "AesKey/SignKey";

std::optional<std::string> KeyIn(std::string_view resource) {
    const auto* asset = engine::Resources::Load<engine::TextAsset>(resource);
    if (asset == nullptr) return std::nullopt;
    return DecodeBase64(asset->Text());
}

}  // namespace

HotfixSetting& HotfixSetting::Instance() {
    GameSetting::Instance();  // must come first: its construction calls this function
    return OneInstance<HotfixSetting>::Get();
}

HotfixSetting::HotfixSetting()
    : versionFilePath(GameSetting::Instance().GetPatchPath().Str() + "/Version.cfg"),
      clientAppVersion(engine::Application::Get().version),
      localPatchPath_l(GameSetting::Instance().GetPatchPath().Str() + "/Patch/") {
    RepairDataFolder(GameSetting::Instance().GetPatchPath().Str());
    FinishLastUpdate();
}

HotfixSetting::FilePath HotfixSetting::FindFile(FileType fileType, std::string_view filePath) {
    if (!IsInStreamingAssets()) {
        const std::string item = std::string(KindOf(fileType).folder).append(filePath);
        std::string patched = Format("{0}/Patch/{1}", GameSetting::Instance().GetPatchPath(), item);
        std::error_code ignored;  // an invalid file name just counts as missing
        const bool exists = patched.ends_with('/') ? std::filesystem::is_directory(patched, ignored)
                                                   : std::filesystem::is_regular_file(patched, ignored);
        if (exists && InstalledFiles::Get().CheckFile(item)) return {.path = std::move(patched), .isOnlyRead = false};
    }
    return {.path = PackagedPath(fileType, filePath), .isOnlyRead = true};
}

std::string HotfixSetting::PackagedPath(FileType fileType, std::string_view filePath) {
    return Format("{0}{1}{2}", PackagedBase(), KindOf(fileType).folder, filePath);
}

bool HotfixSetting::ReplaceBroken(FileType fileType, std::string_view filePath) {
    return InstalledFiles::Get().ReportBroken(std::string(KindOf(fileType).folder).append(filePath));
}

bool HotfixSetting::IsInStreamingAssets() {
    if (GameSetting::Instance().isDownloadingFinish) return _isInStreamingAssets = false;
    if (!_lastDownloadingVersion.IsNull() && _lastDownloadingVersion == clientPatchVersion) return _isInStreamingAssets;

    const std::optional<std::string> versions = FileTool::Read(versionFilePath.Str());
    if (!versions) {
        clientPatchVersion = clientAppVersion;
    } else if (const std::string installed = LineOf(*versions, 2); !installed.empty()) {
        clientPatchVersion = IsVersion(installed) ? String(installed) : clientAppVersion;
        if (!IsVersion(installed)) {
            engine::Log::Warning(
                Format("{0} is damaged and ignored: \"{1}\" is no version", versionFilePath, installed));
        }
    }
    _lastDownloadingVersion = clientPatchVersion;
    return _isInStreamingAssets = Tool::CheckVersion(clientAppVersion, clientPatchVersion);
}

std::string HotfixSetting::GetFilePathInEditor(FileType fileType, std::string_view filePath,
                                               bool isFromAssetsPath) const {
    const std::string base = isFromAssetsPath ? "Assets" : engine::Application::Get().dataPath;
    return Format("{0}/GameRes/{1}{2}", base, KindOf(fileType).editorFolder, filePath);
}

void HotfixSetting::UpdateClient() {
    const GameSetting& setting = GameSetting::Instance();
    auto& application = engine::Application::Get();
    switch (application.platform) {
        case engine::Platform::IPhone: application.OpenUrl(setting.upgradeIosURL); break;
        case engine::Platform::Android: application.OpenUrl(setting.upgradeAndroidURL); break;
        default: application.OpenUrl(setting.upgradeWindowsURL); break;
    }
    GameSetting::Quit();
}

std::string HotfixSetting::GetAuthURL(const std::string& fileName) const {
    const std::string file = auth_key.IsNullOrEmpty() ? EscapeUrl(fileName, "/") : fileName;
    if (BDHUManager::HasBDID("HotfixSetting") &&
        BDHUManager::Instance()->BDBreak("HotfixSetting", "beforeGetAuthURL", const_cast<HotfixSetting*>(this), file)) {
        return "";
    }
    const auto signing = std::ranges::find(urlSignings, auth_type.View(), &UrlSigning::type);
    if (signing == std::end(urlSignings)) return serverPatch.Str() + file;

    const DateTime until = DateTime::UtcNow() + TimeSpan{auth_validTime * TimeSpan::perSecond};
    const std::string stamp = signing->type == "B" ? Format("{0:yyyyMMddHHmm}", until.ToLocal())
                                                   : Format("{0}", until.SinceEpoch().ticks / TimeSpan::perSecond);
    const std::string digest = GenerateMD5Hash(Format(signing->signedText, serverPatch, file, stamp, auth_key));
    return Format(signing->url, serverPatch, file, stamp, auth_key, digest);
}

std::string HotfixSetting::GenerateMD5Hash(std::string_view tStr) { return ToLowerAscii(HashTool::CreateMD5(tStr)); }

void HotfixSetting::PrunePatchFile(std::vector<IDownloadInfo*>& downloadList) {
    for (const IDownloadInfo* info : downloadList) {
        if (info->Decompression()) continue;
        verificationFileInfoList.push_back(
            {.path = info->FileName(), .crc = static_cast<std::uint32_t>(info->CrcCheckCode()), .size = info->Size()});
    }
    const GameSetting& setting = GameSetting::Instance();
    if (!setting.isPrunePatchFile) return;
    const auto smallFiles = std::ranges::count_if(downloadList, &IDownloadInfo::IsSmallFileTag);
    const bool takesMerged = smallFiles > setting.pruneFileCount;
    std::erase_if(downloadList, [&](const IDownloadInfo* info) {
        return takesMerged ? info->IsSmallFileTag() : info->IsMergeFileTag();
    });
}

std::optional<std::string> HotfixSetting::DecryptTxt(std::string_view content) const {
    if (BDHUManager::HasBDID("HotfixSetting") &&
        BDHUManager::Instance()->BDBreak("HotfixSetting", "beforeDecryptTxt", const_cast<HotfixSetting*>(this),
                                         content)) {
        return std::nullopt;
    }
    const std::optional<std::string> key = KeyIn("AesKey/SecretKey");
    const std::optional<std::string> iv = KeyIn("AesKey/IV");
    if (!key || !iv) return std::nullopt;
    std::string text = Decrypt(CipherKind::Aes, DecodeBase64(content), *key, *iv);
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    return text;
}

bool HotfixSetting::IsSigned(std::string_view content, const std::optional<std::string>& signature) {
    const std::optional<std::string> key = KeyIn(signKeyResource);
    return key && signature && IsSignedBy(*key, content, *signature);
}

bool HotfixSetting::HasSignKey() { return KeyIn(signKeyResource).has_value(); }

}  // namespace rail
