#include "online/sdk/sdk_classes.h"

#include "base/registry/class_builder.h"
#include "core/settings/game_sdk_const.h"
#include "data/describe_data.h"
#include "engine/describe.h"
#include "engine/lua/routine.h"
#include "online/publisher/sdk_helper.h"
#include "online/sdk/channel_wendrel_mgr.h"
#include "online/sdk/game_sdk_helper.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/settings_classes.h"
#include "online/sdk/singleton_call.h"

namespace rail::online {

namespace {

using Facade = GameSdkMonoMgr;

// Only a name for scripts.
struct GameSdkLuaface {};

void DescribeSdkRecords(ClassRegistry& classes) {
    using Login = SdkChannelOnLoginInfo;
    classes.Add<Login>("SdkChannelOnLoginInfo")
        .Field("status", &Login::status)
        .Field("statusCode", &Login::statusCode)
        .Field("originSdkMsg", &Login::originSdkMsg)
        .Field("uid", &Login::uid)
        .Field("username", &Login::username)
        .Field("accessToken", &Login::accessToken)
        .Field("channelCode", &Login::channelCode)
        .Field("signature", &Login::signature)
        .Field("int64Time", &Login::int64Time)
        .Field("channel", &Login::channel)
        .Field("loginType", &Login::loginType);
    classes.Add<MSdkChannelArgsOnPay>("MSdkChannelArgsOnPay")
        .Field("Status", &MSdkChannelArgsOnPay::Status)
        .Field("originSdkResult", &MSdkChannelArgsOnPay::originSdkResult)
        .Field("unAppID", &MSdkChannelArgsOnPay::unAppID)
        .Field("ulOrderID", &MSdkChannelArgsOnPay::ulOrderID);
    classes.Add<MSdkLoginArgsOnLogin>("MSdkLoginArgsOnLogin")
        .Field("Status", &MSdkLoginArgsOnLogin::Status)
        .Field("AccessToken", &MSdkLoginArgsOnLogin::AccessToken)
        .Field("UserName", &MSdkLoginArgsOnLogin::UserName);
}

void DescribeChannels(ClassRegistry& classes) {
    classes.Add<AMSdkChannel>("AMSdkChannel")
        .ReadOnlyField("ThirdSdkListener", &AMSdkChannel::ThirdSdkListener)
        .Method("GetChannelFlag", &AMSdkChannel::GetChannelFlag)
        .Method("GetProductList", &AMSdkChannel::GetProductList)
        .Method("UseChannelDataReport", &AMSdkChannel::UseChannelDataReport);
    classes.Add<MSDKChannelSteam, AMSdkChannel>("MSDKChannelSteam")
        .StaticField("useChannelLogin", &MSDKChannelSteam::useChannelLogin)
        .Method("OnInitialized", &MSDKChannelSteam::OnInitialized)
        .Method("OnLogin", &MSDKChannelSteam::OnLogin)
        .Method("OnPay", &MSDKChannelSteam::OnPay);
    classes.Add<MSdkChannelZumaPC, AMSdkChannel>("MSdkChannelZumaPC")
        .Method("OnLogin", &MSdkChannelZumaPC::IgnoreCallback)
        .Method("OnAnti", &MSdkChannelZumaPC::IgnoreCallback)
        .Method("OnDestroyAccount", &MSdkChannelZumaPC::IgnoreCallback)
        .Method("OnPay", &MSdkChannelZumaPC::IgnoreCallback);
    classes.Add<MSdkChannelXok, AMSdkChannel>("MSdkChannelXok")
        .Field("ApiToken", &MSdkChannelXok::ApiToken)
        .Field("IsSandbox", &MSdkChannelXok::IsSandbox)
        .Method("OnLoginSuccess", &MSdkChannelXok::OnLoginSuccess)
        .Method("OnLoginFail", &MSdkChannelXok::OnLoginFail)
        .Method("OnPaySuccess", &MSdkChannelXok::OnPaySuccess)
        .Method("OnPayFail", &MSdkChannelXok::OnPayFail);
    classes.Add<MSdkChannelHarmony, AMSdkChannel>("MSdkChannelHarmony")
        .Method("OnLogin", &MSdkChannelHarmony::OnLogin)
        .Method("OnPay", &MSdkChannelHarmony::OnPay);
    classes.Add<MSdkChannelParq, AMSdkChannel>("MSdkChannelParq")
        .Method("OnLoginSuccess", &MSdkChannelParq::OnLoginSuccess)
        .Method("OnLogoutCallback", &MSdkChannelParq::OnLogoutCallback)
        .Method("OnBindSuccess", &MSdkChannelParq::OnBindSuccess)
        .Method("OnViewShownChanged", &MSdkChannelParq::OnViewShownChanged)
        .Method("OnPayResult", &MSdkChannelParq::OnPayResult)
        .Method("OnCheckGooglePCOauth", &MSdkChannelParq::OnCheckGooglePCOauth);
    using Wendrel = ChannelWendrelMgr;
    classes.Add<Wendrel, engine::Behaviour>("ChannelWendrelMgr")
        .StaticProperty("Instance", &Wendrel::Instance)
        .StaticProperty("AppId", &Wendrel::AppId)
        .StaticProperty("ServerId", &Wendrel::ServerId)
        .StaticField("UID", &Wendrel::UID)
        .Field("AppKey", &Wendrel::AppKey)
        .Field("Channel", &Wendrel::Channel)
        .Field("LangId", &Wendrel::LangId)
        .Field("_luaFuncPay", &Wendrel::_luaFuncPay)
        .Static("Log", &Wendrel::Log)
        .Method("UserCenter", &Wendrel::UserCenter)
        .Method("QueryWithProducts", &Wendrel::QueryWithProducts)
        .Method("QueryPendingTransaction", &Wendrel::QueryPendingTransaction)
        .Method("OnPaySuccessWendrel", &Wendrel::OnPaySuccessWendrel)
        .Method("OnPayFailOrCancel", &Wendrel::OnPayFailOrCancel);
    classes.Add<GSDKManager, ManagerBase>("GSDKManager");
}

void DescribePlatformServices(ClassRegistry& classes) {
    classes.Add<MSdkAppleGameKitMgr, engine::Behaviour>("MSdkAppleGameKitMgr");
    classes.Add<GpPlayPluginsMgr, engine::Behaviour>("GpPlayPluginsMgr")
        .Field("delayTimeShowReview", &GpPlayPluginsMgr::delayTimeShowReview)
        .Method("ShowTheReview", &GpPlayPluginsMgr::ShowTheReview);
    classes.Add<RateHelper>("RateLuaface")
        .Static("RequestGoogleStoreReview", &RateHelper::RequestGoogleStoreReview)
        .Static("RequestAppleStoreReview", &RateHelper::RequestAppleStoreReview);
    classes.Add<DeepLinkMgr, engine::Behaviour>("DeepLinkMgr")
        .StaticField("Instance", &DeepLinkMgr::Instance)
        .Field("deepLinkURL", &DeepLinkMgr::deepLinkURL)
        .Method("GetDeepLinkUrl", &DeepLinkMgr::GetDeepLinkUrl)
        .Method("ClearDeepLinkUrl", &DeepLinkMgr::ClearDeepLinkUrl);
    classes.Add<GameSdkHelper>("GameSdkHelper")
        .StaticField("IosSdkInitMustAttAgree", &GameSdkHelper::IosSdkInitMustAttAgree)
        .StaticProperty("Identifier", &GameSdkHelper::Identifier)
        .Static("GetDeviceId", &GameSdkHelper::GetDeviceId)
        .Static("TryUseSdkForceUpdatePackage", &GameSdkHelper::TryUseSdkForceUpdatePackage)
        .Static("IsIOSATTOk", &GameSdkHelper::IsIOSATTOk)
        .Static("CallCoroutine", &GameSdkHelper::CallCoroutine)
        .Static("IsString", &GameSdkHelper::IsString)
        .Static("IsIntSeries", &GameSdkHelper::IsIntSeries)
        .Static("IsFloatSeries", &GameSdkHelper::IsFloatSeries)
        .Static("IsNumeric", &GameSdkHelper::IsNumeric)
        .Static(
            "TakeScreenshot", +[](const std::string& pictureName) {
                return MakeShared<engine::PendingRoutine>(GameSdkHelper::TakeScreenshot(pictureName));
            });
}

// What scripts and patches need beyond `GameSdkLuaface`.
void DescribeFacade(ClassRegistry& classes) {
    classes.Add<Facade, engine::Behaviour>("GameSdkMonoMgr")
        .StaticProperty("Instance", &Facade::Instance)
        .Property(
            "MSdkChannel", +[](const Facade& sdk) { return sdk.MSdkChannel; })
        .Field("swUseShare", &Facade::swUseShare)
        .Field("swShareSubject", &Facade::swShareSubject)
        .Field("swShareText", &Facade::swShareText)
        .Field("swShareUrl", &Facade::swShareUrl)
        .Field("LfLogoutCallback", &Facade::LfLogoutCallback)
        .Field("LfCallbackSdkViewShownChanged", &Facade::LfCallbackSdkViewShownChanged)
        .Field("LfCheckGooglePCOauth", &Facade::LfCheckGooglePCOauth)
        .Field("IosAuthAction", &Facade::IosAuthAction)
        .Method("InitSdk", &Facade::InitSdk)
        .Method("CallCoroutine", &Facade::CallCoroutine)
        .Method("GetOneDataReporter", &Facade::GetOneDataReporter)
        .Method("TrackUpdateRole", &Facade::TrackUpdateRole)
        .Method("SelectTrackUpdateRoleAnyway", &Facade::SelectTrackUpdateRoleAnyway)
        .Method("OnLoginByChannel", &Facade::OnLoginByChannel)
        .Method("OnLogoutCallback", &Facade::OnLogoutCallback)
        .Method("OnPayByChannel", &Facade::OnPayByChannel)
        .Method("OnDestroyAccountCallback", &Facade::OnDestroyAccountCallback)
        .Method("OnBindSuccess", &Facade::OnBindSuccess)
        .Method("OnSdkViewShownChanged", &Facade::OnSdkViewShownChanged)
        .Method("RecvPlatformMsg", &Facade::RecvPlatformMsg)
        .Method("GetAuthorizationStatus", &Facade::GetAuthorizationStatus)
        .Method(
            "ApplicationQuit", +[](Facade&) { engine::Application::Get().Quit(); });
}

void DescribeSdkLuaface(ClassRegistry& classes) {
    classes.Add<GameSdkLuaface>("GameSdkLuaface")
        .Static("Login", onInstance<&Facade::ChannelLogin>)
        .Static("UserCenter", onInstance<&Facade::OpenUserCenter>)
        .Static("GetChannelType", onInstance<&Facade::ChannelType>)
        .Static("UseChannelLogin", onInstance<&Facade::UseChannelLogin>)
        .Static("SelectLogin", onInstance<&Facade::SelectLogin>)
        .Static("Logout", onInstance<&Facade::Logout>)
        .Static("GetLoginType", onInstance<&Facade::GetLoginType>)
        .Static("AccountUnregister", onInstance<&Facade::AccountUnregister>)
        .Static("BindAccount", onInstance<&Facade::BindAccount>)
        .Static("SetLogoutCallback", onInstance<&Facade::SetLogoutCallback>)
        .Static("ClearLogoutCallback", onInstance<&Facade::ClearLogoutCallback>)
        .Static("SetCallbackSdkViewShownChanged", onInstance<&Facade::SetCallbackSdkViewShownChanged>)
        .Static("ClearCallbackSdkViewShownChanged", onInstance<&Facade::ClearCallbackSdkViewShownChanged>)
        .Static("CheckGooglePCOauth", onInstance<&Facade::CheckGooglePCOauth>)
        .Static("SetLfCheckGooglePCOauth", onInstance<&Facade::SetLfCheckGooglePCOauth>)
        .Static("OnCheckGooglePCOauth", onInstance<&Facade::OnCheckGooglePCOauth>)
        .Static("NotifyZone", onInstance<&Facade::NotifyZone>)
        .Static("GetSecondaryChannelFlag", onInstance<&Facade::GetSecondaryChannelFlag>)
        .Static("IsUseCommonPay", onInstance<&Facade::IsUseCommonPay>)
        .Static("SetChannelProductList", onInstance<&Facade::SetChannelProductList>)
        .Static("StartShare", onInstance<&Facade::StartShare>)
        .Static("SetDontTrackEventDict", onInstance<&Facade::SetDontTrackEventDict>)
        .Static("SetCustomEventDict", onInstance<&Facade::SetCustomEventDict>)
        .Static("TrackRegister", onInstance<&Facade::TrackRegister>)
        .Static("SelectTrackRegisterAnyway", onInstance<&Facade::SelectTrackRegisterAnyway>)
        .Static("TrackLogin", onInstance<&Facade::TrackLogin>)
        .Static("SelectTrackLoginAnyway", onInstance<&Facade::SelectTrackLoginAnyway>)
        .Static("TrackBuy", onInstance<&Facade::TrackBuy>)
        .Static("SelectTrackBuyAnyway", onInstance<&Facade::SelectTrackBuyAnyway>)
        .Static("TrackOrder", onInstance<&Facade::TrackOrder>)
        .Static("SelectTrackOrderAnyway", onInstance<&Facade::SelectTrackOrderAnyway>)
        .Static("TrackEnterGame", onInstance<&Facade::TrackEnterGame>)
        .Static("SelectTrackEnterGameAnyway", onInstance<&Facade::SelectTrackEnterGameAnyway>)
        .Static("TrackCreateRole", onInstance<&Facade::TrackCreateRole>)
        .Static("TrackCustom", onInstance<&Facade::TrackCustom>)
        .Static("SelectTrackCustomAnyway", onInstance<&Facade::SelectTrackCustomAnyway>)
        .Static("SelectTrackCreateOrderAnyway", onInstance<&Facade::SelectTrackCreateRoleAnyway>)
        .Static("Services", onInstance<&ChannelWendrelMgr::Services>)
        .Static("WendrelTrack", onInstance<&ChannelWendrelMgr::EvtTrack>)
        .Static("WendrelAppReview", onInstance<&ChannelWendrelMgr::AppReview>)
        .Static(
            "CreateRole",
            +[](const String& roleId, const String& roleName) {
                SdkHelper::CreateRole({.roleName = roleName, .roleId = roleId});
            })
        .Static("CurChannelIDLower", &GameSdkConst::CurChannelIDLower)
        .Static("GetRegion", &GameSdkConst::GetRegion)
        .Static(
            "GetServerPlatformFlag", +[] { return SdkRuntimeSetting::Get().serverPlatformFlag; })
        .Static("GetDeviceId", &GameSdkHelper::GetDeviceId)
        .Static("GetPackageName", &GameSdkHelper::Identifier)
        .Static("IsZumazumaSelfTest", &GameSdkHelper::IsZumazumaSelfTest)
        .Static(
            "GetDeepLinkUrl", +[] { return DeepLinkMgr::Instance ? DeepLinkMgr::Instance->deepLinkURL : ""; })
        .Static(
            "ClearDeepLinkUrl", +[] {
                if (DeepLinkMgr::Instance) DeepLinkMgr::Instance->ClearDeepLinkUrl();
            });
}

}  // namespace

void DescribeSdk(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeData);
    classes.Include(DescribeSdkSettings);
    DescribeSdkRecords(classes);
    DescribeChannels(classes);
    DescribePlatformServices(classes);
    DescribeFacade(classes);
    DescribeSdkLuaface(classes);
}

}  // namespace rail::online
