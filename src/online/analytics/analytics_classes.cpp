/*
 * Enters the analytics reporters, their argument records and the static tracking helpers in a
 * ClassRegistry, with their names, members and bases. DescribeAnalytics is the way in: it includes
 * the engine's classes, then runs one helper each for records, reporters and trackers. The strings
 * are the registered names and are independent of the C++ identifiers, so renaming one side leaves
 * the other unchanged. Most TrackingIO entries have no handwritten function behind them: the
 * CallTrackingIO template makes one from an operation name and a list of argument types.
 */
#include "online/analytics/analytics_classes.h"

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "online/analytics/pc_ad_reporters.h"
#include "online/analytics/solar_engine.h"
#include "online/analytics/trackers.h"
#include "online/analytics/vendor_reporters.h"

namespace rail::online {

namespace {

// A string literal as a template argument.
template <std::size_t size>
struct OperationName {
    // Not being explicit, this constructor lets a bare literal stand in a template argument list.
    // `size` is deduced and counts the closing zero, so "init" gives 5, and copying all five
    // characters leaves `text` a complete C string.
    constexpr OperationName(const char (&literal)[size]) {
        for (std::size_t i = 0; i < size; ++i) text[i] = literal[i];
    }
    // This must stay public: a class can be the type of a template argument only if its data
    // members are public and not mutable.
    char text[size] = {};
};

// Each combination of name and argument types becomes a separate function with a fixed signature,
// whose address can be registered like any other. The types are spelled out at each use because
// taking an address gives the compiler no arguments to deduce them from.
template <OperationName operation, class... Arguments>
void CallTrackingIO(Arguments... arguments) {
    // Each argument is wrapped in a Value and keeps its place, so the "register" function passes
    // on a list of two. `operation.text` lives in a template parameter object with static storage,
    // so the pointer stays valid after the call returns.
    TrackingIO2Helper::Call(operation.text, {Value(arguments)...});
}

// Covers one record for each reporter call that takes data; TrackLogout and ApplicationPause have
// none. Members are bound by pointer, so a field added to a struct also needs a line here before
// the registry knows of it.
void DescribeReporterEvents(ClassRegistry& classes) {
    using Init = MSdkDataReporterArgsInit;
    // The argument of AMSdkDataReporter::Init, which DescribeReporters does not list among the
    // registered methods.
    classes.Add<Init>("MSdkDataReporterArgsInit")
        .Field("Channel", &Init::Channel)
        .Field("SubPackageAdMark", &Init::SubPackageAdMark);
    using Register = MSdkDataReporterArgsTrackRegister;
    // Both the type and the status are Strings here, so neither is limited to a fixed set of
    // values.
    classes.Add<Register>("MSdkDataReporterArgsTrackRegister")
        .Field("RegisterType", &Register::RegisterType)
        .Field("RegisterStatus", &Register::RegisterStatus)
        .Field("CustomProperties", &Register::CustomProperties);
    using Login = MSdkDataReporterArgsTrackLogin;
    classes.Add<Login>("MSdkDataReporterArgsTrackLogin")
        .Field("LoginType", &Login::LoginType)
        .Field("LoginStatus", &Login::LoginStatus)
        .Field("CustomProperties", &Login::CustomProperties);
    using Order = MSdkDataReporterArgsTrackOrder;
    // Status is text here, while the purchase record keeps a number in PayStatus.
    classes.Add<Order>("MSdkDataReporterArgsTrackOrder")
        .Field("OrderId", &Order::OrderId)
        .Field("ProductId", &Order::ProductId)
        .Field("PayAmount", &Order::PayAmount)
        .Field("CurrencyType", &Order::CurrencyType)
        .Field("PayType", &Order::PayType)
        .Field("Status", &Order::Status)
        .Field("CustomProperties", &Order::CustomProperties);
    using Purchase = MSdkDataReporterArgsTrackIAP;
    // PayStatus and FailReason belong together: 0 in the first means success. ProductNum is an
    // integer, whereas PayAmount is a double.
    classes.Add<Purchase>("MSdkDataReporterArgsTrackIAP")
        .Field("OrderId", &Purchase::OrderId)
        .Field("PayAmount", &Purchase::PayAmount)
        .Field("CurrencyType", &Purchase::CurrencyType)
        .Field("PayType", &Purchase::PayType)
        .Field("ProductId", &Purchase::ProductId)
        .Field("ProductName", &Purchase::ProductName)
        .Field("ProductNum", &Purchase::ProductNum)
        .Field("PayStatus", &Purchase::PayStatus)
        .Field("FailReason", &Purchase::FailReason)
        .Field("CustomProperties", &Purchase::CustomProperties);
    using EnterGame = MSdkDataReporterArgsTrackEnterGame;
    // RoleLevel and RoleBalance are Strings like the other fields, not numbers.
    classes.Add<EnterGame>("MSdkDataReporterArgsTrackEnterGame")
        .Field("AccountId", &EnterGame::AccountId)
        .Field("RoleID", &EnterGame::RoleID)
        .Field("RoleName", &EnterGame::RoleName)
        .Field("RoleGender", &EnterGame::RoleGender)
        .Field("RoleLevel", &EnterGame::RoleLevel)
        .Field("RoleBalance", &EnterGame::RoleBalance);
    using CreateRole = MSdkDataReporterArgsTrackCreateRole;
    // The names here begin with GameRole, unlike RoleID and RoleName in the neighbouring role
    // records, so code that fills one record can't be reused unchanged for another.
    classes.Add<CreateRole>("MSdkDataReporterArgsTrackCreateRole")
        .Field("GameRoleID", &CreateRole::GameRoleID)
        .Field("GameRoleName", &CreateRole::GameRoleName)
        .Field("GameRoleGender", &CreateRole::GameRoleGender);
    using UpdateRole = MSdkDataReporterArgsTrackUpdateRole;
    // Has the fields of the enter-game record except AccountId.
    classes.Add<UpdateRole>("MSdkDataReporterArgsTrackUpdateRole")
        .Field("RoleID", &UpdateRole::RoleID)
        .Field("RoleName", &UpdateRole::RoleName)
        .Field("RoleGender", &UpdateRole::RoleGender)
        .Field("RoleLevel", &UpdateRole::RoleLevel)
        .Field("RoleBalance", &UpdateRole::RoleBalance);
    using Custom = MSdkDataReporterArgsTrackCustom;
    // EventName is also the key that TryTrackCustom looks up in the deny and allow lists.
    classes.Add<Custom>("MSdkDataReporterArgsTrackCustom")
        .Field("EventName", &Custom::EventName)
        .Field("CustomProperties", &Custom::CustomProperties);
}

// The abstract base comes first and each concrete reporter names it as its base, so the shared
// members are listed once and a reporter adds only its own.
void DescribeReporters(ClassRegistry& classes) {
    using Reporter = AMSdkDataReporter;
    // Pointers to virtual members still dispatch on the object, so a call through the base's
    // TrackLogin entry reaches the reporter's override. The Track methods send without consulting
    // the lists; the TryTrack ones check them first. The two properties are bound to getters
    // alone.
    classes.Add<Reporter>("AMSdkDataReporter")
        .Property("Flag", &Reporter::Flag)
        .Property("DontUseCustomKeyLimit", &Reporter::DontUseCustomKeyLimit)
        .Method("IsFlagEqual", &Reporter::IsFlagEqual)
        .Method("IsDontTrack", &Reporter::IsDontTrack)
        .Method("ContainCustomEventKey", &Reporter::ContainCustomEventKey)
        .Method("SetDontTrackEventDict", &Reporter::SetDontTrackEventDict)
        .Method("SetCustomEventDict", &Reporter::SetCustomEventDict)
        .Method("TrackRegister", &Reporter::TrackRegister)
        .Method("TrackLogin", &Reporter::TrackLogin)
        .Method("TrackLogout", &Reporter::TrackLogout)
        .Method("TrackEnterGame", &Reporter::TrackEnterGame)
        .Method("TrackCreateRole", &Reporter::TrackCreateRole)
        .Method("TrackUpdateRole", &Reporter::TrackUpdateRole)
        .Method("TrackOrder", &Reporter::TrackOrder)
        .Method("TrackIAP", &Reporter::TrackIAP)
        .Method("TrackCustom", &Reporter::TrackCustom)
        .Method("TryTrackRegister", &Reporter::TryTrackRegister)
        .Method("TryTrackLogin", &Reporter::TryTrackLogin)
        .Method("TryTrackLogout", &Reporter::TryTrackLogout)
        .Method("TryTrackEnterGame", &Reporter::TryTrackEnterGame)
        .Method("TryTrackCreateRole", &Reporter::TryTrackCreateRole)
        .Method("TryTrackUpdateRole", &Reporter::TryTrackUpdateRole)
        .Method("TryTrackOrder", &Reporter::TryTrackOrder)
        .Method("TryTrackIAP", &Reporter::TryTrackIAP)
        .Method("TryTrackCustom", &Reporter::TryTrackCustom);
    using Adjust = MSdkDataReporterAdjust;
    // The four extra methods are specific to this reporter and have no TryTrack counterpart, so
    // the base's list checks don't come before them.
    classes.Add<Adjust, Reporter>("MSdkDataReporterAdjust")
        .Field("_isTrackOrder", &Adjust::_isTrackOrder)
        .Method("TrackSimpleEvent", &Adjust::TrackSimpleEvent)
        .Method("TrackRevenueEvent", &Adjust::TrackRevenueEvent)
        .Method("TrackCallbackEvent", &Adjust::TrackCallbackEvent)
        .Method("TrackPartnerEvent", &Adjust::TrackPartnerEvent);
    using Thinking = MSdkDataReporterThinkingData;
    // Both fields are registered with their leading underscore, which is therefore part of the
    // name to look up.
    classes.Add<Thinking, Reporter>("MSdkDataReporterThinkingData")
        .Field("_isTrackOrder", &Thinking::_isTrackOrder)
        .Field("_isTrackIAP", &Thinking::_isTrackIAP);
    // PreInit is an entry of its own, apart from the virtual Init that the reporters share.
    classes.Add<SolarEngineReporter, Reporter>("SolarEngineReporter")
        .Method("GetAppKey", &SolarEngineReporter::GetAppKey)
        .Method("PreInit", &SolarEngineReporter::PreInit);
    // Only the name and base are needed, as this reporter is used through the base's entries.
    classes.Add<MSdkDataReporterFirebase, Reporter>("MSdkDataReporterFirebase");
    classes.Add<MSdkDataReporterGDTAndroid, Reporter>("MSdkDataReporterGDTAndroid");
    using Ad360 = MSdkDataReporterPcAd360;
    // ClickId and Industry are filled in from the reply to Init, and UpdateData refuses to send
    // while either is empty. Nothing in the class calls TrackAppActivation itself, so the
    // activation is reported only when a caller asks for it through this entry.
    classes.Add<Ad360, Reporter>("MSdkDataReporterPcAd360")
        .Field("ClickId", &Ad360::ClickId)
        .Field("Industry", &Ad360::Industry)
        .Method("TrackAppActivation", &Ad360::TrackAppActivation)
        .Method("UpdateData", &Ad360::UpdateData)
        .Method("MakeJsonStr", &Ad360::MakeJsonStr);
    using Publisher = MSdkDataReporterPcAdZumazuma;
    // OnRecvTrackId does more than store the identifier: it goes on to TrackAppFirstActive, so
    // calling it can send the activation report.
    classes.Add<Publisher, Reporter>("MSdkDataReporterPcAdZumazuma")
        .Field("TrackId", &Publisher::TrackId)
        .Method("IsEnable", &Publisher::IsEnable)
        .Method("TrackAppFirstActive", &Publisher::TrackAppFirstActive)
        .Method("TrackFormSubmit", &Publisher::TrackFormSubmit)
        .Method("OnRecvTrackId", &Publisher::OnRecvTrackId);
    using Tencent = MSdkDataReporterPcAdTencent;
    // AccessToken is only the fallback; MakeReportURL prefers a token from the settings.
    // SimpleTrack takes the platform's action name, such as "REGISTER", and does nothing if the
    // reporter is switched off.
    classes.Add<Tencent, Reporter>("MSdkDataReporterPcAdTencent")
        .Field("AccessToken", &Tencent::AccessToken)
        .Method("IsEnable", &Tencent::IsEnable)
        .Method("TrackAppFirstActive", &Tencent::TrackAppFirstActive)
        .Method("SimpleTrack", &Tencent::SimpleTrack)
        .Method("OnReceive", &Tencent::OnReceive)
        .Method("MakeReportURL", &Tencent::MakeReportURL)
        .Method("MakeReportJsonContent", &Tencent::MakeReportJsonContent);
}

// Static entries need no object, so they serve as plain functions grouped under a class name. The
// exception is DataReporterGDTAndroidMgr, whose work goes through an instance.
void DescribeTrackers(ClassRegistry& classes) {
    using Params = EventProperties;
    // The registered name differs from that of the C++ class. Operation names are handed to
    // TrackingIO2Helper::Call exactly as written, including the triple "l" in the two callback
    // setters, so a spelling changed here must change on the receiving side too. SetASAEnable
    // accepts its flag and does nothing; the unary plus turns the lambda into an ordinary function
    // pointer.
    classes.Add<TrackingIO2Helper>("TrackingIO2Luaface")
        .Static("GetDeviceId", &TrackingIO2Helper::GetDeviceId)
        .Static("PreInit", CallTrackingIO<"preInit", String>)
        .Static("SetPrintLog", CallTrackingIO<"setPrintLog", bool>)
        .Static("Init", CallTrackingIO<"init", String, String, String, String, Params, Params>,
                {nullptr, nullptr, nullptr, nullptr})
        .Static("Register", CallTrackingIO<"register", String, Params>, {nullptr})
        .Static("Login", CallTrackingIO<"login", String, String, Params>, {nullptr})
        .Static("Setryzf", CallTrackingIO<"setryzf", String, String, String, float, Params>, {nullptr})
        .Static("SetEvent", CallTrackingIO<"setEvent", String, Params>, {nullptr})
        .Static("SetDD", CallTrackingIO<"setDD", String, String, float, Params>, {nullptr})
        .Static("SetTrackAdShow", CallTrackingIO<"setTrackAdShow", String, String, Value, Params>, {nullptr})
        .Static("SetTrackAdClick", CallTrackingIO<"setTrackAdClick", String, String, Params>, {nullptr})
        .Static("SetTrackAppDuration", CallTrackingIO<"setTrackAppDuration", std::int64_t, Params>, {nullptr})
        .Static("SetTrackViewDuration", CallTrackingIO<"setTrackViewDuration", String, std::int64_t, Params>, {nullptr})
        .Static("SetAttributionCalllbackDelegate", CallTrackingIO<"setAttributionCalllbackDelegate", Shared<Callable>>)
        .Static("SetDeferredDeeplinkCalllbackDelegate",
                CallTrackingIO<"setDeferredDeeplinkCalllbackDelegate", Shared<Callable>>)
        .Static(
            "SetASAEnable", +[](bool) {});
    // Like the tracking helper above, this is registered under a name other than its C++ one.
    classes.Add<JuLiangEngineHelper>("JuLiangEngineLuaface")
        .Static("OnEventRegister", &JuLiangEngineHelper::OnEventRegister)
        .Static("OnEventLogin", &JuLiangEngineHelper::OnEventLogin)
        .Static("OnEventPurchase", &JuLiangEngineHelper::OnEventPurchase)
        .Static("OnEventV3", &JuLiangEngineHelper::OnEventV3);
    using Gdt = DataReporterGDTAndroidMgr;
    // This is an engine behaviour, so its methods run on an object, which callers get from the
    // static Instance property. GameLog is static and works without one.
    classes.Add<Gdt, engine::Behaviour>("DataReporterGDTAndroidMgr")
        .StaticProperty("Instance", &Gdt::Instance)
        .Field("userActionSetId", &Gdt::userActionSetId)
        .Field("appSecretKey", &Gdt::appSecretKey)
        .Method("Init", &Gdt::Init)
        .Method("LogAppStartUp", &Gdt::LogAppStartUp)
        .Method("LogAction", &Gdt::LogAction)
        .Method("ActionUtilsRegister", &Gdt::ActionUtilsRegister)
        .Method("ActionUtilsLogin", &Gdt::ActionUtilsLogin)
        .Method("ActionUtilsCreateRole", &Gdt::ActionUtilsCreateRole)
        .Method("ActionUtilsOrder", &Gdt::ActionUtilsOrder)
        .Method("ActionUtilsPurchase", &Gdt::ActionUtilsPurchase)
        .Static("GameLog", &Gdt::GameLog);
    // No members are listed, so the registry learns just the name and that it is a behaviour.
    classes.Add<FirebaseMonoManager, engine::Behaviour>("FirebaseMonoManager");
}

}  // namespace

void DescribeAnalytics(ClassRegistry& classes) {
    // The engine's classes come in ahead of DescribeTrackers, which names engine::Behaviour as a
    // base twice.
    classes.Include(engine::DescribeEngine);
    // The records are entered before the reporters whose methods take them as arguments.
    DescribeReporterEvents(classes);
    DescribeReporters(classes);
    DescribeTrackers(classes);
}

}  // namespace rail::online
