#pragma once

#include <string_view>
#include <vector>

#include "core/settings/sdk_runtime_setting.h"
#include "core/util/singletons.h"
#include "engine/platform/native_bridge.h"

// Adapters of attribution, advertising and messaging SDKs that aren't reporters themselves.
namespace rail::online {

// Scripts' calls go to the SDK with their arguments unchanged; analytics_classes.cpp lists them.
class TrackingIO2Helper {
public:
    static bool IsEnabled();
    static void StartInit();
    static String GetDeviceId();                                                  // "nil" while disabled
    static Value Call(std::string_view operation, std::vector<Value> arguments);  // does nothing while disabled
};

// Reports only in the package made for this advertiser. Native errors propagate.
class JuLiangEngineHelper {
public:
    static constexpr std::string_view packageName = "com.tolvan.pirn.toutiaoad";

    static bool Enable();
    static Shared<engine::NativeObject> GetAjcRangersApp();  // both null unless enabled
    static Shared<engine::NativeObject> GetAjcGameReportHelper();

    static void OnEventRegister(const String& channel, bool status);
    static void OnEventLogin(const String& channel, bool status);
    static void OnEventPurchase(const String& type, const String& name, const String& id, std::int32_t num,
                                const String& channel, const String& currency, bool isSuccess, std::int32_t payAmount);
    static void OnEventV3(const String& eventName, const String& jsonStr);

    // For checking the integration by hand.
    static void Test() { OnEventV3("event_test", R"({"test_prop_string":"teststring","test_prop_int":999})"); }
    static void TestRegister() { OnEventRegister("Official", true); }
    static void TestBuy() { OnEventPurchase("gift", "flower", "008", 1, "wechat", "¥", true, 1); }
};

// The native GDT SDK. Its errors are only logged, and reports do nothing until `Init` has succeeded.
class DataReporterGDTAndroidMgr final : public SdkMonoSingleton<DataReporterGDTAndroidMgr> {
public:
    void Init() override;
    void LogAppStartUp() { LogAction("START_APP"); }
    void LogAction(const String& actionType) { Call(GDTAction, "logAction", {actionType}); }
    void ActionUtilsRegister(const String& method, bool success) { Call(ActionUtils, "onRegister", {method, success}); }
    void ActionUtilsLogin(const String& method, bool success) { Call(ActionUtils, "onLogin", {method, success}); }
    void ActionUtilsCreateRole(const String& role) { Call(ActionUtils, "onCreateRole", {role}); }
    void ActionUtilsOrder() {}
    void ActionUtilsPurchase(const String& type, const String& name, const String& id, std::int32_t number,
                             const String& channel, const String& currency, std::int32_t value, bool success) {
        Call(ActionUtils, "onPurchase", {type, name, id, number, channel, currency, value, success});
    }
    static void GameLog(const String& msg);

    String userActionSetId = SdkRuntimeSetting::Get().accounts.gdtUserActionSetId;
    String appSecretKey = SdkRuntimeSetting::Get().accounts.gdtAppSecretKey;

private:
    static void Call(const Shared<engine::NativeObject>& target, std::string_view method, std::vector<Value> arguments);

    Shared<engine::NativeObject> GDTAction, ActionUtils;
};

// Subscribes to push messages once their dependencies are available.
class FirebaseMonoManager final : public engine::Behaviour {
protected:
    void Awake() override;
    void Start() override;
};

}  // namespace rail::online
