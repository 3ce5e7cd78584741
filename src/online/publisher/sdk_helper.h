#pragma once

#include "base/object/ref.h"
#include "online/publisher/third_sdk.h"

namespace rail::online {

// Holds the bridge's two SDKs, and passes the native SDK's results to the channel SDK and then to the game.
class SDKsManager final : public Object, public ISdkCallback {
public:
    // Replaces the current instance. Initializes the data SDK but not the channel SDK. `sdksConfig` may be null.
    static Shared<SDKsManager> Create(EChannelSdkType channelSdkType, EDataSDKType dataSDKType,
                                      Shared<SdksConfig> sdksConfig);
    static Shared<SDKsManager> Inst();  // null before the first `Create`

    void OnInit(const InitCallbackInfo& info) override { Forward(&ISdkCallback::OnInit, info); }
    void OnLogin(const LoginCallbackInfo& info) override { Forward(&ISdkCallback::OnLogin, info); }
    void OnPay(const PayCallbackInfo& info) override { Forward(&ISdkCallback::OnPay, info); }
    void OnAccountUnregister(const AccountUnregisterCallbackInfo& info) override {
        Forward(&ISdkCallback::OnAccountUnregister, info);
    }

    Shared<IThirdSDK> CurChannelSDK = MakeShared<IThirdSDK>();
    Shared<IThirdSDK> CurDataSDK;         // may be null
    Ref<Object> gameSdkCallbackListener;  // an `ISdkCallback`
    Shared<SdksConfig> sdkConfig;

private:
    template <class Info>
    void Forward(void (ISdkCallback::*handler)(const Info&), const Info& info) const {
        (*CurChannelSDK.*handler)(info);
        if (auto* game = dynamic_cast<ISdkCallback*>(gameSdkCallbackListener.Get())) (game->*handler)(info);
    }
};

// Sets the bridge up from the resource "SdksConfig".
class GameSdkMgr final : public Object {
public:
    static GameSdkMgr& Inst();

    void Init(EChannelSdkType channelSdkType = EChannelSdkType::Zumazuma);
    void InitChannelSdk() const;
    Shared<IThirdSDK> ChannelSdk() const { return _manager ? _manager->CurChannelSDK : nullptr; }
    Shared<IThirdSDK> DataSdk() const { return _manager ? _manager->CurDataSDK : nullptr; }

private:
    Shared<SDKsManager> _manager;
};

// The game's entry to the bridge. Each operation does nothing, or returns null, without the SDK it needs.
class SdkHelper {
public:
    static Shared<IThirdSDK> GetChannelSdk() { return GameSdkMgr::Inst().ChannelSdk(); }
    static bool HasChannelSdk();  // logs if not
    static void ChannelInit();
    static void ChannelLogin() { OnChannel(&IThirdSDK::Login, String()); }
    static void ChannelLogout() { OnChannel(&IThirdSDK::Logout); }
    static void ChannelSwitchAccount() { OnChannel(&IThirdSDK::SwitchAccount); }
    static void AccountUnregister(const String& jsonStr) { OnChannel(&IThirdSDK::AccountUnregister, jsonStr); }
    static String ChannelGetUserInfo() { return OnChannel(&IThirdSDK::GetUserInfo); }
    static void ChannelPay(const ZumaPayInfo& info) { OnChannel(&IThirdSDK::Pay, info); }
    static void NotifyZone(const NotifyZoneInfo& info) { OnChannel(&IThirdSDK::NotifyZone, info); }
    static void CreateRole(const CreateRoleInfo& info) { OnChannel(&IThirdSDK::CreateRole, info); }

    static Shared<IThirdSDK> GetDataSdk() { return GameSdkMgr::Inst().DataSdk(); }
    static bool HasDataSdk() { return GetDataSdk() != nullptr; }
    static String GetDistinctId() { return OnData(&IThirdSDK::GetDistinctId); }
    static void TrackRegister(const MSdkDataReporterArgsTrackRegister& event) {
        OnData(&IThirdSDK::TrackRegister, event);
    }
    static void TrackLogin(const MSdkDataReporterArgsTrackLogin& event) { OnData(&IThirdSDK::TrackLogin, event); }
    static void TrackOrder(const MSdkDataReporterArgsTrackOrder& event) { OnData(&IThirdSDK::TrackOrder, event); }
    static void TrackIAP(const MSdkDataReporterArgsTrackIAP& event) { OnData(&IThirdSDK::TrackIAP, event); }
    static void TrackCustom(const String& customEventName, const EventProperties& attributes) {
        OnData(&IThirdSDK::TrackCustom, MSdkDataReporterArgsTrackCustom{customEventName, attributes});
    }

private:
    template <class R, class... A>
    static R OnChannel(R (IThirdSDK::*operation)(const A&...), const A&... arguments) {
        const Shared<IThirdSDK> sdk = GetChannelSdk();
        return sdk ? (*sdk.*operation)(arguments...) : R();
    }
    template <class R, class... A>
    static R OnData(R (IThirdSDK::*operation)(const A&...), const A&... arguments) {
        const Shared<IThirdSDK> sdk = GetDataSdk();
        return sdk ? (*sdk.*operation)(arguments...) : R();
    }
};

// The bridge's own log: information, warnings and errors.
struct SdkLog {
    static void i(const String& s);
    static void w(const String& s);
    static void e(const String& s);
    static void SetIsLog(bool v) { isLog = v; }

    static inline bool isLog = true;
    static inline String SdkLogTag = "SdkLog";
};

}  // namespace rail::online
