#pragma once

#include <cstdint>
#include <string_view>

#include "framework/encryption/sencrypt_info.h"
#include "framework/settings/ssettings.h"

namespace rail {

// The framework's generic startup settings. This game uses `GameSetting` and `HotfixSetting` instead.

enum class FromResType : std::int32_t { CN, CN_HK, JP };
enum class DownloadMode : std::int32_t { FileStream, MemoryStream };  // where an incomplete download is buffered

class DownloadSettings final : public JsonDataOf<DownloadSettings> {
public:
    DownloadMode mode = DownloadMode::FileStream;
    bool uploadDownloadErrorReport = false;
    std::int32_t threadNum = 3;
    std::int32_t retry = 3;
    std::int32_t retryInterval = 3;  // in seconds, like the next
    std::int32_t timeout = 5;
};

class GameVerSettings final : public JsonDataOf<GameVerSettings> {
public:
    String VerUrl() const { return verUrlInfo.Decode(EncryptType::Aes); }
    String VerBackUrl() const { return verBackUrlInfo.Decode(EncryptType::Aes); }
    // Returns whether the version changed. Throws for a malformed version.
    bool ResetAppVer(std::string_view iVer, const String& iTag = {});

    SEncryptInfo verUrlInfo;  // the URL of the version check
    SEncryptInfo verBackUrlInfo;
    SAssetVersion appVer;
};

class HotfixConfig final : public JsonDataOf<HotfixConfig> {
public:
    String videoResPath;
    String clientUrl_Android;  // where players download a newer client
    String clientUrl_IOS;
    String clientUrl_PC;
};

class GameSettingsData final : public JsonDataOf<GameSettingsData> {
public:
    bool isEncryptionResAndLua = false;
    bool isOnline = false;
    FromResType fromResType = FromResType::CN;
    DownloadSettings downloadSettings;
    GameVerSettings verSettings;
    HotfixConfig hotfixConfig;
    bool isEnableDetailError = false;
    bool isUseTrainMap2 = false;
};

class GameSettings final : public SSettings<GameSettings, GameSettingsData> {
public:
    String VerUrl() const { return body.verSettings.VerUrl(); }
    String VerBackUrl() const { return body.verSettings.VerBackUrl(); }
    std::string AppVer() const { return body.verSettings.appVer.Short(); }
    bool ResetAppVer(std::string_view iVer, const String& iTag = {}) {
        return body.verSettings.ResetAppVer(iVer, iTag);
    }
};

// A download source and its options.
class DownloadSettingsData final : public JsonDataOf<DownloadSettingsData> {
public:
    static DownloadSettingsData Create(const String& iUrl, std::int32_t iThreaderNum);
    bool Valid() const override { return !url.IsNullOrEmpty(); }

    String url;
    String bakUrl;
    std::int32_t threaderNum = 5;
    std::int32_t retry = 3;
    bool brokenDownload = true;  // allows resuming
    bool background = true;
    std::int32_t buffer = 2048;  // bytes, a power of two
    bool downloaded = false;
};

}  // namespace rail
