/*
 * Connects the game to several attribution and messaging SDKs, each behind its own gate.
 * TrackingIO calls pass one check of the settings, RangersApp calls also need a certain package,
 * and GDT calls need the native classes that Init stores. Push messaging waits for a dependency
 * check, whose result is moved to the main queue before the handlers are subscribed.
 */
#include "online/analytics/trackers.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_sdk_const.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/time/main_queue.h"
#include "online/sdk/game_sdk_helper.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

using engine::Log;
using engine::NativeBridge;

namespace {

// The class is fetched anew for each call. When the helper isn't enabled it is null and the event
// is dropped.
void CallRangersApp(std::string_view method, std::vector<Value> arguments) {
    if (const auto app = JuLiangEngineHelper::GetAjcRangersApp()) app->Call(method, std::move(arguments));
}

void SubscribeToPushMessages(const String& dependencyStatus) {
    // Only the exact text Available goes on; any other status is logged as an error and nothing is
    // subscribed.
    if (dependencyStatus != "Available") {
        return Log::Error(Format("Could not resolve all Firebase dependencies: {0}", dependencyStatus));
    }
    using Handler = std::function<void(String)>;
    // Only the arrival of a token is logged, not its value, while messages are logged with their
    // text.
    const Handler onToken = [](const String&) { Log::Info("TokenReceived"); };
    const Handler onMessage = [](const String& message) { Log::Info(Format("MessageReceived: {0}", message)); };
    // Messaging works on the default app, so that has to exist before the handlers are subscribed.
    CallVendor("Firebase", "EnsureDefaultApp");
    CallVendor("FirebaseMessaging", "Subscribe", {ToValue(onToken), ToValue(onMessage)});
}

}  // namespace

bool TrackingIO2Helper::IsEnabled() {
    const std::int32_t setting = GameSetting::Instance().SWSdkTrackingIO;  // unlike other switches, only 2 is off
    // 0 leaves the choice to the runtime settings, and any other value overrides them. With
    // useTrackingIO false, 0 is off but 1 is on; with it true, 2 is still off.
    return setting == 0 ? SdkRuntimeSetting::Get().useTrackingIO : setting != 2;
}

void TrackingIO2Helper::StartInit() {
    Log::Info(IsEnabled() ? "[GameSdkMgr]TrackingIO Init" : "[GameSdkMgr]TrackingIO Not Init");
    const String appKey = SdkRuntimeSetting::Get().accounts.trackingIOAppKey;
    // Both calls pass the check in Call, so while disabled only the log line above is written.
    // preInit has to come before init.
    Call("preInit", {appKey});
    // The vendor's arguments are positional; the four default values at the end hold the places of
    // those not supplied.
    Call("init", {appKey, GameSdkConst::CurChannelIDLower(), {}, {}, {}, {}});
}

String TrackingIO2Helper::GetDeviceId() { return IsEnabled() ? Call("getDeviceId", {}).TextView() : "nil"; }

Value TrackingIO2Helper::Call(std::string_view operation, std::vector<Value> arguments) {
    // A disabled call returns an empty Value. GetDeviceId checks the switch itself so that it can
    // answer "nil" instead.
    return IsEnabled() ? CallVendor("TrackingIO", operation, std::move(arguments)) : Value();
}

bool JuLiangEngineHelper::Enable() {
    // The identifier must match exactly, so the setting alone doesn't turn reporting on in a
    // package with another name.
    return SdkRuntimeSetting::Get().useRangesAppTrack && GameSdkHelper::Identifier() == packageName;
}

Shared<engine::NativeObject> JuLiangEngineHelper::GetAjcRangersApp() {
    if (Enable()) return NativeBridge::GetClass("com.tolvan.pirn.RangersApp");
    Log::Info("[JuLiang Engine]GetAjcRangersApp not enable");
    return nullptr;
}

Shared<engine::NativeObject> JuLiangEngineHelper::GetAjcGameReportHelper() {
    return Enable() ? NativeBridge::GetClass("com.bytedance.applog.game.GameReportHelper") : nullptr;
}

void JuLiangEngineHelper::OnEventRegister(const String& channel, bool status) {
    // Logged ahead of the check for the package, so this line alone doesn't show that the event
    // was sent.
    Log::Info("[JuLiang Engine]OnEventRegister");
    CallRangersApp("onEventRegister", {channel, status});
}

void JuLiangEngineHelper::OnEventLogin(const String& channel, bool status) {
    CallRangersApp("onEventLogin", {channel, status});
}

void JuLiangEngineHelper::OnEventPurchase(const String& type, const String& name, const String& id, std::int32_t num,
                                          const String& channel, const String& currency, bool isSuccess,
                                          std::int32_t payAmount) {
    Log::Info("[JuLiang Engine]OnEventPurchase");
    CallRangersApp("onEventPurchase", {type, name, id, num, channel, currency, isSuccess, payAmount});
}

void JuLiangEngineHelper::OnEventV3(const String& eventName, const String& jsonStr) {
    Log::Info("[JuLiang Engine]OnEventV3");
    CallRangersApp("onEventV3", {eventName, jsonStr});
}

void DataReporterGDTAndroidMgr::Init() {
    HOT_PATCH(DataReporterGDTAndroidMgr, Init);
    try {
        const Value context = NativeBridge::GetClass(playerActivityClass)->Call("getApplicationContext");
        GDTAction = NativeBridge::GetClass("com.qq.gdt.action.GDTAction");
        ActionUtils = NativeBridge::GetClass("com.qq.gdt.action.ActionUtils");
        GDTAction->Call("init", {context, userActionSetId, appSecretKey});
        // init must come first, as it hands over the account's ids.
        GDTAction->Call("start");
        // Reports through GDTAction, so it has to follow the assignment above; with a null handle
        // the action would be dropped without a word.
        LogAppStartUp();
    } catch (const Exception& error) {
        GameLog(error.Message());
    }
}

void DataReporterGDTAndroidMgr::GameLog(const String& msg) { Log::Info(String("[GDP]", msg)); }

void DataReporterGDTAndroidMgr::Call(const Shared<engine::NativeObject>& target, std::string_view method,
                                     std::vector<Value> arguments) {
    try {
        // A null target means Init hasn't stored the class yet, and the report is dropped. Native
        // exceptions end here, so callers needn't guard their reports.
        if (target) target->Call(method, std::move(arguments));
    } catch (const Exception& error) {
        GameLog(error.Message());
    }
}

// A scene change would otherwise destroy the object, and the Firebase reporter's Init, which looks
// for it by name, would create and subscribe another.
void FirebaseMonoManager::Awake() { engine::GameObject::KeepAcrossScenes(Owner()); }

void FirebaseMonoManager::Start() {
    // The SDK may call this on any thread.
    const std::function<void(String)> onChecked = [](const String& status) {
        // The status is captured by copy because the reference may be gone by the time the queue
        // runs the lambda.
        engine::MainQueue::Get().Post([status] { SubscribeToPushMessages(status); });
    };
    CallVendor("Firebase", "CheckAndFixDependencies", {ToValue(onChecked)});
}

}  // namespace rail::online
