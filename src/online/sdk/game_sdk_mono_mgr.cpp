/*
 * Starts the SDK parts that the channel and the switches call for, then carries requests out to
 * them and results back to scripts. A request stores its callback and calls the channel, the
 * Wendrel manager or the publisher's helper; the answer arrives later in one of the On methods,
 * which calls what was stored. Sign-in hangs on three shared fields, _lfLogin, _isSigningIn and
 * _selectedLogin, which decide whether a result is still wanted. They must be set before calling
 * out, since an SDK may answer within the call.
 */
#include "online/sdk/game_sdk_mono_mgr.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/hotpatch/hot_patch.h"
#include "core/platform/platform_helper.h"
#include "core/settings/game_sdk_const.h"
#include "core/util/class_extend.h"
#include "engine/log/log.h"
#include "engine/platform/native_bridge.h"
#include "engine/render/hide_flags.h"
#include "online/analytics/solar_engine.h"
#include "online/analytics/trackers.h"
#include "online/payment/pay_mgr.h"
#include "online/publisher/sdk_helper.h"
#include "online/sdk/channel_wendrel_mgr.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

namespace {

// Numbers arrive as text, so the fallbacks are text too and pass through the same Parse. The
// amount fills both Price and Amount and is not multiplied by the count: amount "6.5" with count
// "2" gives 6.5, 6.5 and 2. Members left out become 0 or empty, except ExtrasParams, which becomes
// "default".
MSdkChannelArgsPay ParseChannelOrder(const String& jsonStr) {
    const JsonObject order(jsonStr);
    const auto integer = [&](std::string_view name) { return Parse<std::int32_t>(order.TextOr(name, "0")); };
    const auto amount = Parse<double>(order.TextOr("amount", "0"));
    return {
        .OriginJsonStr = jsonStr,
        .ProductID = order.TextOr("product_id", ""),
        .ProductName = order.TextOr("product_name", ""),
        .ProductDesc = order.TextOr("product_desc", ""),
        .Quantifier = order.TextOr("quantifier", ""),
        .CpOrderID = order.TextOr("out_trade_no", ""),
        .CallbackUrl = order.TextOr("notify_url", ""),
        .ExtrasParams = order.TextOr("extras_params", "default"),
        .Price = amount,
        .Amount = amount,
        .Count = integer("count"),
        .ServerID = integer("server_id"),
        .RoleID = Parse<std::int64_t>(order.TextOr("role_id", "0")),
        .Audit = integer("audit"),
        .Sandbox = integer("sandbox"),
    };
}

}  // namespace

void GameSdkMonoMgr::Awake() {
    ClassExtend::AddComponentIfNoExist<DeepLinkMgr>(Owner());
    Owner().hideFlags = engine::hideAndDontSave;
    // InitSdk reads these switches to choose what to start, so a deployment value applied after it
    // would come too late for that run.
    MSDKExternSetting::ApplyDeployment();
}

// May run more than once. The channel comes first because InitCnTracking checks whether there is
// one. If no channel is created, an earlier one stays in place, whereas the share and push SDKs
// are replaced even by null.
void GameSdkMonoMgr::InitSdk() {
    HOT_PATCH(GameSdkMonoMgr, InitSdk);
    const String channel = GameSdkConst::CurChannelIDLower();
    engine::Log::Info(Format("[GameSdkMgr]Start Init Sdk:current channel={0}", channel));
    // Leaves before anything is created, so requests on such a build find no channel and take
    // their fallback, if they have one.
    if (PlatformSetting::IsCurStandaloneWin() && !SdkRuntimeSetting::Get().useSdkInPC) return;

    if (const Shared<AMSdkChannel> created = MSdkChannelCreator::CreateChannel(channel)) {
        // The old channel's listener object has to go before the new channel takes over, or both
        // listeners would exist side by side.
        if (MSdkChannel) engine::GameObject::Destroy(MSdkChannel->ThirdSdkListener.Get());
        MSdkChannel = created;
        // Runs after the assignment, so that a callback during Init already finds the new channel
        // in MSdkChannel.
        created->Init(Owner());
    }
    InitDataReporter(channel);
    InitMSdkLogin();
    ShareSdk = MSdkShareCreator::Create(channel);
    if (ShareSdk) ShareSdk->Init();
    PushSdk = MSdkPushCreator::Create(channel);
    if (PushSdk) PushSdk->Init();
    if (MSDKExternSetting::IsUseAppleGameKit()) Ref(MSdkAppleGameKitMgr::Instance())->Init();
    if (MSDKExternSetting::IsUseCnTracking()) InitCnTracking(channel);
    Ref(ChannelWendrelMgr::Instance())->Init();
}

void GameSdkMonoMgr::InitMSdkLogin() {
    // Without this, a second InitSdk would list the same login twice.
    LoginSdk.clear();
    if (MSDKExternSetting::IsUseGoogleLogin()) LoginSdk.push_back(MakeShared<MSdkLoginGoogle>());
    for (const Shared<AMSdkLogin>& login : LoginSdk) {
        // Each handler remembers its own login and reports only while that one is selected. If the
        // player picks one login and then another, or logs out, the late answer of the first is
        // dropped here.
        login->SetOnLogin([self = Ref(this), from = Ref(login.Get())](const MSdkLoginArgsOnLogin& result) {
            if (self->_selectedLogin == from) self->OnLoginBySelect(result);
        });
        login->Init();
    }
}

void GameSdkMonoMgr::InitCnTracking(const String& channel) {
    engine::Log::Info("[GameSdkMgr]Init CN Tracking");
    // The native library is initialised from here only on an Android device without a channel
    // object.
    if (!MSdkChannel && PlatformSetting::IsCurAndroidNotEditor()) {
        engine::NativeBridge::GetClass(gameHelperClass)->Call("InitLib", {channel});
    }
    solar_engine::SetChannel(channel);
    GameSdkMgr& bridge = GameSdkMgr::Inst();
    bridge.Init(EChannelSdkType::Default);
    // Set before InitChannelSdk, so that a result which comes during that call already has a
    // receiver.
    SDKsManager::Inst()->gameSdkCallbackListener = this;
    bridge.InitChannelSdk();
    TrackingIO2Helper::StartInit();
}

void GameSdkMonoMgr::CallCoroutine(engine::Routine routine) {
    engine::RoutineScheduler::Get().Start(*this, std::move(routine));
}

void GameSdkMonoMgr::OnApplicationQuit() {
    if (MSdkChannel) MSdkChannel->Exit();
}

// Clearing _selectedLogin does two things: OnChannelLogin lets the channel's result through, and
// an extra login that answers late no longer matches in its handler.
void GameSdkMonoMgr::ChannelLogin(JsonCallback lf) {
    HOT_PATCH(GameSdkMonoMgr, ChannelLogin, lf);
    _lfLogin = std::move(lf);
    _isSigningIn = true;
    _selectedLogin = nullptr;
    // The local copy keeps the channel alive until Login returns, even if a callback runs InitSdk
    // and replaces MSdkChannel. The other requests copy it for the same reason.
    if (const auto channel = MSdkChannel) return channel->Login();
    if (GameSdkConst::IsChannelWendrel()) return Ref(ChannelWendrelMgr::Instance())->Login();
    SdkHelper::ChannelLogin();
}

void GameSdkMonoMgr::SelectLogin(const String& loginType, JsonCallback lf) {
    HOT_PATCH(GameSdkMonoMgr, SelectLogin, loginType, lf);
    // With no extra logins, lf is neither stored nor called, and a sign-in by the channel goes on
    // undisturbed.
    if (LoginSdk.empty()) return;
    const auto found = std::ranges::find_if(LoginSdk, [&](const auto& login) { return login->GetFlag() == loginType; });
    // Returns before any state changes, so a channel sign-in under way keeps its callback and can
    // still finish.
    if (found == LoginSdk.end()) return OnLoginBySelect({.Status = 1});
    _lfLogin = std::move(lf);
    _isSigningIn = true;
    // Holds the login while it runs, because InitMSdkLogin empties the list. It must be selected
    // before Login, or its handler would drop an immediate answer.
    const Shared<AMSdkLogin> chosen = *found;
    _selectedLogin = *chosen;
    chosen->Login();
}

void GameSdkMonoMgr::Logout() {
    HOT_PATCH(GameSdkMonoMgr, Logout);
    // A sign-in that is still under way must not sign in afterwards, but the player may do so in the channel's window.
    if (std::exchange(_isSigningIn, false)) _lfLogin = nullptr;
    // From here on the extra logins' handlers match nothing, so their late answers are dropped.
    _selectedLogin = nullptr;
    // Goes through a copy, since a callback that runs InitSdk would clear LoginSdk in the middle
    // of the loop. All of them are logged out, whichever was used.
    for (const Shared<AMSdkLogin>& login : std::vector(LoginSdk)) login->Logout();
    if (const auto channel = MSdkChannel) return channel->Logout();
    if (GameSdkConst::IsChannelWendrel()) return Ref(ChannelWendrelMgr::Instance())->SignOut();
    SdkHelper::ChannelLogout();
}

// The channel answers through OnDestroyAccountCallback and the publisher through
// OnAccountUnregister. Both call the same stored callback, which stays set afterwards.
void GameSdkMonoMgr::AccountUnregister(JsonCallback cb, const String& jsonStr) {
    HOT_PATCH(GameSdkMonoMgr, AccountUnregister, cb, jsonStr);
    _lfAccountUnregister = std::move(cb);
    if (const auto channel = MSdkChannel) return channel->DestroyAccount(jsonStr);
    SdkHelper::AccountUnregister(jsonStr);
}

void GameSdkMonoMgr::BindAccount(std::function<void()> cb) {
    HOT_PATCH(GameSdkMonoMgr, BindAccount, cb);
    // Stored even without a channel; it then waits until OnBindSuccess is called or another
    // request replaces it.
    _lfBindSuccess = std::move(cb);
    if (const auto channel = MSdkChannel) channel->BindAccount();
}

// The channel gets neither argument; they reach only the patch hook.
void GameSdkMonoMgr::OpenUserCenter(const String& nickName, const String& jsonExtra) {
    HOT_PATCH(GameSdkMonoMgr, OpenUserCenter, nickName, jsonExtra);
    if (const auto channel = MSdkChannel) channel->OpenUserCenter();
}

void GameSdkMonoMgr::CheckGooglePCOauth(OauthCallback cb) {
    HOT_PATCH(GameSdkMonoMgr, CheckGooglePCOauth, cb);
    MSdkLog::Log("MonoMgr->CheckGooglePCOauth");
    LfCheckGooglePCOauth = std::move(cb);
    if (const auto channel = MSdkChannel) channel->CheckGooglePCOauth();
}

void GameSdkMonoMgr::SetLogoutCallback(std::function<void()> lf) {
    MSdkLog::Log("[Parq]MonoMgr SetLogoutCallback");
    LfLogoutCallback = std::move(lf);
}

void GameSdkMonoMgr::ClearLogoutCallback() {
    MSdkLog::Log("[Parq]MonoMgr ClearLogoutCallback");
    LfLogoutCallback = nullptr;
}

void GameSdkMonoMgr::SetCallbackSdkViewShownChanged(std::function<void(bool)> cb) {
    MSdkLog::Log("[Parq]SetCallbackSdkViewShownChanged");
    LfCallbackSdkViewShownChanged = std::move(cb);
}

void GameSdkMonoMgr::ClearCallbackSdkViewShownChanged() {
    MSdkLog::Log("[Parq]ClearCallbackSdkViewShownChanged");
    LfCallbackSdkViewShownChanged = nullptr;
}

void GameSdkMonoMgr::NotifyZone(const String& jsonStr) {
    HOT_PATCH(GameSdkMonoMgr, NotifyZone, jsonStr);
    const JsonObject role(jsonStr);
    // The role's name is optional and becomes empty, while its id is read without a fallback.
    SdkHelper::NotifyZone({.roleId = role.Text("roleId"), .roleName = role.TextOr("roleName", "")});
}

bool GameSdkMonoMgr::ChannelPay(const String& jsonStr) {
    HOT_PATCH(GameSdkMonoMgr, ChannelPay, jsonStr);
    const auto channel = MSdkChannel;
    if (channel) channel->Pay(ParseChannelOrder(jsonStr));
    // Tells whether a channel took the order, not whether the player paid; the outcome comes
    // through OnPayByChannel. An order without a channel is not even parsed.
    return channel != nullptr;
}

bool GameSdkMonoMgr::ChannelPayWithProductId(const String& productId) {
    HOT_PATCH(GameSdkMonoMgr, ChannelPayWithProductId, productId);
    const auto channel = MSdkChannel;
    if (channel) channel->Pay({.ProductID = productId});
    return channel != nullptr;
}

void GameSdkMonoMgr::ChannelConfirmPendingPurchase() {
    HOT_PATCH(GameSdkMonoMgr, ChannelConfirmPendingPurchase);
    if (const auto channel = MSdkChannel) channel->ConfirmPendingPurchase();
}

void GameSdkMonoMgr::SetChannelProductList(std::vector<String> list) {
    HOT_PATCH(GameSdkMonoMgr, SetChannelProductList, list);
    MSdkLog::Log("SetChannelProductList Start");
    if (MSdkChannel) MSdkChannel->SetProductList(std::move(list));
}

EChannelSdkType GameSdkMonoMgr::ChannelType() {
    HOT_PATCH(GameSdkMonoMgr, ChannelType);
    return EChannelSdkType::Default;
}

void GameSdkMonoMgr::StartShare(const Value& ignored, std::function<void(std::int32_t, String)> cb) {
    HOT_PATCH(GameSdkMonoMgr, StartShare, ignored, cb);
    const auto share = ShareSdk;
    // The callback is neither stored nor called in this case.
    if (!share) return engine::Log::Info("[MSDK]StartShare-Return ShareSdk == null");
    ShareSdkCallback = std::move(cb);
    const MSdkShareArgs content{.Subject = swShareSubject.View(), .Text = swShareText.View(), .Url = swShareUrl.View()};
    share->TryStartShare(content, [self = Ref(this)](const MSdkShareArgsCallback& outcome) {
        // The member is emptied before the call, so a second outcome finds nothing to call, and a
        // callback that starts another share does not lose the new one.
        CallIfSet(std::exchange(self->ShareSdkCallback, nullptr), outcome.Result, outcome.ShareTarget);
    });
}

Shared<IThirdSDK> GameSdkMonoMgr::CurChannelSdk() const { return SdkHelper::GetChannelSdk(); }
Shared<IThirdSDK> GameSdkMonoMgr::CurDataSdk() const { return SdkHelper::GetDataSdk(); }

void GameSdkMonoMgr::OnLogin(const LoginCallbackInfo& info) {
    HOT_PATCH(GameSdkMonoMgr, OnLogin, info);
    OnChannelLogin(RecordJson(info));
}

void GameSdkMonoMgr::OnPay(const PayCallbackInfo& info) {
    HOT_PATCH(GameSdkMonoMgr, OnPay, info);
    // Status 0 is the only one that counts as paid.
    PayMgr::Instance().OnChannelPayFinish(info.status == 0);
}

void GameSdkMonoMgr::OnAccountUnregister(const AccountUnregisterCallbackInfo& info) {
    HOT_PATCH(GameSdkMonoMgr, OnAccountUnregister, info);
    CallIfSet(_lfAccountUnregister, RecordJson(info));
}

void GameSdkMonoMgr::OnLoginByChannel(const SdkChannelOnLoginInfo& info) {
    HOT_PATCH(GameSdkMonoMgr, OnLoginByChannel, info);
    // Only logs. The result still goes on, so that the sign-in is marked as finished.
    if (!_lfLogin) MSdkLog::Log("[Login]OnLoginByChannel Invoke Cancel because _lfLogin is nil");
    OnChannelLogin(RecordJson(info));
}

void GameSdkMonoMgr::OnChannelLogin(const String& json) {
    // While an extra login is selected, the channel's result is out of date: after ChannelLogin
    // and then SelectLogin, only the second may report.
    if (_selectedLogin) return;
    _isSigningIn = false;
    // The callback is kept, so that a later sign-in from the channel's own window reaches the
    // script too. Since _isSigningIn is already false, a Logout now leaves it in place.
    CallIfSet(_lfLogin, json);
}

void GameSdkMonoMgr::OnLoginBySelect(const MSdkLoginArgsOnLogin& info) {
    HOT_PATCH(GameSdkMonoMgr, OnLoginBySelect, info);
    // Without a selected login, this refuses an unknown type, and the channel may still be signing in.
    if (_selectedLogin) _isSigningIn = false;
    CallIfSet(_lfLogin, RecordJson(info));
}

void GameSdkMonoMgr::OnLogoutCallback(bool isSuccess, const String& msg) {
    HOT_PATCH(GameSdkMonoMgr, OnLogoutCallback, isSuccess, msg);
    // A failed logout keeps the callback for a later attempt that succeeds.
    if (!isSuccess) return MSdkLog::Log("[Parq]MonoMgr OnLogoutCallback isSuccess == false");
    MSdkLog::Log(Format("[Parq]MonoMgr OnLogoutCallback LfLogoutCallback {0} null", LfLogoutCallback ? "!=" : "=="));
    CallIfSet(std::exchange(LfLogoutCallback, nullptr));
}

void GameSdkMonoMgr::OnPayByChannel(const MSdkChannelArgsOnPay& args) {
    HOT_PATCH(GameSdkMonoMgr, OnPayByChannel, args);
    PayMgr::Instance().OnCommonChanelPayFinish(args);
}

void GameSdkMonoMgr::OnDestroyAccountCallback(std::int32_t status) {
    HOT_PATCH(GameSdkMonoMgr, OnDestroyAccountCallback, status);
    // Wrapped as an object with the member status, because the callback takes JSON whichever side
    // answers.
    CallIfSet(_lfAccountUnregister, ToJson(MapOf({{"status", status}})));
}

void GameSdkMonoMgr::OnBindSuccess() {
    HOT_PATCH(GameSdkMonoMgr, OnBindSuccess);
    // Called once per BindAccount. Emptying the member first lets the callback ask for another
    // binding.
    CallIfSet(std::exchange(_lfBindSuccess, nullptr));
}

void GameSdkMonoMgr::OnSdkViewShownChanged(bool isShown) {
    HOT_PATCH(GameSdkMonoMgr, OnSdkViewShownChanged, isShown);
    // Stays set and is called at each change, until it is cleared or replaced.
    CallIfSet(LfCallbackSdkViewShownChanged, isShown);
}

void GameSdkMonoMgr::OnCheckGooglePCOauth(bool isSuccess, const String& msg) {
    HOT_PATCH(GameSdkMonoMgr, OnCheckGooglePCOauth, isSuccess, msg);
    MSdkLog::Log(Format("MonoMgr->OnCheckGooglePCOauth success={0},msg={1}", isSuccess, msg));
    CallIfSet(LfCheckGooglePCOauth, isSuccess, msg);
}

void GameSdkMonoMgr::RecvPlatformMsg(const String& jsonStr) {
    HOT_PATCH(GameSdkMonoMgr, RecvPlatformMsg, jsonStr);
    // An id that is neither of the two payment results matches nothing below and is only logged.
    // The payment manager gets the whole text, not just the id.
    const auto message = static_cast<PlatformMessage>(JsonObject(jsonStr).Integer("msgId"));
    engine::Log::Info(
        Format("RecvPlatformMsg msgId={0}", static_cast<std::int32_t>(message)));  // the rest may be signed
    if (message == PlatformMessage::WxPayResult) PayMgr::Instance().OnWxPayFinish(jsonStr);
    if (message == PlatformMessage::AlipayResult) PayMgr::Instance().OnAliPayFinish(jsonStr);
}

void GameSdkMonoMgr::GetAuthorizationStatus(const String& status) {
    HOT_PATCH(GameSdkMonoMgr, GetAuthorizationStatus, status);
    // The action takes no argument, so it learns that an answer came but not which; the status
    // reaches only the patch hook.
    CallIfSet(IosAuthAction);
}

}  // namespace rail::online
