#pragma once

#include <cstdint>

#include "base/containers/ordered_map.h"
#include "base/value/value.h"
#include "engine/assets/asset.h"

namespace rail {

class ClassRegistry;

struct MSRuntimeSettingSolarEngine {
    String userCode, appKeyIOS, appKeyAndroid;
    bool isGDPRArea = false, isDebugModel = false, logEnabled = false;
};

struct MSRuntimeSettingThinkingData {
    String appID = "", server = "";
    std::int32_t mode = 0;  // 0 normal, 1 debug, 2 debug only
};

struct MSRuntimeSettingAdjust {
    String appToken;
    std::int32_t environment = 0;  // 0 sandbox, 1 production
    std::int32_t logLevel = 0;     // 1 verbose to 7 silent; 0 keeps the SDK's own
    String eventTokenRegister, eventTokenLogin, eventTokenOrder, eventTokenPaySuccess;
};

struct MSRuntimeSettingGooglePay {
    std::int32_t logLevel = 0;
};

struct MSRuntimeSettingGoogleLogin {
    String WebClientId = "";
};

struct MSRuntimeSettingParq {
    std::int32_t gameServerId = 1;
    String channel = "";
    std::int32_t isAudit = 0, sandbox = 0;
};

struct MSRuntimeSettingWendrel {
    String gameServerId = "", appId = "";
};

// The deployment's keys and addresses at services that have no record of their own.
struct SdkAccounts {
    String trackingIOAppKey;
    String gdtUserActionSetId, gdtAppSecretKey;
    String wxAppId, wxPartnerId;
    String wendrelAppKey;
    String xokApiToken;
    String zumazumaTrackIdUrl, zumazumaReportUrl;
    String testPanelSigningKey;
};

// Which platform services a build uses, and with which keys: the resource "SdkAssets/SdkRuntimeSetting". The initial
// values apply when a build has none.
class SdkRuntimeSetting final : public engine::Asset {
public:
    String settingName;
    String region = "CN";
    String channelFlag;
    String serverPlatformFlag = "";
    String defaultPayType = "";
    bool useSdkInPC = false;
    bool useCnTracking = true, useRangesAppTrack = true, useTrackingIO = true;
    bool useSolarEngine = false, useThinkingData = false, useAdjust = false, useFirebase = false;
    bool useGooglePay = false, useGoogleLogin = false, useGooglePlayPlugins = false;
    bool useUniWebView = false, useNativeShare = false, useJPush = false, useAppleGameKit = false;
    MSRuntimeSettingSolarEngine solarEngineSetting;
    MSRuntimeSettingThinkingData thinkingDataSetting;
    MSRuntimeSettingAdjust adjustSetting;
    MSRuntimeSettingGooglePay googlePaySetting;
    MSRuntimeSettingGoogleLogin googleLoginSetting;
    MSRuntimeSettingParq parqSetting;
    MSRuntimeSettingWendrel wendrelSetting;
    SdkAccounts accounts;
    OrderedMap<String, Value> externSettings;  // initial values of `MSDKExternSetting` fields, by name

    static SdkRuntimeSetting* Find();       // null if the build has none
    static const SdkRuntimeSetting& Get();  // the build's, or else the initial values
};

void DescribeSdkRuntimeSetting(ClassRegistry& classes);

}  // namespace rail
