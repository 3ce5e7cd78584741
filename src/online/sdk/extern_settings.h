#pragma once

#include <cstdint>

#include "base/text/string.h"
#include "core/settings/sdk_runtime_setting.h"

namespace rail::online {

// 0 leaves the decision to the next layer of settings, 1 is on, anything else is off.
using SdkSwitch = std::int32_t;

constexpr bool IsSwitchedOn(SdkSwitch value, bool whenUnset) { return value == 0 ? whenUnset : value == 1; }

// The SDK settings that scripts may change while the game runs. They override the `SdkRuntimeSetting` asset, and the
// getters combine the two.
class MSDKExternSetting {
public:
#define SETTING(TYPE, NAME, INITIAL) static inline TYPE NAME = INITIAL;
#include "online/sdk/extern_settings.inc"
#undef SETTING

    static void ApplyDeployment();  // sets the fields that the asset's `externSettings` names

    static bool IsUseAdjust() { return IsSwitchedOn(UseAdjust, Asset().useAdjust); }
    static bool IsUseFirebase() { return IsSwitchedOn(UseFirebase, Asset().useFirebase); }
    static bool IsUseGooglePay() { return IsSwitchedOn(UseGooglePay, Asset().useGooglePay); }
    static bool IsUseGoogleLogin() { return IsSwitchedOn(UseGoogleLogin, Asset().useGoogleLogin); }
    static bool IsUseGooglePlayPlugins() { return IsSwitchedOn(UseGooglePlayPlugins, Asset().useGooglePlayPlugins); }
    static bool IsUseUniWebView() { return IsSwitchedOn(UseUniWebView, Asset().useUniWebView); }
    static bool IsUseAppleGameKit() { return IsSwitchedOn(UseAppleGameKit, Asset().useAppleGameKit); }
    static bool IsUseJPush() { return IsSwitchedOn(UseJPush, Asset().useJPush); }
    static bool IsUseNativeShare();  // the facade has this switch

    // The game settings have these switches.
    static bool IsUseCnTracking();
    static bool IsUseSolarEngine();
    static bool IsUseThinkingData();

    // When unset, the package's advertising mark or channel decides.
    static bool IsUsePcAdZumazuma();
    static bool IsUsePcAdTencent();
    static bool IsUsePcAd360();
    static bool IsUseGdtAndroidSdk();

    static String GetThinkingDataSettingAppId();
    static String GetThinkingDataSettingServer();
    static std::int32_t GetParqGameServerId();
    static std::int32_t GetParqIsAudit() { return ParqIsAudit != 0 ? ParqIsAudit - 1 : Asset().parqSetting.isAudit; }
    static std::int32_t GetParqSandbox() { return ParqSandbox != 0 ? ParqSandbox - 1 : Asset().parqSetting.sandbox; }
    static String GetParqChannel();
    static bool IsZumaPcPayUsable() { return ZumaPcPayUsable == 1; }
    static std::int32_t GetZumaPcOcWebPayRoleLevel() { return ZumaPcOcWebPayRoleLevel; }
    static String GetZumaPcPayTipUrl() { return ZumaPcPayTipUrl; }

private:
    static const SdkRuntimeSetting& Asset() { return SdkRuntimeSetting::Get(); }
};

// The same for the asset's `adjustSetting`. Empty strings leave it as it is.
struct MSdkBackSettingAdjust {
    static inline bool DontUseCustomKeyLimit = false;
    static inline String AppToken;
    static inline std::int32_t Environment = -1;  // used unless negative
    static inline std::int32_t LogLevel = 0;      // used if positive
    static inline String EventTokenRegister, EventTokenLogin, EventTokenPaySuccess;
    static inline String CurrencyType;
    // Kept for scripts.
    static inline String EventTokenOrder;
    static inline bool UseCallbackEvent = true, UsePartnerEvent = false;
};

}  // namespace rail::online
