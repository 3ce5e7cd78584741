#include "core/settings/settings_classes.h"

#include <unordered_map>

#include "base/registry/class_builder.h"
#include "base/registry/optional.h"
#include "core/files/hotfix_setting.h"
#include "core/files/scripts_downloads.h"
#include "core/settings/game_setting.h"
#include "core/settings/quality_classes.h"
#include "records/set_every_default.h"

namespace rail {

namespace {

// The setter for properties that ignore writes.
template <class T>
void Ignore(GameSetting&, T) {}

std::unordered_map<String, bool> SoftUnloadedBundles(const GameSetting& setting) {
    std::unordered_map<String, bool> names;
    for (const String& name : setting.softUnloadABDic) names[name] = true;
    return names;
}

void DescribeLevels(ClassRegistry& classes) {
    using S = GameSetting;
    classes.AddEnumeration<S::ShadowQuality>("GameSetting.ShadowQuality",
                                             {{"off", S::ShadowQuality::off}, {"on", S::ShadowQuality::on}});
    classes.AddEnumeration<S::VisualQuality>("GameSetting.VisualQuality", {{"VeryLow", S::VisualQuality::VeryLow},
                                                                           {"Low", S::VisualQuality::Low},
                                                                           {"Middle", S::VisualQuality::Middle},
                                                                           {"High", S::VisualQuality::High},
                                                                           {"VeryHigh", S::VisualQuality::VeryHigh}});
    classes.AddEnumeration<S::VisualFPS>("GameSetting.VisualFPS",
                                         {{"Low", S::VisualFPS::Low}, {"Middle", S::VisualFPS::Middle}});
    classes.AddEnumeration<S::ShadowFar>("GameSetting.ShadowFar", {{"VeryClos", S::ShadowFar::VeryClos},
                                                                   {"Close", S::ShadowFar::Close},
                                                                   {"Medium", S::ShadowFar::Medium},
                                                                   {"Far", S::ShadowFar::Far},
                                                                   {"VeryFar", S::ShadowFar::VeryFar}});
    classes.AddEnumeration<S::VisualBloom>("GameSetting.VisualBloom",
                                           {{"off", S::VisualBloom::off}, {"on", S::VisualBloom::on}});
    classes.AddEnumeration<S::VisualTextureLimit>("GameSetting.VisualTextureLimit",
                                                  {{"VeryLow", S::VisualTextureLimit::VeryLow},
                                                   {"Low", S::VisualTextureLimit::Low},
                                                   {"Middle", S::VisualTextureLimit::Middle},
                                                   {"High", S::VisualTextureLimit::High}});
}

}  // namespace

// The settings file uses the same members as scripts.
void DescribeSettings(ClassRegistry& classes) {
    using B = BuildMode;
    classes.AddEnumeration<B>("ZR.Core.Common.BuildMode",
                              {{"Debug", B::Debug}, {"Release", B::Release}, {"Local", B::Local}});
    using P = PlatformType;
    classes.AddEnumeration<P>("ZR.Core.Common.PlatformType", {{"IOS", P::IOS},
                                                              {"StandaloneLinux64", P::StandaloneLinux64},
                                                              {"Android", P::Android},
                                                              {"Ps4", P::Ps4},
                                                              {"Ps5", P::Ps5},
                                                              {"XboxOne", P::XboxOne},
                                                              {"WIN_DB", P::WIN_DB},
                                                              {"StandaloneWindows", P::StandaloneWindows},
                                                              {"StandaloneWindows64", P::StandaloneWindows64},
                                                              {"Harmony", P::Harmony},
                                                              {"All", P::All}});

    classes.Add<RolePositionVO>("GameSetting.RolePositionVO")
        .Constructor<std::int64_t, std::int64_t>()
        .Field("disSN", &RolePositionVO::disSN)
        .Field("zSN", &RolePositionVO::zSN);
    using S = GameSetting;
    classes.Add<S, GameSettingFields>("GameSetting")
        .StaticProperty("Instance", S::Instance)
        .Property("IsOnlineMode", &S::IsOnlineMode, &S::SetIsOnlineMode)
        .Property("platform", &S::platform)
        .Property("mainIndexURL", &S::mainIndexURL, &S::SetMainIndexURL)
        .Property("backupIndexURL", &S::backupIndexURL, &S::SetBackupIndexURL)
        .Property("platformType", &S::platformType)
        .Property("buildMode", &S::buildMode)
        .Property("buildModeStr", &S::buildModeStr)
        .Property("serverId", &S::serverId)
        .Property("InternalIndexPath", &S::InternalIndexPath)
        .Property("IsBanApp", &S::IsBanApp, &S::SetIsBanApp)
        .Property("virtualStreamingAddress", &S::virtualStreamingAddress, &S::SetVirtualStreamingAddress)
        .Field("_virtualStreamingAddress", &S::_virtualStreamingAddress)
        .Property("bundleKey", &S::bundleKey, &S::SetBundleKey)
        .Property(
            "RandomUID", +[](const S& setting) { return setting.RandomUID(); }, Ignore<String>)
        .Property("defaultLanguage", &S::defaultLanguage, &S::SetDefaultLanguage)
        .Property("defaultSVLanguage", &S::defaultSVLanguage, &S::SetDefaultSVLanguage)
        .Property("factoryDataType", &S::factoryDataType, &S::SetFactoryDataType)
        .Property(
            "ErrorReportUrl", +[](const S& setting) { return setting.ErrorReportUrl(); }, Ignore<String>)
        // Effectively write-only.
        .Property(
            "logSwitch_all", +[](const S& setting) { return setting.logSwitch_hotfix; },
            +[](S& setting, bool isOn) { setting.SetLogSwitchAll(isOn); })
        .Property("IsSplitPackage", &S::IsSplitPackage, &S::SetIsSplitPackage)
        .Property("IsEncryption", &S::IsEncryption)
        .Property("IsGuideAsset", &S::IsGuideAsset, &S::SetIsGuideAsset)
        .Property("IsUseTrainMap2", &S::IsUseTrainMap2, &S::SetIsUseTrainMap2)
        .Property("IsShowErrorDetail", &S::IsShowErrorDetail, &S::SetIsShowErrorDetail)
        .Property("PhoneIDLogin", &S::PhoneIDLogin, &S::SetPhoneIDLogin)
        .Property("AdministrationsAddictionFeature", &S::AdministrationsAddictionFeature,
                  &S::SetAdministrationsAddictionFeature)
        .Property("useMeshLoader", &S::useMeshLoader, &S::SetUseMeshLoader)
        .Property("usePrefabMap", &S::usePrefabMap, &S::SetUsePrefabMap)
        .Property("isNonBreakingSpaceUsed", &S::isNonBreakingSpaceUsed, &S::SetIsNonBreakingSpaceUsed)
        .Method("GetPatchPath", &S::GetPatchPath)
        .Field("persistentABList", &S::persistentABList)
        .Property("softUnloadABDic", SoftUnloadedBundles)
        .Field("buildInSceneNameList", &S::buildInSceneNameList)
        .Field("buildInSceneList", &S::buildInSceneList)
        .Field("roleDistanceSNList", &S::roleDistanceSNList)
        .Method("SetPersistentABList", &S::SetPersistentABList)
        .Method("LoadLocalSetting", &S::LoadLocalSetting)
        .Method("LoadSettingString", &S::LoadSettingString)
        .Method("Init", &S::Init)
        .Method("LoadPlayerConfig", &S::LoadPlayerConfig)
        .Method("LoadPlayerSetting", &S::LoadPlayerSetting)
        // A no-op: the frame rate is loaded with the rest of the player's config.
        .Method(
            "LoadVisualFPS", +[](S&) {})
        .Method("SavePlayerConfig", &S::SavePlayerConfig)
        .Method("SetVisualFPS", &S::SetVisualFPS, {false, false})
        .Method("SetShadowQuality", &S::SetShadowQuality, {false})
        .Method("SetVisualQuality", &S::SetVisualQuality, {false})
        .Method("SetFarValue", &S::SetFarValue, {false})
        .Method("SetVisualbloom", &S::SetVisualbloom, {false})
        .Method("SetAntiAliasing", static_cast<void (S::*)(std::int32_t, bool)>(&S::SetAntiAliasing))
        .Method("SetAntiAliasing", static_cast<void (S::*)(std::int32_t)>(&S::SetAntiAliasing))
        .Method("SetTextureLimit", &S::SetTextureLimit, {false})
        .Property(
            "setEveryDefault",
            +[](const S& setting) {
                std::vector<const SetEveryDefault*> devices;
                for (const SetEveryDefault& device : setting.setEveryDefault) devices.push_back(&device);
                return devices;
            })
        .ReadOnlyField("defaultIndex", &S::defaultIndex)
        .Property(
            "chooseDefultData", +[](const S& setting) { return setting.chooseDefultData; })
        .Static("Quit", S::Quit);
    DescribeLevels(classes);
    classes.Include(DescribeQuality);

    classes.AddEnumeration<FileType>("InstallAndHotfix.FileType", {{"Asset", FileType::Asset},
                                                                   {"Lua", FileType::Lua},
                                                                   {"Config", FileType::Config},
                                                                   {"XML", FileType::XML},
                                                                   {"Binary", FileType::Binary},
                                                                   {"Translate", FileType::Translate}});
    using H = HotfixSetting;
    classes.Add<H>("InstallAndHotfix.HotfixSetting")
        .StaticProperty("Instance", H::Instance)
        .Method("GetFilePath", &H::GetFilePath)
        .Method("GetFilePathInEditor", &H::GetFilePathInEditor, {false})
        .Property(
            "IsInStreamingAssets", +[](const H&) { return H::Instance().IsInStreamingAssets(); })
        .StaticProperty(
            "versionLength", +[] { return static_cast<std::int32_t>(H::versionLength); })
        .Field("hashListName", &H::hashListName)
        .Field("perFrameVerificationFileCount", &H::perFrameVerificationFileCount)
        .Field("updateInterval", &H::updateInterval)
        .Method("DecryptTxt", &H::DecryptTxt)
        .Method("PrunePatchFile", PruneScriptsDownloads)
        .ReadOnlyField("localPatchPath_l", &H::localPatchPath_l)
        .ReadOnlyField("versionFilePath", &H::versionFilePath)
        .ReadOnlyField("clientAppVersion", &H::clientAppVersion)
        .ReadOnlyField("clientPackageVersion", &H::clientPackageVersion)
        .ReadOnlyField("clientPatchVersion", &H::clientPatchVersion)
        .ReadOnlyField("serverPackageVersion", &H::serverPackageVersion)
        .ReadOnlyField("serverPatchVersion", &H::serverPatchVersion)
        .ReadOnlyField("serverPatch", &H::serverPatch)
        .Field("serverNotice", &H::serverNotice)
        .Method("UpdateClient", &H::UpdateClient)
        .Method("GetAuthURL", &H::GetAuthURL)
        .Static("GenerateMD5Hash", H::GenerateMD5Hash)
        .Field("auth_key", &H::auth_key)
        .Field("auth_type", &H::auth_type)
        .Field("auth_validTime", &H::auth_validTime);
}

}  // namespace rail
