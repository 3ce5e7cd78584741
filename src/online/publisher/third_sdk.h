#pragma once

#include <cstdint>

#include "base/object/shared.h"
#include "engine/assets/asset.h"
#include "online/analytics/data_reporter.h"

// The contracts of the publisher's bridge, which serves builds that have no channel of their own.
namespace rail::online {

enum class EChannelSdkType : std::int32_t { Default, Zumazuma, Taptap, Haoyoukuaibao };
enum class EDataSDKType : std::int32_t { Solar };

// The resource "SdksConfig". The initial values apply when a build has none.
class SdksConfig final : public engine::Asset {
public:
    struct ZumazumaSection {
        String merchant_id = "3648", app_id = "7173", server_id = "6330", server_name = "zumazuma区";
        String app_key;
        String sandboxKey = "11";
    };
    struct KeySection {
        String Key;
    };
    struct ReyunSection {
        String appKeyAndroid, appKeyIos, userCode;
        bool isDebugModel = true, logEnabled = true, isGDPRArea = false;
    };

    ZumazumaSection Zumazuma;
    KeySection Taptap, Haoyoukuaibao;
    ReyunSection reyun;
};

struct CreateRoleInfo {
    String roleName, roleId;
};
struct NotifyZoneInfo {
    String serverId, serverName, roleId, roleName;
};
struct ZumaPayInfo {
    std::int32_t total_fee = 0, game_money = 0;
    String out_trade_no, subject, body, extension_info, notify_url, order_sign;
};

// Results, whose fields are JSON members to scripts. A status of 0 is success.
struct InitCallbackInfo {
    std::int32_t status = -1;
};
struct LoginCallbackInfo {
    std::int32_t status = -1;
    String uid = "0", username = "", accessToken = "";
};
struct PayCallbackInfo {
    std::int32_t status = -1;
};
struct AccountUnregisterCallbackInfo {
    std::int32_t status = -1;
};

// Implementers are `Object`s.
class ISdkCallback {
public:
    virtual void OnInit(const InitCallbackInfo&) {}
    virtual void OnLogin(const LoginCallbackInfo&) {}
    virtual void OnPay(const PayCallbackInfo&) {}
    virtual void OnAccountUnregister(const AccountUnregisterCallbackInfo&) {}

protected:
    ~ISdkCallback() = default;
};

// A channel SDK or a data SDK. This class itself does nothing, and stands for the channels whose SDK isn't linked.
class IThirdSDK : public Object, public ISdkCallback {
public:
    virtual void Init(const SdksConfig&) {}

    virtual void Login(const String& /*roleName*/) {}  // only the data SDK uses the name
    virtual void Logout() {}
    virtual void SwitchAccount() {}
    virtual void AccountUnregister(const String& /*jsonStr*/) {}
    virtual void CreateRole(const CreateRoleInfo&) {}
    virtual void NotifyZone(const NotifyZoneInfo&) {}
    virtual void Pay(const ZumaPayInfo&) {}
    virtual String GetUserInfo() { return ""; }

    virtual void TrackRegister(const MSdkDataReporterArgsTrackRegister&) {}
    virtual void TrackLogin(const MSdkDataReporterArgsTrackLogin&) {}
    virtual void TrackEnterGame(const String& /*accountId*/) {}
    virtual void TrackOrder(const MSdkDataReporterArgsTrackOrder&) {}
    virtual void TrackIAP(const MSdkDataReporterArgsTrackIAP&) {}
    virtual void TrackCustom(const MSdkDataReporterArgsTrackCustom&) {}
    virtual String GetDistinctId() { return ""; }
};

}  // namespace rail::online
