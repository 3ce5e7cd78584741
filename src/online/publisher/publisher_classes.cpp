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
    classes.Add<SdksConfig, engine::Asset>("SDKS.SdksConfig")
        .Field("Zumazuma", &SdksConfig::Zumazuma)
        .Field("Taptap", &SdksConfig::Taptap)
        .Field("Haoyoukuaibao", &SdksConfig::Haoyoukuaibao)
        .Field("reyun", &SdksConfig::reyun);
}

}  // namespace

void DescribePublisher(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    DescribeSdksConfig(classes);
    classes.AddEnumeration<EChannelSdkType>("SDKS.EChannelSdkType",
                                            {{"Default", EChannelSdkType::Default},
                                             {"Zumazuma", EChannelSdkType::Zumazuma},
                                             {"Taptap", EChannelSdkType::Taptap},
                                             {"Haoyoukuaibao", EChannelSdkType::Haoyoukuaibao}});
    classes.Add<LoginCallbackInfo>("SDKS.LoginCallbackInfo")
        .Field("status", &LoginCallbackInfo::status)
        .Field("uid", &LoginCallbackInfo::uid)
        .Field("username", &LoginCallbackInfo::username)
        .Field("accessToken", &LoginCallbackInfo::accessToken);
    classes.Add<AccountUnregisterCallbackInfo>("SDKS.AccountUnregisterCallbackInfo")
        .Field("status", &AccountUnregisterCallbackInfo::status);
    classes.Add<GameSdkMgr>("SDKS.GameSdkMgr")
        .StaticProperty("Inst", &GameSdkMgr::Inst)
        .Method("Init", &GameSdkMgr::Init, {static_cast<std::int32_t>(EChannelSdkType::Zumazuma)})
        .Method("InitChannelSdk", &GameSdkMgr::InitChannelSdk);
    classes.Add<SdkHelper>("SDKS.SdkHelper")
        .Static("HasChannelSdk", &SdkHelper::HasChannelSdk)
        .Static("ChannelInit", &SdkHelper::ChannelInit)
        .Static("ChannelLogin", &SdkHelper::ChannelLogin)
        .Static("ChannelLogout", &SdkHelper::ChannelLogout)
        .Static("ChannelSwitchAccount", &SdkHelper::ChannelSwitchAccount)
        .Static("AccountUnregister", &SdkHelper::AccountUnregister)
        .Static("ChannelGetUserInfo", &SdkHelper::ChannelGetUserInfo)
        .Static("HasDataSdk", &SdkHelper::HasDataSdk)
        .Static("GetDistinctId", &SdkHelper::GetDistinctId);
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
    classes.Add<GSCCallbackListerner, engine::Behaviour>("GSCCallbackListerner")
        .Method("OnGSCSdkCallback", &GSCCallbackListerner::OnGSCSdkCallback);
    classes.Add<DemoZumazuma, engine::Behaviour>("DemoZumazuma")
        .StaticField("isInit", &DemoZumazuma::isInit)
        .StaticField("uid", &DemoZumazuma::uid)
        .StaticField("accesskey", &DemoZumazuma::accesskey)
        .StaticField("username", &DemoZumazuma::username)
        .Field("paymoney", &DemoZumazuma::paymoney)
        .Method("init", &DemoZumazuma::init);
}

}  // namespace rail::online
