/*
 * Registers the publisher's SDK layer for scripts: its configuration, the records that calls and
 * results carry, the bridge classes, and the two behaviours for native messages and the demo.
 * DescribePublisher is the way in and calls the helpers above it one after another. Scripts can
 * reach the SDKs through the manager objects or through the static calls of SdkHelper and
 * SdkLuaface. Most names carry the prefix "SDKS.", which is part of the name that scripts look up,
 * while the two behaviours go without it.
 */
#include "online/publisher/publisher_classes.h"

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "online/publisher/demo_zumazuma.h"
#include "online/publisher/gsc_callback_listerner.h"
#include "online/publisher/sdk_helper.h"

namespace rail::online {

namespace {

// Only a name for scripts.
struct SdkLuaface {};

// The section types are registered before SdksConfig, which holds them as fields.
void DescribeSdksConfig(ClassRegistry& classes) {
    using Zumazuma = SdksConfig::ZumazumaSection;
    using Reyun = SdksConfig::ReyunSection;
    classes.Add<Zumazuma>("SDKS.Zumazuma")
        .Field("merchant_id", &Zumazuma::merchant_id)
        .Field("app_id", &Zumazuma::app_id)
        .Field("server_id", &Zumazuma::server_id)
        .Field("server_name", &Zumazuma::server_name)
        .Field("app_key", &Zumazuma::app_key)
        .Field("sandboxKey", &Zumazuma::sandboxKey);
    classes.Add<SdksConfig::KeySection>("SDKS.KeySection").Field("Key", &SdksConfig::KeySection::Key);
    classes.Add<Reyun>("SDKS.Reyun")
        .Field("appKeyAndroid", &Reyun::appKeyAndroid)
        .Field("appKeyIos", &Reyun::appKeyIos)
        .Field("userCode", &Reyun::userCode)
        .Field("isDebugModel", &Reyun::isDebugModel)
        .Field("logEnabled", &Reyun::logEnabled)
        .Field("isGDPRArea", &Reyun::isGDPRArea);
    // The base engine::Asset marks this as an engine asset. The field strings follow the members
    // in spelling and case, so "reyun" stays in lower case beside its capitalised neighbours.
    classes.Add<SdksConfig, engine::Asset>("SDKS.SdksConfig")
        .Field("Zumazuma", &SdksConfig::Zumazuma)
        .Field("Taptap", &SdksConfig::Taptap)
        .Field("Haoyoukuaibao", &SdksConfig::Haoyoukuaibao)
        .Field("reyun", &SdksConfig::reyun);
}

// Plain data without methods. The first three records describe a role, a zone and an order for the
// SDK, and the ones named for a callback bring results back.
void DescribeBridgeRecords(ClassRegistry& classes) {
    classes.Add<CreateRoleInfo>("SDKS.CreateRoleInfo")
        .Field("roleName", &CreateRoleInfo::roleName)
        .Field("roleId", &CreateRoleInfo::roleId);
    classes.Add<NotifyZoneInfo>("SDKS.NotifyZoneInfo")
        .Field("serverId", &NotifyZoneInfo::serverId)
        .Field("serverName", &NotifyZoneInfo::serverName)
        .Field("roleId", &NotifyZoneInfo::roleId)
        .Field("roleName", &NotifyZoneInfo::roleName);
    // The demo panel computes order_sign from game_money, total_fee and out_trade_no together with
    // a key. An order built that way has to be signed after these three are final, since a later
    // change would no longer match the signature.
    classes.Add<ZumaPayInfo>("SDKS.ZumaPayInfo")
        .Field("total_fee", &ZumaPayInfo::total_fee)
        .Field("game_money", &ZumaPayInfo::game_money)
        .Field("out_trade_no", &ZumaPayInfo::out_trade_no)
        .Field("subject", &ZumaPayInfo::subject)
        .Field("body", &ZumaPayInfo::body)
        .Field("extension_info", &ZumaPayInfo::extension_info)
        .Field("notify_url", &ZumaPayInfo::notify_url)
        .Field("order_sign", &ZumaPayInfo::order_sign);
    // In results from GSCCallbackListerner, status is 0 for success and -1 for every other code.
    // The same holds for the payment and account removal records below.
    classes.Add<InitCallbackInfo>("SDKS.InitCallbackInfo").Field("status", &InitCallbackInfo::status);
    // The uid is text here and reaches the bridge unconverted, whereas the demo panel keeps it as
    // a 32-bit number.
    classes.Add<LoginCallbackInfo>("SDKS.LoginCallbackInfo")
        .Field("status", &LoginCallbackInfo::status)
        .Field("uid", &LoginCallbackInfo::uid)
        .Field("username", &LoginCallbackInfo::username)
        .Field("accessToken", &LoginCallbackInfo::accessToken);
    classes.Add<PayCallbackInfo>("SDKS.PayCallbackInfo").Field("status", &PayCallbackInfo::status);
    classes.Add<AccountUnregisterCallbackInfo>("SDKS.AccountUnregisterCallbackInfo")
        .Field("status", &AccountUnregisterCallbackInfo::status);
}

// No SDK of this build has these.
void IgnoreSdkCall(IThirdSDK&, Rest) {}

// Goes from the interface of a single SDK, through the two manager classes, to the static helper.
void DescribeBridge(ClassRegistry& classes) {
    // The nullptr given with Login is a default argument, so scripts may leave it out. From
    // GetAccountId on, the names share one function that does nothing and takes whatever arguments
    // follow as Rest. It returns nothing, so GetAccountId yields no id. Keeping the names lets
    // shared scripts call them without a check.
    classes.Add<IThirdSDK>("SDKS.IThirdSDK")
        .Method("Login", &IThirdSDK::Login, {nullptr})
        .Method("Logout", &IThirdSDK::Logout)
        .Method("SwitchAccount", &IThirdSDK::SwitchAccount)
        .Method("AccountUnregister", &IThirdSDK::AccountUnregister)
        .Method("CreateRole", &IThirdSDK::CreateRole)
        .Method("NotifyZone", &IThirdSDK::NotifyZone)
        .Method("Pay", &IThirdSDK::Pay)
        .Method("GetUserInfo", &IThirdSDK::GetUserInfo)
        .Method("TrackRegister", &IThirdSDK::TrackRegister)
        .Method("TrackLogin", &IThirdSDK::TrackLogin)
        .Method("TrackEnterGame", &IThirdSDK::TrackEnterGame)
        .Method("TrackOrder", &IThirdSDK::TrackOrder)
        .Method("TrackIAP", &IThirdSDK::TrackIAP)
        .Method("TrackCustom", &IThirdSDK::TrackCustom)
        .Method("GetDistinctId", &IThirdSDK::GetDistinctId)
        .Method("GetAccountId", IgnoreSdkCall)
        .Method("SetGaid", IgnoreSdkCall)
        .Method("SetChannel", IgnoreSdkCall)
        .Method("SetSuperProperties", IgnoreSdkCall)
        .Method("UnsetSuperProperty", IgnoreSdkCall)
        .Method("ClearSuperProperties", IgnoreSdkCall)
        .Method("SetPresetEvent", IgnoreSdkCall);
    // Inst can be null, as the test in ForwardToBridge shows, so a script should not count on a
    // bridge before Create has been called. The SDK objects and the configuration can only be
    // read, while gameSdkCallbackListener can also be assigned. The four On methods are the ones
    // that GSCCallbackListerner calls with native results.
    classes.Add<SDKsManager>("SDKS.SDKsManager")
        .StaticProperty("Inst", &SDKsManager::Inst)
        .Static("Create", &SDKsManager::Create)
        .Field("gameSdkCallbackListener", &SDKsManager::gameSdkCallbackListener)
        .ReadOnlyField("CurChannelSDK", &SDKsManager::CurChannelSDK)
        .ReadOnlyField("CurDataSDK", &SDKsManager::CurDataSDK)
        .ReadOnlyField("sdkConfig", &SDKsManager::sdkConfig)
        .Method("OnInit", &SDKsManager::OnInit)
        .Method("OnLogin", &SDKsManager::OnLogin)
        .Method("OnPay", &SDKsManager::OnPay)
        .Method("OnAccountUnregister", &SDKsManager::OnAccountUnregister);
    // Init called without an argument chooses Zumazuma. The default is cast because it is handed
    // over as a plain number and not as a value of the enumeration.
    classes.Add<GameSdkMgr>("SDKS.GameSdkMgr")
        .StaticProperty("Inst", &GameSdkMgr::Inst)
        .Property("ChannelSdk", &GameSdkMgr::ChannelSdk)
        .Property("DataSdk", &GameSdkMgr::DataSdk)
        .Method("Init", &GameSdkMgr::Init, {static_cast<std::int32_t>(EChannelSdkType::Zumazuma)})
        .Method("InitChannelSdk", &GameSdkMgr::InitChannelSdk);
    // The property ChannelSdk and the method GetChannelSdk run the same function, so both
    // spellings give the same answer. The data SDK has only the method form here.
    classes.Add<SdkHelper>("SDKS.SdkHelper")
        .StaticProperty("ChannelSdk", &SdkHelper::GetChannelSdk)
        .Static("GetChannelSdk", &SdkHelper::GetChannelSdk)
        .Static("HasChannelSdk", &SdkHelper::HasChannelSdk)
        .Static("ChannelInit", &SdkHelper::ChannelInit)
        .Static("ChannelLogin", &SdkHelper::ChannelLogin)
        .Static("ChannelLogout", &SdkHelper::ChannelLogout)
        .Static("ChannelSwitchAccount", &SdkHelper::ChannelSwitchAccount)
        .Static("AccountUnregister", &SdkHelper::AccountUnregister)
        .Static("ChannelGetUserInfo", &SdkHelper::ChannelGetUserInfo)
        .Static("ChannelPay", &SdkHelper::ChannelPay)
        .Static("NotifyZone", &SdkHelper::NotifyZone)
        .Static("CreateRole", &SdkHelper::CreateRole)
        .Static("GetDataSdk", &SdkHelper::GetDataSdk)
        .Static("HasDataSdk", &SdkHelper::HasDataSdk)
        .Static("GetDistinctId", &SdkHelper::GetDistinctId)
        .Static("TrackRegister", &SdkHelper::TrackRegister)
        .Static("TrackLogin", &SdkHelper::TrackLogin)
        .Static("TrackIAP", &SdkHelper::TrackIAP)
        .Static("TrackOrder", &SdkHelper::TrackOrder)
        .Static("TrackCustom", &SdkHelper::TrackCustom);
}

}  // namespace

// The engine's types go in first, because SdksConfig and the two behaviours below name engine
// classes as their bases.
void DescribePublisher(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    DescribeSdksConfig(classes);
    classes.AddEnumeration<EChannelSdkType>("SDKS.EChannelSdkType",
                                            {{"Default", EChannelSdkType::Default},
                                             {"Zumazuma", EChannelSdkType::Zumazuma},
                                             {"Taptap", EChannelSdkType::Taptap},
                                             {"Haoyoukuaibao", EChannelSdkType::Haoyoukuaibao}});
    classes.AddEnumeration<EDataSDKType>("SDKS.EDataSDKType", {{"Solar", EDataSDKType::Solar}});
    DescribeBridgeRecords(classes);
    DescribeBridge(classes);
    // Scripts pass the attributes first, but the records take type, status and attributes, so the
    // two lambdas reorder them. Take care when editing: type and status are both strings, and
    // swapping them would still compile. TrackCustom needs no reordering and is registered
    // directly.
    classes.Add<SdkLuaface>("SDKS.SdkLuaface")
        .Static(
            "TrackRegister",
            +[](const EventProperties& attributes, const String& type, const String& status) {
                SdkHelper::TrackRegister({type, status, attributes});
            })
        .Static(
            "TrackLogin",
            +[](const EventProperties& attributes, const String& type, const String& status) {
                SdkHelper::TrackLogin({type, status, attributes});
            })
        .Static("TrackCustom", &SdkHelper::TrackCustom);
    classes.Add<SdkLog>("SDKS.SdkLog")
        .Static("SetIsLog", &SdkLog::SetIsLog)
        .Static("i", &SdkLog::i)
        .Static("w", &SdkLog::w)
        .Static("e", &SdkLog::e);
    // Only the entry for messages is registered. Ensure is left out, so creating the receiver
    // object is up to C++ code.
    classes.Add<GSCCallbackListerner, engine::Behaviour>("GSCCallbackListerner")
        .Method("OnGSCSdkCallback", &GSCCallbackListerner::OnGSCSdkCallback);
    // The static fields are shared by all panels and are partly written by the native result
    // handlers: a successful init sets isInit, and a successful login sets uid and username. Of
    // the state that belongs to one panel, scripts see paymoney but not isPaying.
    classes.Add<DemoZumazuma, engine::Behaviour>("DemoZumazuma")
        .StaticField("isInit", &DemoZumazuma::isInit)
        .StaticField("uid", &DemoZumazuma::uid)
        .StaticField("accesskey", &DemoZumazuma::accesskey)
        .StaticField("username", &DemoZumazuma::username)
        .Field("paymoney", &DemoZumazuma::paymoney)
        .Method("init", &DemoZumazuma::init);
}

}  // namespace rail::online
