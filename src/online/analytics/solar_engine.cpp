/*
 * Sends analytics to the SolarEngine SDK in two layers. The free functions turn typed arguments
 * into named vendor calls through CallVendor and keep no state of their own. The reporter's
 * methods wrap those functions in patch points, so a patch can step in before or after a call.
 * Init goes through pre-initialization, then the channel, then the full start with the runtime
 * settings.
 */
#include "online/analytics/solar_engine.h"

#include "online/sdk/extern_settings.h"

namespace rail::online {

namespace solar_engine {

namespace {

constexpr std::string_view sdk = "SolarEngine";
// Values sent as paystatus. The incoming PayStatus counts 0 as success, so 0 is sent as 1, and any
// other value, such as 3, is sent as 2.
constexpr int paySucceeded = 1, payFailed = 2;

}  // namespace

void PreInit(const String& appKey) { CallVendor(sdk, "preInitSeSdk", {appKey}); }

void Init(const MSRuntimeSettingSolarEngine& settings) {
    // The switches travel together in one map, while the app key and user code are positional, so
    // their order in the call below matters.
    const Value config = MapOf({{"isDebugModel", settings.isDebugModel},
                                {"logEnabled", settings.logEnabled},
                                {"isGDPRArea", settings.isGDPRArea}});
    CallVendor(sdk, "initSeSdk", {settings.appKeyAndroid, settings.userCode, config});
}

void SetChannel(const String& channel) { CallVendor(sdk, "setChannel", {channel}); }
void Login(const String& accountId) { CallVendor(sdk, "login", {accountId}); }
void Logout() { CallVendor(sdk, "logout"); }
String GetDistinctId() { return CallVendor(sdk, "getDistinctId").TextView(); }

void Track(const MSdkDataReporterArgsTrackRegister& event) {
    CallVendor(sdk, "trackRegister",
               {MapOf({{"register_type", event.RegisterType},
                       {"register_status", event.RegisterStatus},
                       {"customProperties", event.CustomProperties}})});
}

void Track(const MSdkDataReporterArgsTrackLogin& event) {
    CallVendor(sdk, "trackLogin",
               {MapOf({{"login_type", event.LoginType},
                       {"login_status", event.LoginStatus},
                       {"customProperties", event.CustomProperties}})});
}

void Track(const MSdkDataReporterArgsTrackOrder& event) {
    const Value attributes = MapOf({
        {"order_id", event.OrderId},
        {"pay_amount", event.PayAmount},
        {"currency_type", event.CurrencyType},
        {"pay_type", event.PayType},
        {"status", event.Status},
        {"customProperties", event.CustomProperties},
    });
    CallVendor(sdk, "trackOrder", {attributes});
}

void Track(const MSdkDataReporterArgsTrackIAP& event) {
    const Value attributes = MapOf({
        {"product_name", event.ProductName},
        {"product_id", event.ProductId},
        {"product_num", event.ProductNum},
        {"currency_type", event.CurrencyType},
        {"order_id", event.OrderId},
        {"fail_reason", event.FailReason},
        {"paystatus", event.PayStatus == 0 ? paySucceeded : payFailed},
        {"pay_type", event.PayType},
        {"pay_amount", event.PayAmount},
        {"customProperties", event.CustomProperties},
    });
    CallVendor(sdk, "trackPurchase", {attributes});
}

void Track(const MSdkDataReporterArgsTrackCustom& event) {
    CallVendor(sdk, "track", {event.EventName, event.CustomProperties});
}

}  // namespace solar_engine

void SolarEngineReporter::Init(const InitArgs& args) {
    // When Before returns true, nothing below runs, After included.
    if (Points("Init").Before()) return;
    // Only 2 turns pre-initialization off; 0 and 1 both run it.
    if (MSDKExternSetting::SolarEnginePreInit != 2) PreInit();
    solar_engine::SetChannel(args.Channel);
    const SdkRuntimeSetting* settings = SdkRuntimeSetting::Find();
    // Without runtime settings the method ends here: the channel has been set, but neither the
    // SDK's start nor After runs.
    if (settings == nullptr) return;
    solar_engine::Init(settings->solarEngineSetting);
    Points("Init").After();
}

void SolarEngineReporter::TrackEnterGame(const EnterGameArgs& args) {
    Points("TrackEnterGame").Around([&] { solar_engine::Login(args.AccountId); });
}

void SolarEngineReporter::TrackCustom(const CustomArgs& args) {
    // Before is asked first, so a patch also sees events without a name. Those are then dropped
    // without a vendor call and without After.
    if (Points("TrackCustom").Before() || args.EventName.IsNullOrEmpty()) return;
    solar_engine::Track(args);
    Points("TrackCustom").After();
}

}  // namespace rail::online
