#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "base/text/string.h"
#include "data/framework/record_list.h"
#include "records/game_setting_fields.h"

namespace rail {

class SetConfigCA;
class SetEveryDefault;

// A three-state switch. The values match the settings file.
enum class SettingFlag : std::int32_t { NotSet = -1, On = 0, Off = 1 };

enum class BuildMode : std::int32_t { Debug, Release, Local };
// Bit flags, so that tools can combine platforms.
enum class PlatformType : std::int32_t {
    None = 0,
    IOS = 0x1,
    Android = 0x2,
    Ps4 = 0x10000,
    Ps5 = 0x20000,
    XboxOne = 0x40000,
    WIN_DB = 0x80000,
    StandaloneLinux64 = 0x10000000,
    StandaloneWindows = 0x20000000,
    StandaloneWindows64 = 0x40000000,
    Harmony = 0x50000000,
    All = 0x60070003,
};

// A character's position in a formation, in safe numbers.
struct RolePositionVO {
    std::int64_t disSN;  // along the battle's axis
    std::int64_t zSN;    // depth
};

// The game's global settings. Simple values and their defaults are defined in records/game_setting.rec; this class adds
// those that need logic. The settings file, the player's config and scripts access all of them by name.
class GameSetting : public GameSettingFields {
public:
    static GameSetting& Instance();  // created on first use, patched, then overridden by the settings file

    GameSetting();

    String GetPatchPath() const;
    bool IsOnlineMode() const { return true; }
    void SetIsOnlineMode(bool) {}
    PlatformType platformType() const;  // follows `engine::Application::platform`
    String platform() const;            // its name

    // The stored URL, or else the region's default.
    String mainIndexURL() const;
    String backupIndexURL() const;
    void SetMainIndexURL(const String& url) { _mainIndexURL = url; }
    void SetBackupIndexURL(const String& url) { _backupIndexURL = url; }
    String InternalIndexPath() const;

    BuildMode buildMode() const;  // from the "BuildMode" preference
    String buildModeStr() const;
    String serverId() const;
    String ErrorReportUrl() const;

    bool IsBanApp() const { return _isBanApp; }
    void SetIsBanApp(bool isBanned) { _isBanApp = isBanned; }
    String virtualStreamingAddress() const { return _virtualStreamingAddress; }
    void SetVirtualStreamingAddress(const String& address);  // empty restores the packaged folder
    String bundleKey() const { return IsEncryption() ? _bundleKey : String(); }
    void SetBundleKey(const String& key) { _bundleKey = key; }
    const String& RandomUID() const;

    String defaultLanguage() const;  // derived from the region on first use, then cached
    String defaultSVLanguage() const;
    void SetDefaultLanguage(const String& language) { _defaultLanguage = language; }
    void SetDefaultSVLanguage(const String& language) { _defaultSVLanguage = language; }
    String factoryDataType() const { return _factoryDataType.IsNullOrEmpty() ? String("bin") : _factoryDataType; }
    void SetFactoryDataType(const String& type) { _factoryDataType = type; }

    // Switches. Most default to on.
    bool IsSplitPackage() const { return _isSplitPackage != SettingFlag::Off; }
    bool IsEncryption() const { return true; }
    bool IsGuideAsset() const;
    bool IsUseTrainMap2() const { return _IsUseTrainMap2 != SettingFlag::Off; }
    bool IsShowErrorDetail() const { return _IsShowErrorDetail == SettingFlag::On; }
    bool PhoneIDLogin() const { return _PhoneIDLogin != SettingFlag::Off; }
    bool AdministrationsAddictionFeature() const { return _AdministrationsAddictionFeature != SettingFlag::Off; }
    bool useMeshLoader() const { return _useMeshLoader != SettingFlag::Off; }
    bool usePrefabMap() const { return _usePrefabMap != SettingFlag::Off; }
    bool isNonBreakingSpaceUsed() const;  // defaults to true for languages without word spaces
    void SetIsSplitPackage(bool isOn) { _isSplitPackage = FlagOf(isOn); }
    void SetIsGuideAsset(bool isOn) { _IsGuideAsset = FlagOf(isOn); }
    void SetIsUseTrainMap2(bool isOn) { _IsUseTrainMap2 = FlagOf(isOn); }
    void SetIsShowErrorDetail(bool isOn) { _IsShowErrorDetail = FlagOf(isOn); }
    void SetPhoneIDLogin(bool isOn) { _PhoneIDLogin = FlagOf(isOn); }
    void SetAdministrationsAddictionFeature(bool isOn) { _AdministrationsAddictionFeature = FlagOf(isOn); }
    void SetUseMeshLoader(bool isOn) { _useMeshLoader = FlagOf(isOn); }
    void SetUsePrefabMap(bool isOn) { _usePrefabMap = FlagOf(isOn); }
    void SetIsNonBreakingSpaceUsed(bool isOn) { _isNonBreakingSpaceUsed = FlagOf(isOn); }
    void SetLogSwitchAll(bool isOn);

    // The settings file (setting_file.cpp) has one "name = value;" per line.
    void LoadLocalSetting();
    void LoadSettingString(std::string_view text);  // throws, naming the line, for an invalid value

    // The quality levels offered to players. The setters take their numeric values.
    enum class ShadowQuality : std::int32_t { off, on };
    enum class VisualQuality : std::int32_t { VeryLow, Low, Middle, High, VeryHigh };
    enum class VisualFPS : std::int32_t { Low, Middle };
    enum class ShadowFar : std::int32_t { VeryClos, Close, Medium, Far, VeryFar };
    enum class VisualBloom : std::int32_t { off, on };
    enum class VisualTextureLimit : std::int32_t { VeryLow, Low, Middle, High };

    // The player's graphics settings (player_config.cpp, graphics_levels.cpp). Changes made with `internalCall` aren't
    // saved.
    void Init();  // call after the tables are loaded
    void LoadPlayerConfig();
    void LoadPlayerSetting() { LoadPlayerConfig(); }
    void SavePlayerConfig();
    void SetVisualFPS(std::int32_t _fps, bool internalCall, bool isTrain);
    void SetShadowQuality(std::int32_t quality, bool internalCall);
    void SetVisualQuality(std::int32_t quality, bool internalCall);
    void SetFarValue(std::int32_t far, bool internalCall);
    void SetVisualbloom(std::int32_t isBloom, bool internalCall);
    void SetAntiAliasing(std::int32_t isMSAA, bool internalCall);
    void SetAntiAliasing(std::int32_t lv);  // sets only the engine's sample count
    void SetTextureLimit(std::int32_t limit, bool internalCall);

    // This platform's quality presets by device memory. The settings panel greys out whatever the entry at
    // `defaultIndex` doesn't allow.
    RecordList<SetEveryDefault> setEveryDefault;
    std::int32_t defaultIndex = 0;
    const SetEveryDefault* chooseDefultData = nullptr;  // null if the device has more memory than any entry

    static void Quit();

    // Parses two lists of bundle names separated by '|'.
    void SetPersistentABList(std::string_view persistentDesc, std::string_view softUnloadDesc);

    std::vector<String> persistentABList;                           // bundles that are never unloaded
    std::unordered_set<String> softUnloadABDic;                     // bundles that are unloaded softly
    std::vector<String> buildInSceneNameList{"Entrance", "Error"};  // packaged with the program
    std::vector<String> buildInSceneList;                           // their file paths
    // The line formations for 0 to 5 characters, indexed by count.
    std::vector<std::vector<RolePositionVO>> roleDistanceSNList;
    String _virtualStreamingAddress;  // backs the property; public so that it can be set directly

private:
    void PrepareChange(bool internalCall);
    void SaveUnless(bool internalCall);
    template <class Action>
    void ForEachSavedLevel(const Action& action);
    static SettingFlag FlagOf(bool isOn) { return isOn ? SettingFlag::On : SettingFlag::Off; }

    const SetEveryDefault* Device() const;  // the entry at `defaultIndex`, or null

    Ref<SetConfigCA> _setConfigCA;  // the quality table; set by `Init`
    // Indexed by quality level, like those below.
    std::array<std::int32_t, 5> _qualityHeights{540, 640, 720, 960, 1080};
    std::array<std::int32_t, 5> _cameraFars{1500, 2000, 2400, 2700, 3000};
    std::array<std::int32_t, 4> _mipmapLimits{3, 2, 1, 0};

    String _mainIndexURL;
    String _backupIndexURL;
    String _bundleKey;
    mutable String _randomUID = "";
    mutable String _defaultLanguage;
    String _defaultSVLanguage;
    String _factoryDataType;
    bool _isBanApp = false;
    SettingFlag _isSplitPackage = SettingFlag::NotSet;
    SettingFlag _IsGuideAsset = SettingFlag::NotSet;
    SettingFlag _IsUseTrainMap2 = SettingFlag::NotSet;
    SettingFlag _IsShowErrorDetail = SettingFlag::NotSet;
    SettingFlag _PhoneIDLogin = SettingFlag::NotSet;
    SettingFlag _AdministrationsAddictionFeature = SettingFlag::NotSet;
    SettingFlag _useMeshLoader = SettingFlag::NotSet;
    SettingFlag _usePrefabMap = SettingFlag::NotSet;
    SettingFlag _isNonBreakingSpaceUsed = SettingFlag::NotSet;
};

}  // namespace rail
