/*
 * Supplies the settings that need logic rather than a plain stored value. Many getters return an
 * explicitly set value if there is one, and otherwise derive it from the region in `fromRes` or
 * from another switch. `Instance` creates the shared object, runs the patch hook and then loads
 * the settings file, so the file has the last word over the constructor's defaults. The
 * constructor therefore sees only default field values. `_randomUID` and `_defaultLanguage` are
 * cached on first use, so later changes to what they derive from don't reach them.
 */
#include "core/settings/game_setting.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/utf16.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/util/one_instance.h"
#include "engine/platform/application.h"
#include "engine/platform/player_prefs.h"
#include "engine/platform/system_info.h"

namespace rail {

namespace {

// Calls `visit` for the non-empty parts between '|' signs: "a||b|" gives "a" and "b". The parts
// are views into `text`, so a visitor must copy what it keeps.
template <class Visit>
void ForEachPart(std::string_view text, const Visit& visit) {
    while (!text.empty()) {
        // Without a further separator `find` returns `npos`, which `min` turns into the length of
        // the rest.
        const std::size_t end = std::min(text.find('|'), text.size());
        if (end > 0) visit(text.substr(0, end));
        // Drops the separator as well. The last part has none, so the count is clamped: removing
        // more than the view holds is undefined.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
}

// Looks a region up in a list like "CN=https://…|JP=https://…".
String AddressOf(std::string_view region, std::string_view addresses) {
    String found;
    ForEachPart(addresses, [&](std::string_view part) {
        const std::size_t equals = part.find('=');
        // The region must match exactly, including case. Only the first '=' splits, so an address
        // may contain more of them. If a region is listed twice, the later address wins.
        if (equals != part.npos && part.substr(0, equals) == region) found = part.substr(equals + 1);
    });
    return found;
}

}  // namespace

GameSetting& GameSetting::Instance() {
    if (GameSetting* made = OneInstance<GameSetting>::Find()) [[likely]]
        return *made;
    // The patch gets this same object if it calls `Instance`.
    GameSetting& made = OneInstance<GameSetting>::Get();
    // Must precede the next line, which calls through the manager's instance.
    BDHUManager::InitInstance();
    BDHUManager::Instance()->BDBreak("GameSetting", "afteInstance", &made, &made);
    // Without an application the settings file isn't read, and the object stays as the constructor
    // and the patch left it.
    if (engine::Application::Find() != nullptr) made.LoadLocalSetting();
    return made;
}

GameSetting::GameSetting() {
    if (const engine::SystemInfo* device = engine::SystemInfo::Find()) {
        // Rounds up to whole units of 1024, so 5600 gives 5.47 and then 6. The cast keeps the
        // division from truncating before `ceil`. `Init` compares the result with the `memory` of
        // the device entries.
        systemMemorySize = std::ceil(static_cast<float>(device->systemMemorySize) / 1024);
    }
    // `_isSplitPackage` is still `NotSet` here, which counts as split, so these lists include the
    // guide copies.
    SetPersistentABList(persistentABListDesc, softUnloadABDicDesc);
    for (const char* scene : {"Entrance", "Error", "Empty"}) {
        buildInSceneList.push_back(Format("Assets/GameRes/Res/Scenes/{0}.scene", scene));
    }
    // The entry at index n holds n positions, so the empty first entry must stay. Within an entry
    // `disSN` falls while `zSN` rises towards zero.
    roleDistanceSNList = {
        {},
        {{.disSN = 20000, .zSN = -30001}},
        {{.disSN = 30000, .zSN = -48001}, {.disSN = 15000, .zSN = -15001}},
        {{.disSN = 30000, .zSN = -59501}, {.disSN = 22000, .zSN = -31001}, {.disSN = 12000, .zSN = -10001}},
        {{.disSN = 30000, .zSN = -66501},
         {.disSN = 25000, .zSN = -46001},
         {.disSN = 20000, .zSN = -23001},
         {.disSN = 15000, .zSN = -15001}},
        {{.disSN = 30000, .zSN = -66501},
         {.disSN = 25000, .zSN = -48001},
         {.disSN = 20000, .zSN = -31401},
         {.disSN = 15000, .zSN = -15001},
         {.disSN = 10000, .zSN = -1}},
    };
}

String GameSetting::GetPatchPath() const { return engine::Application::Get().persistentDataPath; }

String GameSetting::mainIndexURL() const {
    return _mainIndexURL.IsNullOrEmpty() ? AddressOf(fromRes, mainIndexURLs) : _mainIndexURL;
}

String GameSetting::backupIndexURL() const {
    return _backupIndexURL.IsNullOrEmpty() ? AddressOf(fromRes, backupIndexURLs) : _backupIndexURL;
}

String GameSetting::InternalIndexPath() const { return GetPatchPath().Str() + "/index_Debug.txt"; }

BuildMode GameSetting::buildMode() const {
    // The stored number isn't the enum's value: 1 means `Debug`, although `BuildMode::Debug` is 0.
    // Anything else gives `Release`, and `Local` is never returned.
    return engine::PlayerPrefs::Get().GetInt("BuildMode") == 1 ? BuildMode::Debug : BuildMode::Release;
}

String GameSetting::buildModeStr() const { return buildMode() == BuildMode::Debug ? "Debug" : "Release"; }

String GameSetting::serverId() const { return buildMode() == BuildMode::Debug ? "101" : "1001"; }

String GameSetting::ErrorReportUrl() const { return Format("{0}:{1}/bug_report_detail", serverAdress, serverPort); }

void GameSetting::SetVirtualStreamingAddress(const String& address) {
    // An empty address is left alone, because a lone "/" would no longer count as empty. Otherwise
    // "a/b" becomes "a/b/".
    const bool isComplete = address.IsNullOrEmpty() || address.View().ends_with('/');
    _virtualStreamingAddress = isComplete ? address : String(address.Str() + "/");
}

// Cuts the device identifier to `uidLength` on first use. Once the result is non-empty, a later
// change of `uidLength` has no effect.
const String& GameSetting::RandomUID() const {
    if (_randomUID.IsNullOrEmpty()) {
        _randomUID =
            utf16::Cut(engine::SystemInfo::Get().deviceUniqueIdentifier, 0, static_cast<std::size_t>(uidLength));
    }
    return _randomUID;
}

String GameSetting::defaultLanguage() const {
    if (_defaultLanguage.IsNullOrEmpty()) {
        // These regions use their own code as the language, so "TW" gives "tw". Any other region,
        // such as "CN", gives "zh".
        const bool hasOwnLanguage = fromRes == "TW" || fromRes == "JP" || fromRes == "KR" || fromRes == "EN";
        _defaultLanguage = hasOwnLanguage ? String(ToLowerAscii(fromRes)) : String("zh");
    }
    return _defaultLanguage;
}

String GameSetting::defaultSVLanguage() const {
    if (!_defaultSVLanguage.IsNullOrEmpty()) return _defaultSVLanguage;
    // Not cached, unlike the text language, so it follows a later change of `fromRes`.
    return fromRes == "CN" ? "zh" : "jp";
}

bool GameSetting::IsGuideAsset() const {
    // When not set, this follows the split-package switch. Compare with the enum's names: `On` is
    // 0, so a conversion to bool would invert the meaning.
    return _IsGuideAsset == SettingFlag::NotSet ? IsSplitPackage() : _IsGuideAsset == SettingFlag::On;
}

bool GameSetting::isNonBreakingSpaceUsed() const {
    if (_isNonBreakingSpaceUsed != SettingFlag::NotSet) return _isNonBreakingSpaceUsed == SettingFlag::On;
    const String language = currentTextLanguage.IsNullOrEmpty() ? defaultLanguage() : currentTextLanguage;
    // This is a plain substring search, which an empty language would always pass. Both sources of
    // `language` are non-empty here.
    return NotNeedSpace.View().find(language.View()) != std::string_view::npos;
}

void GameSetting::SetLogSwitchAll(bool isOn) {
    for (bool* logSwitch : {&logSwitch_hotfix, &logSwitch_guide, &logSwitch_lua, &logSwitch_protocol, &logSwitch_fsm,
                            &logSwitch_buff, &logSwitch_battle, &logSwitch_resLoader, &logSwitch_ui}) {
        *logSwitch = isOn;
    }
}

void GameSetting::SetPersistentABList(std::string_view persistentDesc, std::string_view softUnloadDesc) {
    // In a split package, each bundle has a copy in the guide package, which is listed first.
    const auto withGuideCopy = [this](std::string_view part, const auto& add) {
        // The lists hold lower-case names, so a lookup must use lower case too. In a split package
        // "UI" adds "generate_guide/ui" and then "ui".
        const std::string name = ToLowerAscii(part);
        if (IsSplitPackage()) add("generate_guide/" + name);
        add(name);
    };
    // An empty description keeps the current list, while a non-empty one replaces it. A lone "|"
    // therefore clears the list and adds nothing.
    if (!persistentDesc.empty()) persistentABList.clear();
    ForEachPart(persistentDesc, [&](std::string_view part) {
        withGuideCopy(part, [this](const std::string& name) { persistentABList.push_back(name); });
    });
    if (!softUnloadDesc.empty()) softUnloadABDic.clear();
    ForEachPart(softUnloadDesc, [&](std::string_view part) {
        withGuideCopy(part, [this](const std::string& name) { softUnloadABDic.insert(name); });
    });
}

PlatformType GameSetting::platformType() const {
    switch (engine::Application::Get().platform) {
        case engine::Platform::Android: return PlatformType::Android;
        case engine::Platform::IPhone: return PlatformType::IOS;
        case engine::Platform::Windows: return PlatformType::StandaloneWindows64;
        case engine::Platform::Linux: break;
    }
    // Linux and any value without a case end up here.
    return PlatformType::StandaloneLinux64;
}

String GameSetting::platform() const { return Format("{0}", platformType()); }

}  // namespace rail
