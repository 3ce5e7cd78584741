/*
 * Translates the common reporting events into the calls of Adjust, ThinkingData, Firebase and GDT.
 * Adjust events are looked up as tokens and meet in SendEvent, while ThinkingData events are sent
 * by name with a map of properties. The GDT reporter forwards to a shared bridge, and Firebase
 * custom events are checked property by property first. Init comes before the events; for
 * ThinkingData, TrackEnterGame also stores the player id that later events carry.
 */
#include "online/analytics/vendor_reporters.h"

#include <cmath>

#include "base/error/exception.h"
#include "base/text/first_non_empty.h"
#include "base/text/format.h"
#include "base/value/conversion.h"
#include "online/analytics/trackers.h"
#include "online/sdk/extern_settings.h"

namespace rail::online {

namespace {

using AdjustOverrides = MSdkBackSettingAdjust;

constexpr std::string_view adjustSdk = "Adjust";
constexpr std::string_view thinkingDataSdk = "ThinkingData";
// The flags combine to 35, which EnableAutoTrack takes as one number.
constexpr int trackStartEndAndInstall = 1 | 2 | 32;

const MSRuntimeSettingAdjust& AdjustSettings() { return SdkRuntimeSetting::Get().adjustSetting; }

void TrackThinkingData(const String& event, const Value& properties) {
    CallVendor(thinkingDataSdk, "Track", {event, properties});
}

// Truncates, but not the error of the binary fraction: 19.99 is 1999, and 6.999 is 699.
std::int32_t ToHundredths(double amount) {
    // 19.99 * 100 is 1998.9999999999998 in binary and would be cut to 1998. Rounding at six
    // decimals first gives 19990000, and dividing by 1e4 gives 1999. For 6.999 the steps are
    // 6999000, 699.9 and 699.
    const double hundredths = std::trunc(std::round(amount * 1e6) / 1e4);
    // Casting a double outside the range of int32 is undefined, so large amounts become 0:
    // 25000000 would be 2.5e9 hundredths. NaN fails the comparison and becomes 0 too.
    return std::abs(hundredths) < 2e9 ? static_cast<std::int32_t>(hundredths) : 0;
}

DataReporterGDTAndroidMgr& GdtBridge() { return *Ref(DataReporterGDTAndroidMgr::Instance()); }

}  // namespace

bool MSdkDataReporterAdjust::DontUseCustomKeyLimit() const { return AdjustOverrides::DontUseCustomKeyLimit; }

void MSdkDataReporterAdjust::Init(const InitArgs& args) {
    const SdkPatchPoints points = Points("Init", ToValue(args));
    if (points.Before()) return;
    const MSRuntimeSettingAdjust& settings = AdjustSettings();
    const String token = FirstNonEmpty({AdjustOverrides::AppToken, settings.appToken});
    // With no token from the override or the settings, Adjust isn't started and After doesn't run.
    if (token.IsNullOrEmpty()) return;
    // 0 is a real environment, so an override counts as unset only when negative: 0 wins over a
    // setting of 1, while -1 leaves 1 in force.
    const std::int32_t environment =
        AdjustOverrides::Environment >= 0 ? AdjustOverrides::Environment : settings.environment;
    // Here 0 means unset, unlike the environment: an override of 0 with a setting of 3 gives 3.
    const std::int32_t logLevel = AdjustOverrides::LogLevel > 0 ? AdjustOverrides::LogLevel : settings.logLevel;
    const Value config = MapOf({{"appToken", token}, {"environment", environment}});
    // A level of 0 is left out of the map instead of being sent. The const Value still gives
    // access to the collection it refers to, so the key can be added after the map is made.
    if (logLevel != 0) config.GetCollection()->Set("logLevel", logLevel);
    CallVendor(adjustSdk, "start", {config});
    points.After();
}

void MSdkDataReporterAdjust::ApplicationPause(bool pauseStatus) {
    Points("ApplicationPause", pauseStatus).Around([&] {
        CallVendor(adjustSdk, pauseStatus ? "onPause" : "onResume");
    });
}

void MSdkDataReporterAdjust::TrackRegister(const RegisterArgs& args) {
    Points("TrackRegister", ToValue(args)).Around([&] {
        // The event passes two patch points, TrackRegister here and TrackSimpleEvent inside the
        // call. If both tokens are empty, SendEvent drops it.
        TrackSimpleEvent(FirstNonEmpty({AdjustOverrides::EventTokenRegister, AdjustSettings().eventTokenRegister}));
    });
}

void MSdkDataReporterAdjust::TrackLogin(const LoginArgs& args) {
    Points("TrackLogin", ToValue(args)).Around([&] {
        TrackSimpleEvent(FirstNonEmpty({AdjustOverrides::EventTokenLogin, AdjustSettings().eventTokenLogin}));
    });
}

void MSdkDataReporterAdjust::TrackOrder(const OrderArgs& args) {
    const SdkPatchPoints points = Points("TrackOrder", ToValue(args));
    // ReportsOrders is called for its log line as well as its answer; while it is false, After is
    // skipped.
    if (!points.Before() && ReportsOrders()) points.After();  // only a patch sends orders
}

void MSdkDataReporterAdjust::TrackIAP(const PurchaseArgs& args) {
    // A purchase passes the order's patch point too, so a patch of TrackOrder also receives
    // purchase arguments. The checks below short-circuit: if the order's Before returns true, the
    // purchase's isn't asked. The After calls run in the reverse order, inner one first.
    const SdkPatchPoints order = Points("TrackOrder", ToValue(args)), purchase = Points("TrackIAP", ToValue(args));
    if (order.Before() || purchase.Before() || !ReportsOrders()) return;
    TrackRevenueEvent(FirstNonEmpty({AdjustOverrides::EventTokenPaySuccess, AdjustSettings().eventTokenPaySuccess}),
                      static_cast<float>(args.PayAmount),
                      FirstNonEmpty({AdjustOverrides::CurrencyType, args.CurrencyType}));
    purchase.After();
    order.After();
}

void MSdkDataReporterAdjust::TrackSimpleEvent(const String& token) {
    SendEvent(Points("TrackSimpleEvent", token), token, MapOf({}));
}

void MSdkDataReporterAdjust::TrackRevenueEvent(const String& token, float amount, const String& currency) {
    SendEvent(Points("TrackSimpleEvent", ListOf({token, amount, currency})), token,
              MapOf({{"revenue", static_cast<double>(amount)}, {"currency", currency}}));
}

// Takes the same path as TrackPartnerEvent; only the key of the map differs, and it tells the SDK
// who the parameters are for.
void MSdkDataReporterAdjust::TrackCallbackEvent(const String& token, const EventProperties& parameters) {
    SendEvent(Points("TrackCallbackEvent", ListOf({token, parameters})), token,
              MapOf({{"callbackParameters", parameters}}));
}

void MSdkDataReporterAdjust::TrackPartnerEvent(const String& token, const EventProperties& parameters) {
    SendEvent(Points("TrackPartnerEvent", ListOf({token, parameters})), token,
              MapOf({{"partnerParameters", parameters}}));
}

bool MSdkDataReporterAdjust::ReportsOrders() const {
    if (!_isTrackOrder) MSdkLog::Log("[Adjust]TrackOrder Return:_isTrackOrder == false");
    return _isTrackOrder;
}

// The common end of Adjust's events. The caller makes the patch points, so a patch sees the
// caller's operation and arguments. Before is asked ahead of the token check, so a patch can
// handle an event that has no token. After runs only when the event was really passed to the SDK.
void MSdkDataReporterAdjust::SendEvent(const SdkPatchPoints& points, const String& token, const Value& details) {
    if (points.Before() || token.IsNullOrEmpty()) return;
    CallVendor(adjustSdk, "trackEvent", {token, details});
    points.After();
}

void MSdkDataReporterThinkingData::Init(const InitArgs& args) {
    Points("Init", ToValue(args)).Around([&] {
        // Set first, so that the channel and package mark are in place before automatic tracking,
        // turned on last, begins to send events.
        CallVendor(thinkingDataSdk, "SetSuperProperties",
                   {MapOf({{"channel", args.Channel}, {"sub_package_ad_mark", args.SubPackageAdMark}})});
        const Value config = MapOf({{"appId", MSDKExternSetting::GetThinkingDataSettingAppId()},
                                    {"server", MSDKExternSetting::GetThinkingDataSettingServer()}});
        // A mode of 0 is left out of the map, so the SDK gets no mode at all.
        if (const std::int32_t mode = SdkRuntimeSetting::Get().thinkingDataSetting.mode)
            config.GetCollection()->Set("mode", mode);
        CallVendor(thinkingDataSdk, "Init", {config});
        CallVendor(thinkingDataSdk, "EnableAutoTrack", {trackStartEndAndInstall});
    });
}

void MSdkDataReporterThinkingData::TrackRegister(const RegisterArgs& args) {
    // An empty or null type is reported as "default", so the property has text in either case.
    TrackThinkingData("register", MapOf({{"register_type", FirstNonEmpty({args.RegisterType, "default"})}}));
}

// The id comes from the last TrackEnterGame and not from the arguments, so a login reported before
// the player enters the game carries "nil".
void MSdkDataReporterThinkingData::TrackLogin(const LoginArgs&) {
    const String player = FirstNonEmpty({uid, "nil"});
    TrackThinkingData("login", MapOf({{"player_uid", player}}));
    MSdkLog::Log(String("ThinkingData.TrackLogin uid=", player));
}

void MSdkDataReporterThinkingData::TrackLogout() {
    TrackThinkingData("logout", MapOf({{"player_uid", FirstNonEmpty({uid, "nil"})}}));
}

void MSdkDataReporterThinkingData::TrackEnterGame(const EnterGameArgs& args) {
    // Stored before the vendor's Login because later events read it. An empty account is kept as
    // the text "nil", so after this call uid is no longer null.
    uid = FirstNonEmpty({args.AccountId, "nil"});
    CallVendor(thinkingDataSdk, "Login", {uid});
    MSdkLog::Log(String("ThinkingData.TrackEnterGame uid=", uid));
}

// uid is sent without a fallback, so this event relies on TrackEnterGame having run.
void MSdkDataReporterThinkingData::TrackCreateRole(const CreateRoleArgs& args) {
    TrackThinkingData(
        "create_role",
        MapOf({{"player_uid", uid}, {"role_name", args.GameRoleName}, {"role_gender", args.GameRoleGender}}));
}

void MSdkDataReporterThinkingData::TrackOrder(const OrderArgs& args) {
    const SdkPatchPoints points = Points("TrackOrder", ToValue(args));
    if (points.Before()) return;
    // A patch is asked before the flag is, so it can take over orders even while they are turned
    // off. A refused order is logged and skips After.
    if (!_isTrackOrder) return MSdkLog::Log("[ThinkingData]TrackOrder Return:_isTrackOrder == false");
    TrackThinkingData("init_order",
                      MapOf({{"order_id", args.OrderId}, {"pay_fee", args.PayAmount}, {"currency_type", "CNY"}}));
    points.After();
}

void MSdkDataReporterThinkingData::TrackIAP(const PurchaseArgs& args) {
    const SdkPatchPoints points = Points("TrackIAP", ToValue(args));
    if (points.Before()) return;
    if (!_isTrackIAP) return MSdkLog::Log("[ThinkingData]TrackOrder Return:_isTrackIAP == false");
    const Value properties = MapOf({
        {"order_id", args.OrderId},
        {"pay_fee", args.PayAmount},
        {"currency_type", "CNY"},
        {"payment_id", args.ProductId},
        {"payment_name", args.ProductName},
    });
    // Success and failure share the same properties and differ only in the event's name: status 0
    // sends "payment", and 1 or any other sends "payment_fail".
    TrackThinkingData(args.PayStatus == 0 ? "payment" : "payment_fail", properties);
    points.After();
}

void MSdkDataReporterThinkingData::TrackCustom(const CustomArgs& args) {
    TrackThinkingData(args.EventName, args.CustomProperties);
}

void MSdkDataReporterFirebase::Init(const InitArgs&) {
    constexpr std::string_view name = "MSdkFirebase";
    // Looking the object up by name keeps a repeated Init from creating a second one, which would
    // subscribe to messages twice.
    if (engine::GameObject::Find(name) == nullptr) engine::GameObject::Create(name).AddComponent<FirebaseMonoManager>();
}

void MSdkDataReporterFirebase::TrackCustom(const CustomArgs& args) {
    if (!args.CustomProperties) return;
    const auto parameters = MakeShared<ValueMap>();
    args.CustomProperties->Each([&](const Value& name, const Value& value) {
        // A single property of another kind stops the whole event: the text "5" passes, the number
        // 5 throws. Nothing has been sent by then, because LogEvent is called only after the loop
        // has seen each property.
        if (value.Kind() != ValueKind::Text)
            throw InvalidCastException(
                Format("the property {0} of the event {1} must be a string", name, args.EventName));
        parameters->items.emplace_back(name, value);
    });
    // An event whose map is empty isn't sent at all, even if it has a name.
    if (!parameters->items.empty()) CallVendor("FirebaseAnalytics", "LogEvent", {args.EventName, parameters});
}

void MSdkDataReporterGDTAndroid::Init(const InitArgs&) {
    DataReporterGDTAndroidMgr& bridge = GdtBridge();
    // An empty override keeps the value the bridge took from the runtime settings when it was
    // made. Both fields must be set before bridge.Init, which passes them to the SDK.
    bridge.userActionSetId = FirstNonEmpty({MSDKExternSetting::GDTAndUserActionSetId, bridge.userActionSetId});
    bridge.appSecretKey = FirstNonEmpty({MSDKExternSetting::GDTAndAppSecretKey, bridge.appSecretKey});
    bridge.Init();
}

void MSdkDataReporterGDTAndroid::TrackRegister(const RegisterArgs&) { GdtBridge().ActionUtilsRegister(nullptr, true); }

void MSdkDataReporterGDTAndroid::TrackLogin(const LoginArgs& args) {
    GdtBridge().ActionUtilsLogin(args.LoginType, true);
}

void MSdkDataReporterGDTAndroid::TrackCreateRole(const CreateRoleArgs& args) {
    GdtBridge().ActionUtilsCreateRole(args.GameRoleName);
}

void MSdkDataReporterGDTAndroid::TrackIAP(const PurchaseArgs& args) {
    // The amount goes out in hundredths as a whole number, 19.99 as 1999, and the count is fixed
    // at 1. A failed purchase is reported too, with false as its last argument.
    GdtBridge().ActionUtilsPurchase("Good", args.ProductName, args.ProductId, 1, args.PayType, args.CurrencyType,
                                    ToHundredths(args.PayAmount), args.PayStatus == 0);
}

}  // namespace rail::online
