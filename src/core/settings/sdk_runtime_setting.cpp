#include "core/settings/sdk_runtime_setting.h"

#include "base/object/main_thread.h"
#include "base/registry/class_builder.h"
#include "core/settings/game_sdk_const.h"
#include "core/util/one_instance.h"
#include "engine/assets/asset_store.h"
#include "engine/assets/resources.h"
#include "engine/describe.h"

namespace rail {

namespace {

struct LoadedSdkSetting {
    Shared<SdkRuntimeSetting> asset;
};

void DescribeSdkServiceSettings(ClassRegistry& classes) {
    using Solar = MSRuntimeSettingSolarEngine;
    classes.Add<Solar>("MSRuntimeSettingSolarEngine")
        .Field("userCode", &Solar::userCode)
        .Field("appKeyIOS", &Solar::appKeyIOS)
        .Field("appKeyAndroid", &Solar::appKeyAndroid)
        .Field("isGDPRArea", &Solar::isGDPRArea)
        .Field("isDebugModel", &Solar::isDebugModel)
        .Field("logEnabled", &Solar::logEnabled);
    using Thinking = MSRuntimeSettingThinkingData;
    classes.Add<Thinking>("MSRuntimeSettingThinkingData")
        .Field("appID", &Thinking::appID)
        .Field("server", &Thinking::server)
        .Field("mode", &Thinking::mode);
    using Adjust = MSRuntimeSettingAdjust;
    classes.Add<Adjust>("MSRuntimeSettingAdjust")
        .Field("appToken", &Adjust::appToken)
        .Field("environment", &Adjust::environment)
        .Field("logLevel", &Adjust::logLevel)
        .Field("eventTokenRegister", &Adjust::eventTokenRegister)
        .Field("eventTokenLogin", &Adjust::eventTokenLogin)
        .Field("eventTokenOrder", &Adjust::eventTokenOrder)
        .Field("eventTokenPaySuccess", &Adjust::eventTokenPaySuccess);
    classes.Add<MSRuntimeSettingGooglePay>("MSRuntimeSettingGooglePay")
        .Field("logLevel", &MSRuntimeSettingGooglePay::logLevel);
    classes.Add<MSRuntimeSettingGoogleLogin>("MSRuntimeSettingGoogleLogin")
        .Field("WebClientId", &MSRuntimeSettingGoogleLogin::WebClientId);
    classes.Add<MSRuntimeSettingParq>("MSRuntimeSettingParq")
        .Field("gameServerId", &MSRuntimeSettingParq::gameServerId)
        .Field("channel", &MSRuntimeSettingParq::channel)
        .Field("isAudit", &MSRuntimeSettingParq::isAudit)
        .Field("sandbox", &MSRuntimeSettingParq::sandbox);
    classes.Add<MSRuntimeSettingWendrel>("MSRuntimeSettingWendrel")
        .Field("gameServerId", &MSRuntimeSettingWendrel::gameServerId)
        .Field("appId", &MSRuntimeSettingWendrel::appId);
    classes.Add<SdkAccounts>("SdkAccounts")
        .Field("trackingIOAppKey", &SdkAccounts::trackingIOAppKey)
        .Field("gdtUserActionSetId", &SdkAccounts::gdtUserActionSetId)
        .Field("gdtAppSecretKey", &SdkAccounts::gdtAppSecretKey)
        .Field("wxAppId", &SdkAccounts::wxAppId)
        .Field("wxPartnerId", &SdkAccounts::wxPartnerId)
        .Field("wendrelAppKey", &SdkAccounts::wendrelAppKey)
        .Field("xokApiToken", &SdkAccounts::xokApiToken)
        .Field("zumazumaTrackIdUrl", &SdkAccounts::zumazumaTrackIdUrl)
        .Field("zumazumaReportUrl", &SdkAccounts::zumazumaReportUrl)
        .Field("testPanelSigningKey", &SdkAccounts::testPanelSigningKey);
}

}  // namespace

SdkRuntimeSetting* SdkRuntimeSetting::Find() {
    // Error reports ask for the channel from any thread, and in tools that run no engine.
    const bool canLoad =
        IsMainThread() && engine::AssetStore::Find() != nullptr && slotOf<SdkRuntimeSetting>.described != nullptr;
    LoadedSdkSetting* loaded = canLoad ? &OneInstance<LoadedSdkSetting>::Get() : OneInstance<LoadedSdkSetting>::Find();
    if (canLoad && !loaded->asset) {
        loaded->asset =
            Shared<SdkRuntimeSetting>(engine::Resources::Load<SdkRuntimeSetting>("SdkAssets/SdkRuntimeSetting"));
    }
    return loaded == nullptr ? nullptr : loaded->asset.Get();
}

const SdkRuntimeSetting& SdkRuntimeSetting::Get() {
    static const SdkRuntimeSetting initial;
    const SdkRuntimeSetting* found = Find();
    return found != nullptr ? *found : initial;
}

void DescribeSdkRuntimeSetting(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    DescribeSdkServiceSettings(classes);
    using S = SdkRuntimeSetting;
    classes.Add<S, engine::Asset>("SdkRuntimeSetting")
        .Field("settingName", &S::settingName)
        .Field("region", &S::region)
        .Field("channelFlag", &S::channelFlag)
        .Field("serverPlatformFlag", &S::serverPlatformFlag)
        .Field("defaultPayType", &S::defaultPayType)
        .Field("useSdkInPC", &S::useSdkInPC)
        .Field("useCnTracking", &S::useCnTracking)
        .Field("useRangesAppTrack", &S::useRangesAppTrack)
        .Field("useTrackingIO", &S::useTrackingIO)
        .Field("useSolarEngine", &S::useSolarEngine)
        .Field("solarEngineSetting", &S::solarEngineSetting)
        .Field("useThinkingData", &S::useThinkingData)
        .Field("thinkingDataSetting", &S::thinkingDataSetting)
        .Field("useAdjust", &S::useAdjust)
        .Field("adjustSetting", &S::adjustSetting)
        .Field("useGooglePay", &S::useGooglePay)
        .Field("googlePaySetting", &S::googlePaySetting)
        .Field("useGoogleLogin", &S::useGoogleLogin)
        .Field("googleLoginSetting", &S::googleLoginSetting)
        .Field("useFirebase", &S::useFirebase)
        .Field("useUniWebView", &S::useUniWebView)
        .Field("useNativeShare", &S::useNativeShare)
        .Field("useJPush", &S::useJPush)
        .Field("useAppleGameKit", &S::useAppleGameKit)
        .Field("parqSetting", &S::parqSetting)
        .Field("useGooglePlayPlugins", &S::useGooglePlayPlugins)
        .Field("wendrelSetting", &S::wendrelSetting)
        .Field("accounts", &S::accounts)
        .Field("externSettings", &S::externSettings);
    classes.Add<GameSdkConst>("GameSdkConst")
        .StaticProperty("CurChannelIDLower", &GameSdkConst::CurChannelIDLower)
        .StaticProperty("CurrentChannelName", &GameSdkConst::CurrentChannelName)
        .StaticProperty("ChannelIDFilePath", &GameSdkConst::ChannelIDFilePath)
        .Static("IsChannelWendrel", &GameSdkConst::IsChannelWendrel)
        .Static("GetRegion", &GameSdkConst::GetRegion)
        .Static("IsRegionCN", &GameSdkConst::IsRegionCN)
        .Static("GetAdMarkContent", &GameSdkConst::GetAdMarkContent)
        .Static("GetAdMarkContentWithIndex", &GameSdkConst::GetAdMarkContentWithIndex)
        .Static("GetAdMarkType", &GameSdkConst::GetAdMarkType)
        .Static("GetAdMark", &GameSdkConst::GetAdMark);
}

}  // namespace rail
