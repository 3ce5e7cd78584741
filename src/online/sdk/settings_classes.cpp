#include "online/sdk/settings_classes.h"

#include "base/registry/class_builder.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

namespace {

// Only a name for scripts. C++ code reads `SdkRuntimeSetting::Get()`.
struct SdkRuntimeSettingHelper {};

template <auto... path>
auto AssetValue() {
    return (SdkRuntimeSetting::Get().*....*path);
}

template <auto record>
Value AssetRecord() {
    const SdkRuntimeSetting* asset = SdkRuntimeSetting::Find();
    return asset == nullptr ? Value() : ToValue(asset->*record);
}

void DescribeSettingsHelper(ClassRegistry& classes) {
    using S = SdkRuntimeSetting;
    classes.Add<SdkRuntimeSettingHelper>("SdkRuntimeSettingHelper")
        .Static("GetSetting", &S::Find)
        .Static("GetRegion", AssetValue<&S::region>)
        .Static("GetChannelFlag", AssetValue<&S::channelFlag>)
        .Static("GetServerPlatformFlag", AssetValue<&S::serverPlatformFlag>)
        .Static("GetDefaultPayType", AssetValue<&S::defaultPayType>)
        .Static("IsUseSdkInPC", AssetValue<&S::useSdkInPC>)
        .Static("IsUseRangesAppTrack", AssetValue<&S::useRangesAppTrack>)
        .Static("IsUseTrackingIO", AssetValue<&S::useTrackingIO>)
        .Static("IsUseSolarEngine", AssetValue<&S::useSolarEngine>)
        .Static("IsUseThinkingData", AssetValue<&S::useThinkingData>)
        .Static("IsUseAdjust", AssetValue<&S::useAdjust>)
        .Static("IsUseGooglePay", AssetValue<&S::useGooglePay>)
        .Static("IsUseGoogleLogin", AssetValue<&S::useGoogleLogin>)
        .Static("IsUseFirebase", AssetValue<&S::useFirebase>)
        .Static("IsUseUniWebView", AssetValue<&S::useUniWebView>)
        .Static("IsUseNativeShare", AssetValue<&S::useNativeShare>)
        .Static("IsUseJPush", AssetValue<&S::useJPush>)
        .Static("IsUseAppleGameKit", AssetValue<&S::useAppleGameKit>)
        .Static("IsUseGooglePlayPlugins", AssetValue<&S::useGooglePlayPlugins>)
        .Static("GetSolarEngineSetting", AssetRecord<&S::solarEngineSetting>)
        .Static("GetThinkingDataSetting", AssetRecord<&S::thinkingDataSetting>)
        .Static("GetAdjustSetting", AssetRecord<&S::adjustSetting>)
        .Static("GetGooglePaySetting", AssetRecord<&S::googlePaySetting>)
        .Static("GetGoogleLoginSetting", AssetRecord<&S::googleLoginSetting>)
        .Static("GetParqSetting", AssetRecord<&S::parqSetting>)
        .Static("GetWendrelSetting", AssetRecord<&S::wendrelSetting>)
        .Static("GetParqChannel", AssetValue<&S::parqSetting, &MSRuntimeSettingParq::channel>)
        .Static("GetWendrelServerId", AssetValue<&S::wendrelSetting, &MSRuntimeSettingWendrel::gameServerId>)
        .Static("GetWendrelAppId", AssetValue<&S::wendrelSetting, &MSRuntimeSettingWendrel::appId>)
        .Static("IsUseCnTracking", &MSDKExternSetting::IsUseCnTracking)
        .Static("GetThinkingDataSettingAppId", &MSDKExternSetting::GetThinkingDataSettingAppId)
        .Static("GetThinkingDataSettingServer", &MSDKExternSetting::GetThinkingDataSettingServer);
}

void DescribeExternSettings(ClassRegistry& classes) {
    using S = MSDKExternSetting;
    ClassBuilder<S> settings = classes.Add<S>("MSDKExternSetting");
#define SETTING(TYPE, NAME, INITIAL) settings.StaticField(#NAME, &S::NAME);
#include "online/sdk/extern_settings.inc"
#undef SETTING
    settings.Static("GetSdkInst", &GameSdkMonoMgr::Instance)
        .Static("IsUseSolarEngine", &S::IsUseSolarEngine)
        .Static("IsUseThinkingData", &S::IsUseThinkingData)
        .Static("IsUseAdjust", &S::IsUseAdjust)
        .Static("IsUseGooglePay", &S::IsUseGooglePay)
        .Static("IsUseGoogleLogin", &S::IsUseGoogleLogin)
        .Static("IsUseFirebase", &S::IsUseFirebase)
        .Static("IsUseUniWebView", &S::IsUseUniWebView)
        .Static("IsUseAppleGameKit", &S::IsUseAppleGameKit)
        .Static("IsUseGooglePlayPlugins", &S::IsUseGooglePlayPlugins)
        .Static("IsUseJPush", &S::IsUseJPush)
        .Static("IsUseNativeShare", &S::IsUseNativeShare)
        .Static("IsUsePcAdZumazuma", &S::IsUsePcAdZumazuma)
        .Static("IsUsePcAdTencent", &S::IsUsePcAdTencent)
        .Static("IsUsePcAd360", &S::IsUsePcAd360)
        .Static("IsUseGdtAndroidSdk", &S::IsUseGdtAndroidSdk)
        .Static("GetParqGameServerId", &S::GetParqGameServerId)
        .Static("GetParqIsAudit", &S::GetParqIsAudit)
        .Static("GetParqSandbox", &S::GetParqSandbox)
        .Static("GetParqChannel", &S::GetParqChannel)
        .Static("IsZumaPcPayUsable", &S::IsZumaPcPayUsable)
        .Static("GetZumaPcOcWebPayRoleLevel", &S::GetZumaPcOcWebPayRoleLevel)
        .Static("GetZumaPcPayTipUrl", &S::GetZumaPcPayTipUrl);
    using Adjust = MSdkBackSettingAdjust;
    classes.Add<Adjust>("MSdkBackSettingAdjust")
        .StaticField("DontUseCustomKeyLimit", &Adjust::DontUseCustomKeyLimit)
        .StaticField("AppToken", &Adjust::AppToken)
        .StaticField("Environment", &Adjust::Environment)
        .StaticField("LogLevel", &Adjust::LogLevel)
        .StaticField("EventTokenRegister", &Adjust::EventTokenRegister)
        .StaticField("EventTokenLogin", &Adjust::EventTokenLogin)
        .StaticField("EventTokenPaySuccess", &Adjust::EventTokenPaySuccess)
        .StaticField("EventTokenOrder", &Adjust::EventTokenOrder)
        .StaticField("CurrencyType", &Adjust::CurrencyType)
        .StaticField("UseCallbackEvent", &Adjust::UseCallbackEvent)
        .StaticField("UsePartnerEvent", &Adjust::UsePartnerEvent);
}

}  // namespace

void DescribeSdkSettings(ClassRegistry& classes) {
    classes.Include(DescribeSdkRuntimeSetting);
    DescribeSettingsHelper(classes);
    DescribeExternSettings(classes);
    classes.Add<MSdkLog>("MSdkLog")
        .StaticField("LogEnable", &MSdkLog::LogEnable)
        .StaticField("PayLogLevel", &MSdkLog::PayLogLevel)
        .Static(
            "Log", +[](const String& log) { MSdkLog::Log(log); })
        .Static(
            "LogPay", +[](const String& log) { MSdkLog::LogPay(log); });
    classes.Add<MSdkBreakHelper>("MSdkBreakHelper")
        .StaticField("UseBDBreak", &MSdkBreakHelper::UseBDBreak)
        .Static("Break",
                +[](const String& bdid, const String& label, Object* from, const Value& args) {
                    return MSdkBreakHelper::Break(bdid, label, from, args);
                },
                {nullptr, nullptr});
}

}  // namespace rail::online
