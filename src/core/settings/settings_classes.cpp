#include "core/settings/settings_classes.h"

#include "base/registry/class_builder.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"

namespace rail {

// The setting file reaches the same members as the scripts.
void DescribeSettings(ClassRegistry& classes) {
    using B = BuildMode;
    classes.AddEnumeration<B>("ZR.Core.Common.BuildMode",
                              {{"Debug", B::Debug}, {"Release", B::Release}, {"Local", B::Local}});
    using P = PlatformType;
    classes.AddEnumeration<P>("ZR.Core.Common.PlatformType", {{"IOS", P::IOS},
                                                              {"Android", P::Android},
                                                              {"Ps4", P::Ps4},
                                                              {"Ps5", P::Ps5},
                                                              {"XboxOne", P::XboxOne},
                                                              {"WIN_DB", P::WIN_DB},
                                                              {"StandaloneWindows", P::StandaloneWindows},
                                                              {"StandaloneWindows64", P::StandaloneWindows64},
                                                              {"Harmony", P::Harmony},
                                                              {"All", P::All}});

    using S = GameSetting;
    classes.Add<S, GameSettingFields>("GameSetting")
        .StaticProperty("Instance", S::Instance)
        .Property("IsOnlineMode", &S::IsOnlineMode, &S::SetIsOnlineMode)
        .Property("platform", &S::platform)
        .Property("mainIndexURL", &S::mainIndexURL, &S::SetMainIndexURL)
        .Property("backupIndexURL", &S::backupIndexURL, &S::SetBackupIndexURL)
        .Property("buildModeStr", &S::buildModeStr)
        .Property("serverId", &S::serverId)
        .Property("InternalIndexPath", &S::InternalIndexPath)
        .Property("IsBanApp", &S::IsBanApp, &S::SetIsBanApp)
        .Property("virtualStreamingAddress", &S::virtualStreamingAddress, &S::SetVirtualStreamingAddress)
        .Property("bundleKey", &S::bundleKey, &S::SetBundleKey)
        .Property("defaultLanguage", &S::defaultLanguage, &S::SetDefaultLanguage)
        .Property("defaultSVLanguage", &S::defaultSVLanguage, &S::SetDefaultSVLanguage)
        .Property("factoryDataType", &S::factoryDataType, &S::SetFactoryDataType)
        .Property("ErrorReportUrl", &S::ErrorReportUrl)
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
        .Method("LoadPlayerConfig", &S::LoadPlayerConfig)
        .Method("SavePlayerConfig", &S::SavePlayerConfig)
        .Method("SetVisualFPS", &S::SetVisualFPS, {false, false})
        .Method("SetShadowQuality", &S::SetShadowQuality, {false})
        .Method("SetVisualQuality", &S::SetVisualQuality, {false})
        .Method("SetFarValue", &S::SetFarValue, {false})
        .Method("SetVisualbloom", &S::SetVisualbloom, {false})
        .Method("SetAntiAliasing", static_cast<void (S::*)(std::int32_t, bool)>(&S::SetAntiAliasing))
        .Method("SetAntiAliasing", static_cast<void (S::*)(std::int32_t)>(&S::SetAntiAliasing))
        .Method("SetTextureLimit", &S::SetTextureLimit, {false})
        .Static("Quit", S::Quit);

    using H = HotfixSetting;
    classes.Add<H>("InstallAndHotfix.HotfixSetting")
        .StaticProperty("Instance", H::Instance)
        .ReadOnlyField("clientAppVersion", &H::clientAppVersion)
        .ReadOnlyField("clientPatchVersion", &H::clientPatchVersion)
        .ReadOnlyField("serverPatchVersion", &H::serverPatchVersion)
        .Field("serverNotice", &H::serverNotice)
        .Field("auth_key", &H::auth_key)
        .Field("auth_type", &H::auth_type)
        .Field("auth_validTime", &H::auth_validTime);
}

}  // namespace rail
