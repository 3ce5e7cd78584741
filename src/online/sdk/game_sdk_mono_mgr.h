#pragma once

#include <functional>
#include <vector>

#include "core/util/singletons.h"
#include "engine/lua/value.h"
#include "engine/time/routine.h"
#include "online/publisher/third_sdk.h"
#include "online/sdk/channels.h"
#include "online/sdk/platform_services.h"

namespace rail::online {

// The facade of all platform SDKs. It passes requests on to the build's channel, or without one to the publisher's
// bridge, sends events to every reporter, and hands results to the script that asked, mostly as JSON.
class GameSdkMonoMgr final : public AMonoSingleton<GameSdkMonoMgr>, public ISdkCallback {
public:
    using JsonCallback = std::function<void(String json)>;
    using OauthCallback = std::function<void(bool isSuccess, String msg)>;
    using Table = const Shared<engine::LuaTable>&;

    static Ref<GameSdkMonoMgr> Instance() { return AMonoSingleton::Instance(); }
    static void StartIOSAuth(const std::function<void()>& finish) { finish(); }  // this build asks for no consent
    void InitSdk();  // after the version check; until then there is no channel and no reporter
    void Init() override { InitSdk(); }
    void CallCoroutine(engine::Routine routine);

    // Accounts. A callback replaces the previous one of its kind. Only the sign-in that was begun last is reported, and
    // none after a logout.
    void ChannelLogin(JsonCallback lf);
    // The first of `LoginSdk` with that flag. An unknown type fails to the previous callback.
    void SelectLogin(const String& loginType, JsonCallback lf);
    void Logout();
    void AccountUnregister(JsonCallback cb, const String& jsonStr);
    void BindAccount(std::function<void()> cb);
    void OpenUserCenter(const String& nickName, const String& jsonExtra);
    void CheckGooglePCOauth(OauthCallback cb);
    void SetLfCheckGooglePCOauth(OauthCallback cb) { LfCheckGooglePCOauth = std::move(cb); }
    void SetLogoutCallback(std::function<void()> lf);
    void ClearLogoutCallback();
    void SetCallbackSdkViewShownChanged(std::function<void(bool isShown)> cb);
    void ClearCallbackSdkViewShownChanged();
    void NotifyZone(const String& jsonStr);
    std::int32_t UseChannelLogin() { return MSdkChannel ? MSdkChannel->UseChannelLogin() : 0; }
    std::int32_t GetLoginType() { return MSdkChannel ? MSdkChannel->GetLoginType() : -1; }
    String GetSecondaryChannelFlag() { return MSdkChannel ? MSdkChannel->GetSecondaryChannelFlag() : ""; }

    // Payment and sharing. The two purchases return false without a channel.
    bool ChannelPay(const String& jsonStr);  // all members are strings, even the numbers
    bool ChannelPayWithProductId(const String& productId);
    void ChannelConfirmPendingPurchase();
    void SetChannelProductList(std::vector<String> list);
    std::int32_t IsUseCommonPay() { return MSdkChannel ? 1 : 0; }
    EChannelSdkType ChannelType();  // `Default`, unless a patch names the publisher's SDK
    void StartShare(const Value& ignored, std::function<void(std::int32_t result, String target)> cb);

    // Reports (game_sdk_reports.cpp). Those named "Anyway" ignore the reporter's lists, and go to the first with that
    // flag; custom events, like the lists themselves, go to each one with it.
    void SetDontTrackEventDict(const String& flag, const Shared<Collection>& dict);
    void SetCustomEventDict(const String& flag, const Shared<Collection>& attributes);
    void TrackRegister(const EventProperties& customAttributes, const String& register_type,
                       const String& register_status);
    void TrackLogin(const EventProperties& customAttributes, const String& login_type, const String& login_status);
    void TrackBuy(Table table);
    void TrackOrder(Table table);
    void TrackEnterGame(Table table);
    void TrackCreateRole(Table table);
    void TrackUpdateRole(Table table);
    void TrackCustom(const String& customEventName, const EventProperties& attributes);
    void SelectTrackRegisterAnyway(const String& flag, const EventProperties& customAttributes,
                                   const String& register_type, const String& register_status);
    void SelectTrackLoginAnyway(const String& flag, const EventProperties& customAttributes, const String& login_type,
                                const String& login_status);
    void SelectTrackBuyAnyway(const String& flag, Table table);
    void SelectTrackOrderAnyway(const String& flag, Table table);
    void SelectTrackEnterGameAnyway(const String& flag, Table table);
    void SelectTrackCreateRoleAnyway(const String& flag, Table table);
    void SelectTrackUpdateRoleAnyway(const String& flag, Table table);
    void SelectTrackCustomAnyway(const String& sdkFlag, const String& customEventName,
                                 const EventProperties& attributes);
    Shared<AMSdkDataReporter> GetOneDataReporter(const String& flag) const;  // null if none has that flag

    // The publisher's bridge. These are null until it is set up.
    Shared<IThirdSDK> CurChannelSdk() const;
    Shared<IThirdSDK> CurDataSdk() const;
    Shared<IThirdSDK> CurDataTracker() const { return CurDataSdk(); }
    void OnLogin(const LoginCallbackInfo& info) override;
    void OnPay(const PayCallbackInfo& info) override;
    void OnAccountUnregister(const AccountUnregisterCallbackInfo& info) override;
    // Results of the channel and the extra logins.
    void OnLoginByChannel(const SdkChannelOnLoginInfo& info);
    void OnLoginBySelect(const MSdkLoginArgsOnLogin& info);
    void OnLogoutCallback(bool isSuccess, const String& msg);
    void OnPayByChannel(const MSdkChannelArgsOnPay& args);
    void OnDestroyAccountCallback(std::int32_t status);
    void OnBindSuccess();
    void OnSdkViewShownChanged(bool isShown);
    void OnCheckGooglePCOauth(bool isSuccess, const String& msg);
    // Messages that the platform sends to this object by name.
    void RecvPlatformMsg(const String& jsonStr);
    void GetAuthorizationStatus(const String& status);

    // Shared, so that a callback may run `InitSdk` again.
    Shared<AMSdkChannel> MSdkChannel;
    std::vector<Shared<AMSdkDataReporter>> DataReporterSdk;
    std::vector<Shared<AMSdkLogin>> LoginSdk;
    Shared<AMSdkShare> ShareSdk;  // null if the build uses none, as is the next
    Shared<AMSdkPush> PushSdk;

    std::int32_t swUseShare = 0;  // an `SdkSwitch`
    String swShareSubject = "", swShareText = "", swShareUrl = "";
    std::function<void()> LfLogoutCallback;  // called once
    std::function<void(bool isShown)> LfCallbackSdkViewShownChanged;
    OauthCallback LfCheckGooglePCOauth;
    std::function<void()> IosAuthAction;

protected:
    void Awake() override;
    void OnApplicationPause(bool pauseStatus) override;
    void OnApplicationQuit() override;

private:
    void InitDataReporter(const String& channel);
    void InitMSdkLogin();
    void InitCnTracking(const String& channel);
    void OnChannelLogin(const String& json);
    template <class Args>
    void ReportToAll(void (AMSdkDataReporter::*report)(const Args&), const Args& args) const;
    template <class Args>
    void ReportTo(const String& flag, void (AMSdkDataReporter::*report)(const Args&), const Args& args) const;
    template <class Args>
    void ReportToEach(const String& flag, void (AMSdkDataReporter::*report)(const Args&), const Args& args) const;

    JsonCallback _lfLogin, _lfAccountUnregister;
    bool _isSigningIn = false;       // the latest sign-in has no result yet
    Ref<AMSdkLogin> _selectedLogin;  // null while the channel signs in, and after a logout
    std::function<void()> _lfBindSuccess;
    std::function<void(std::int32_t result, String target)> ShareSdkCallback;
};

}  // namespace rail::online
