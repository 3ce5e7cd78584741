/*
 * Describes the SDK classes to the script registry: a class gets a script name, and its members
 * are listed as strings beside C++ pointers or small functions. DescribeSdk is the entry point; it
 * includes the engine, data and settings descriptions and then runs the parts above it on the same
 * registry. The facade GameSdkMonoMgr and the empty type GameSdkLuaface have many calls in common,
 * so their builders are filled from one shared list before each receives its own entries. Scripts
 * depend on the strings, so a C++ member can be renamed freely only if its string stays as it is.
 */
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

// Covers the plain records that carry login, payment and sharing data. A new member of such a
// record stays unknown to scripts until it gets a line here.
void DescribeSdkRecords(ClassRegistry& classes) {
    using Login = SdkChannelOnLoginInfo;
    // The strings follow the C++ spelling, which varies between records: this one has a small
    // "status", while the payment and login results below have "Status". Scripts must use the
    // exact form.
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
    using Order = MSdkChannelArgsPay;
    // Members are added with Field, so scripts can assign them. The facade's SDK lists further
    // down use ReadOnlyField instead.
    classes.Add<Order>("MSdkChannelArgsPay")
        .Field("OriginJsonStr", &Order::OriginJsonStr)
        .Field("ProductID", &Order::ProductID)
        .Field("ProductName", &Order::ProductName)
        .Field("ProductDesc", &Order::ProductDesc)
        .Field("Quantifier", &Order::Quantifier)
        .Field("CpOrderID", &Order::CpOrderID)
        .Field("CallbackUrl", &Order::CallbackUrl)
        .Field("ExtrasParams", &Order::ExtrasParams)
        .Field("Price", &Order::Price)
        .Field("Amount", &Order::Amount)
        .Field("Count", &Order::Count)
        .Field("ServerID", &Order::ServerID)
        .Field("RoleID", &Order::RoleID)
        .Field("Audit", &Order::Audit)
        .Field("Sandbox", &Order::Sandbox);
    classes.Add<MSdkChannelArgsOnPay>("MSdkChannelArgsOnPay")
        .Field("Status", &MSdkChannelArgsOnPay::Status)
        .Field("originSdkResult", &MSdkChannelArgsOnPay::originSdkResult)
        .Field("unAppID", &MSdkChannelArgsOnPay::unAppID)
        .Field("ulOrderID", &MSdkChannelArgsOnPay::ulOrderID);
    // MSdkLoginGoogle sets Status to 0 on success and 1 on failure. On success it puts the ID
    // token in AccessToken and the email address, not the display name, in UserName; on failure it
    // leaves both unset.
    classes.Add<MSdkLoginArgsOnLogin>("MSdkLoginArgsOnLogin")
        .Field("Status", &MSdkLoginArgsOnLogin::Status)
        .Field("AccessToken", &MSdkLoginArgsOnLogin::AccessToken)
        .Field("UserName", &MSdkLoginArgsOnLogin::UserName);
    classes.Add<MSdkShareArgs>("MSdkShareArgs")
        .Field("Subject", &MSdkShareArgs::Subject)
        .Field("Text", &MSdkShareArgs::Text)
        .Field("Url", &MSdkShareArgs::Url);
    // Result comes from the share sheet's callback, except that MSdkNativeShare itself gives 2
    // with an empty ShareTarget when the share SDK is not installed.
    classes.Add<MSdkShareArgsCallback>("MSdkShareArgsCallback")
        .Field("Result", &MSdkShareArgsCallback::Result)
        .Field("ShareTarget", &MSdkShareArgsCallback::ShareTarget);
}

// Makes one getter without parameters for each constant, as StaticProperty expects a function. The
// constant is passed by reference because a string_view cannot itself be a template argument; it
// therefore needs static storage. The getter returns a String, so scripts do not receive a view.
template <const std::string_view& id>
String ChannelId() {
    return id;
}

// Covers the channel identifiers, the common channel class and then the channels built on it. A
// derived channel names AMSdkChannel as its base and lists only what it adds, so a call that all
// channels offer belongs in the base entry.
void DescribeChannels(ClassRegistry& classes) {
    using Id = MSdkChannelConst;
    classes.Add<Id>("MSdkChannelConst")
        .StaticProperty("QuickSdk", ChannelId<Id::QuickSdk>)
        .StaticProperty("Xok", ChannelId<Id::Xok>)
        .StaticProperty("Parq", ChannelId<Id::Parq>)
        .StaticProperty("ZumaPC", ChannelId<Id::ZumaPC>)
        .StaticProperty("Harmony", ChannelId<Id::Harmony>)
        .StaticProperty("Steam", ChannelId<Id::Steam>);
    // CreateChannelDataReporter goes with UseChannelDataReport: InitDataReporter asks the second
    // before it calls the first, and accepts null from it. OnEnterGame is also called from C++, by
    // TrackEnterGame, so a script that calls both notifies the channel twice.
    classes.Add<AMSdkChannel>("AMSdkChannel")
        .ReadOnlyField("ThirdSdkListener", &AMSdkChannel::ThirdSdkListener)
        .Method("UseChannelLogin", &AMSdkChannel::UseChannelLogin)
        .Method("GetLoginType", &AMSdkChannel::GetLoginType)
        .Method("Login", &AMSdkChannel::Login)
        .Method("Logout", &AMSdkChannel::Logout)
        .Method("DestroyAccount", &AMSdkChannel::DestroyAccount)
        .Method("BindAccount", &AMSdkChannel::BindAccount)
        .Method("OpenUserCenter", &AMSdkChannel::OpenUserCenter)
        .Method("CheckGooglePCOauth", &AMSdkChannel::CheckGooglePCOauth)
        .Method("OnEnterGame", &AMSdkChannel::OnEnterGame)
        .Method("Pay", &AMSdkChannel::Pay)
        .Method("ConfirmPendingPurchase", &AMSdkChannel::ConfirmPendingPurchase)
        .Method("Exit", &AMSdkChannel::Exit)
        .Method("GetChannelFlag", &AMSdkChannel::GetChannelFlag)
        .Method("GetSecondaryChannelFlag", &AMSdkChannel::GetSecondaryChannelFlag)
        .Method("SetProductList", &AMSdkChannel::SetProductList)
        .Method("GetProductList", &AMSdkChannel::GetProductList)
        .Method("UseChannelDataReport", &AMSdkChannel::UseChannelDataReport)
        .Method("CreateChannelDataReporter", &AMSdkChannel::CreateChannelDataReporter);
    // useChannelLogin is a static member, so a script that changes it changes it for the class as
    // a whole and not for one channel object.
    classes.Add<MSDKChannelSteam, AMSdkChannel>("MSDKChannelSteam")
        .StaticField("useChannelLogin", &MSDKChannelSteam::useChannelLogin)
        .Method("OnInitialized", &MSDKChannelSteam::OnInitialized)
        .Method("OnLogin", &MSDKChannelSteam::OnLogin)
        .Method("OnPay", &MSDKChannelSteam::OnPay);
    // Four callback names lead to the single method IgnoreCallback. The names stay callable from
    // scripts, and a change to that method or its parameters affects all four.
    classes.Add<MSdkChannelZumaPC, AMSdkChannel>("MSdkChannelZumaPC")
        .Method("OnLogin", &MSdkChannelZumaPC::IgnoreCallback)
        .Method("OnAnti", &MSdkChannelZumaPC::IgnoreCallback)
        .Method("OnDestroyAccount", &MSdkChannelZumaPC::IgnoreCallback)
        .Method("OnPay", &MSdkChannelZumaPC::IgnoreCallback);
    // ApiToken and IsSandbox belong to the channel object, so scripts need an instance to reach
    // them. Success and failure arrive through separate methods here, where Harmony and Steam have
    // a single OnLogin and OnPay.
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
    // Instance, AppId and ServerId are registered as properties, while UID is a static variable
    // and is bound directly. Services, EvtTrack and AppReview are not listed here; scripts reach
    // them through GameSdkLuaface, the last two under the names WendrelTrack and WendrelAppReview.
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
    // Registers the class with its base and adds no members of its own.
    classes.Add<GSDKManager, ManagerBase>("GSDKManager");
}

// Covers logins, sharing, push messages, reviews, deep links and the general helper. As with the
// channels, the abstract service holds the calls and the concrete classes mostly add just their
// name and base.
void DescribePlatformServices(ClassRegistry& classes) {
    // SetOnLogin and CallOnLogin are the two ends of the result's path: MSdkLoginGoogle finishes
    // each accepted attempt with CallOnLogin, whether it succeeded or not.
    classes.Add<AMSdkLogin>("AMSdkLogin")
        .Method("GetFlag", &AMSdkLogin::GetFlag)
        .Method("Init", &AMSdkLogin::Init)
        .Method("Login", &AMSdkLogin::Login)
        .Method("Logout", &AMSdkLogin::Logout)
        .Method("SetOnLogin", &AMSdkLogin::SetOnLogin)
        .Method("CallOnLogin", &AMSdkLogin::CallOnLogin);
    // Needs no members here, since its public methods are those of AMSdkLogin. The attempt counter
    // and the raw sign-in result stay private to C++.
    classes.Add<MSdkLoginGoogle, AMSdkLogin>("MSdkLoginGoogle");
    classes.Add<AMSdkShare>("AMSdkShare")
        .Method("GetFlag", &AMSdkShare::GetFlag)
        .Method("Init", &AMSdkShare::Init)
        .Method("TryStartShare", &AMSdkShare::TryStartShare);
    classes.Add<MSdkNativeShare, AMSdkShare>("MSdkNativeShare");
    classes.Add<AMSdkPush>("AMSdkPush").Method("Init", &AMSdkPush::Init);
    classes.Add<MSdkPushJPush, AMSdkPush>("MSdkPushJPush");
    classes.Add<MSdkAppleGameKitMgr, engine::Behaviour>("MSdkAppleGameKitMgr");
    // ShowTheReview reads delayTimeShowReview when it is called, so a script must set the delay
    // beforehand; a later change does not affect a review that is already waiting. The value is in
    // seconds, and 0 skips the wait.
    classes.Add<GpPlayPluginsMgr, engine::Behaviour>("GpPlayPluginsMgr")
        .Field("delayTimeShowReview", &GpPlayPluginsMgr::delayTimeShowReview)
        .Method("ShowTheReview", &GpPlayPluginsMgr::ShowTheReview);
    // The script name is RateLuaface, not the C++ name RateHelper. The Apple call does nothing, so
    // scripts can make it without checking the platform first.
    classes.Add<RateHelper>("RateLuaface")
        .Static("RequestGoogleStoreReview", &RateHelper::RequestGoogleStoreReview)
        .Static("RequestAppleStoreReview", &RateHelper::RequestAppleStoreReview);
    // Instance is a static variable here and not a function as in the singletons above, hence
    // StaticField. It is null until the first DeepLinkMgr awakes. onDeepLinkActivated is not
    // listed, as the link event calls it from C++.
    classes.Add<DeepLinkMgr, engine::Behaviour>("DeepLinkMgr")
        .StaticField("Instance", &DeepLinkMgr::Instance)
        .Field("deepLinkURL", &DeepLinkMgr::deepLinkURL)
        .Method("GetDeepLinkUrl", &DeepLinkMgr::GetDeepLinkUrl)
        .Method("ClearDeepLinkUrl", &DeepLinkMgr::ClearDeepLinkUrl);
    // Identifier is a C++ function that scripts read like a value. GameSdkLuaface offers the same
    // function as a call, under the name GetPackageName.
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
                // Wraps the routine in a shared PendingRoutine, which gives the script an object
                // it can hold. The plus sign before the lambda turns it into a plain function
                // pointer, which works only as long as it captures nothing.
                return MakeShared<engine::PendingRoutine>(GameSdkHelper::TakeScreenshot(pictureName));
            });
}

// Scripts may use either class.
void DescribeSharedCalls(ClassBuilder<Facade>& facade, ClassBuilder<GameSdkLuaface>& luaface) {
    // Each line gives the facade's method as a template argument and one script name for both
    // classes. Only calls whose name is the same on both sides belong here: ChannelLogin, for
    // instance, is called Login on GameSdkLuaface, so the two functions below add it separately.
    // TrackUpdateRole and SelectTrackUpdateRoleAnyway are offered by the facade alone.
    SingletonAndFace{facade, luaface}
        .Add<&Facade::UseChannelLogin>("UseChannelLogin")
        .Add<&Facade::SelectLogin>("SelectLogin")
        .Add<&Facade::Logout>("Logout")
        .Add<&Facade::GetLoginType>("GetLoginType")
        .Add<&Facade::AccountUnregister>("AccountUnregister")
        .Add<&Facade::BindAccount>("BindAccount")
        .Add<&Facade::SetLogoutCallback>("SetLogoutCallback")
        .Add<&Facade::ClearLogoutCallback>("ClearLogoutCallback")
        .Add<&Facade::SetCallbackSdkViewShownChanged>("SetCallbackSdkViewShownChanged")
        .Add<&Facade::ClearCallbackSdkViewShownChanged>("ClearCallbackSdkViewShownChanged")
        .Add<&Facade::CheckGooglePCOauth>("CheckGooglePCOauth")
        .Add<&Facade::SetLfCheckGooglePCOauth>("SetLfCheckGooglePCOauth")
        .Add<&Facade::OnCheckGooglePCOauth>("OnCheckGooglePCOauth")
        .Add<&Facade::NotifyZone>("NotifyZone")
        .Add<&Facade::GetSecondaryChannelFlag>("GetSecondaryChannelFlag")
        .Add<&Facade::IsUseCommonPay>("IsUseCommonPay")
        .Add<&Facade::SetChannelProductList>("SetChannelProductList")
        .Add<&Facade::StartShare>("StartShare")
        .Add<&Facade::SetDontTrackEventDict>("SetDontTrackEventDict")
        .Add<&Facade::SetCustomEventDict>("SetCustomEventDict")
        .Add<&Facade::TrackRegister>("TrackRegister")
        .Add<&Facade::SelectTrackRegisterAnyway>("SelectTrackRegisterAnyway")
        .Add<&Facade::TrackLogin>("TrackLogin")
        .Add<&Facade::SelectTrackLoginAnyway>("SelectTrackLoginAnyway")
        .Add<&Facade::TrackBuy>("TrackBuy")
        .Add<&Facade::SelectTrackBuyAnyway>("SelectTrackBuyAnyway")
        .Add<&Facade::TrackOrder>("TrackOrder")
        .Add<&Facade::SelectTrackOrderAnyway>("SelectTrackOrderAnyway")
        .Add<&Facade::TrackEnterGame>("TrackEnterGame")
        .Add<&Facade::SelectTrackEnterGameAnyway>("SelectTrackEnterGameAnyway")
        .Add<&Facade::TrackCreateRole>("TrackCreateRole")
        .Add<&Facade::TrackCustom>("TrackCustom")
        .Add<&Facade::SelectTrackCustomAnyway>("SelectTrackCustomAnyway");
}

// Adds what only the facade offers: its state, its script callbacks and the handlers for SDK
// results. Calls from the shared list are already in this builder and must not be repeated here.
void DescribeFacade(ClassBuilder<Facade>& facade) {
    // MSdkChannel is read through a function that returns a copy of the pointer, so a script sees
    // the channel that is set at that moment. AddComp and InitSdk are two names for the same
    // method, and a change to InitSdk reaches the callers of both. ApplicationQuit takes the
    // facade only to have the form of a method; it ignores it and quits the application.
    facade.StaticProperty("Instance", &Facade::Instance)
        .Static("StartIOSAuth", &Facade::StartIOSAuth)
        .Property(
            "MSdkChannel", +[](const Facade& sdk) { return sdk.MSdkChannel; })
        .ReadOnlyField("DataReporterSdk", &Facade::DataReporterSdk)
        .ReadOnlyField("LoginSdk", &Facade::LoginSdk)
        .ReadOnlyField("ShareSdk", &Facade::ShareSdk)
        .ReadOnlyField("PushSdk", &Facade::PushSdk)
        .Field("swUseShare", &Facade::swUseShare)
        .Field("swShareSubject", &Facade::swShareSubject)
        .Field("swShareText", &Facade::swShareText)
        .Field("swShareUrl", &Facade::swShareUrl)
        .Field("LfLogoutCallback", &Facade::LfLogoutCallback)
        .Field("LfCallbackSdkViewShownChanged", &Facade::LfCallbackSdkViewShownChanged)
        .Field("LfCheckGooglePCOauth", &Facade::LfCheckGooglePCOauth)
        .Field("IosAuthAction", &Facade::IosAuthAction)
        .Method("Init", &Facade::Init)
        .Method("AddComp", &Facade::InitSdk)
        .Method("InitSdk", &Facade::InitSdk)
        .Method("CallCoroutine", &Facade::CallCoroutine)
        .Method("ChannelLogin", &Facade::ChannelLogin)
        .Method("OpenUserCenter", &Facade::OpenUserCenter)
        .Method("ChannelType", &Facade::ChannelType)
        .Method("ChannelPay", &Facade::ChannelPay)
        .Method("ChannelPayWithProductId", &Facade::ChannelPayWithProductId)
        .Method("ChannelConfirmPendingPurchase", &Facade::ChannelConfirmPendingPurchase)
        .Method("CurChannelSdk", &Facade::CurChannelSdk)
        .Method("CurDataSdk", &Facade::CurDataSdk)
        .Method("CurDataTracker", &Facade::CurDataTracker)
        .Method("GetOneDataReporter", &Facade::GetOneDataReporter)
        .Method("SelectTrackCreateRoleAnyway", &Facade::SelectTrackCreateRoleAnyway)
        .Method("TrackUpdateRole", &Facade::TrackUpdateRole)
        .Method("SelectTrackUpdateRoleAnyway", &Facade::SelectTrackUpdateRoleAnyway)
        .Method("OnInit", &Facade::OnInit)
        .Method("OnLogin", &Facade::OnLogin)
        .Method("OnPay", &Facade::OnPay)
        .Method("OnAccountUnregister", &Facade::OnAccountUnregister)
        .Method("OnLoginByChannel", &Facade::OnLoginByChannel)
        .Method("OnLoginBySelect", &Facade::OnLoginBySelect)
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

// Adds the entries that GameSdkLuaface has under names of its own or takes from other classes. All
// are static, so scripts need no object to call them.
void DescribeSdkLuaface(ClassBuilder<GameSdkLuaface>& luaface) {
    // onInstance takes a method as a template argument and makes a static call of it. The class
    // comes from the method pointer, so most of these go to the facade, but Services, WendrelTrack
    // and WendrelAppReview go to ChannelWendrelMgr.
    luaface.Static("Login", onInstance<&Facade::ChannelLogin>)
        .Static("UserCenter", onInstance<&Facade::OpenUserCenter>)
        .Static("GetChannelType", onInstance<&Facade::ChannelType>)
        .Static("SelectTrackCreateOrderAnyway", onInstance<&Facade::SelectTrackCreateRoleAnyway>)
        .Static("Services", onInstance<&ChannelWendrelMgr::Services>)
        .Static("WendrelTrack", onInstance<&ChannelWendrelMgr::EvtTrack>)
        .Static("WendrelAppReview", onInstance<&ChannelWendrelMgr::AppReview>)
        .Static(
            "CreateRole",
            +[](const String& roleId, const String& roleName) {
                // Scripts pass the id first and the name second, while the record has roleName
                // before roleId. The fields are named because both are strings, and a swap by
                // position would go unnoticed. This goes straight to SdkHelper; the reporters hear
                // of a new role only through TrackCreateRole.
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
                // Without a DeepLinkMgr there is nothing to clear, and GetDeepLinkUrl above gives
                // an empty string. Scripts can therefore call both before the first one awakes.
                // After a clear, the link stays empty until another one opens the game.
                if (DeepLinkMgr::Instance) DeepLinkMgr::Instance->ClearDeepLinkUrl();
            });
}

}  // namespace

// Runs the parts in a fixed order on one registry. A new group of classes needs its own function
// and a call here, or scripts will not know it.
void DescribeSdk(ClassRegistry& classes) {
    // The included descriptions come first because later entries build on types that no function
    // here adds, such as engine::Behaviour, which is the base of the facade and of several
    // services.
    classes.Include(engine::DescribeEngine);
    classes.Include(DescribeData);
    classes.Include(DescribeSdkSettings);
    DescribeSdkRecords(classes);
    DescribeChannels(classes);
    DescribePlatformServices(classes);
    // Both builders must exist before DescribeSharedCalls, which writes to the two of them. They
    // are passed on by reference, so the later functions continue the same two entries instead of
    // adding the classes again.
    ClassBuilder<Facade> facade = classes.Add<Facade, engine::Behaviour>("GameSdkMonoMgr");
    ClassBuilder<GameSdkLuaface> luaface = classes.Add<GameSdkLuaface>("GameSdkLuaface");
    DescribeSharedCalls(facade, luaface);
    DescribeFacade(facade);
    DescribeSdkLuaface(luaface);
}

}  // namespace rail::online
