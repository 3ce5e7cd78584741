#pragma once

#include <vector>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "core/settings/sdk_runtime_setting.h"
#include "engine/scene/game_object.h"
#include "online/analytics/data_reporter.h"

namespace rail::online {

// The ids of the channels that have a class.
struct MSdkChannelConst {
    static constexpr std::string_view QuickSdk = "quick";
    static constexpr std::string_view Xok = "xok";
    static constexpr std::string_view Parq = "parq";
    static constexpr std::string_view ZumaPC = "zumazuma_pc";
    static constexpr std::string_view Harmony = "harmony";
    static constexpr std::string_view Steam = "steam";
};

// The fields of these two records are JSON members to scripts.
struct SdkChannelOnLoginInfo {
    std::int32_t status = -1;
    String statusCode = "", originSdkMsg = "";
    String uid = "0", username = "", accessToken = "";
    String channelCode = "0", signature = "";
    std::int64_t int64Time = 0;
    String channel = "", loginType = "";
};

struct MSdkChannelArgsOnPay {
    std::int32_t Status = 0;
    String originSdkResult;
    std::uint32_t unAppID = 0;
    std::uint64_t ulOrderID = 0;
};

struct MSdkChannelArgsPay {
    String OriginJsonStr;
    String ProductID, ProductName, ProductDesc, Quantifier;
    String CpOrderID;    // the game's order number
    String CallbackUrl;  // where the channel notifies the game server
    String ExtrasParams;
    double Price = 0, Amount = 0;
    std::int32_t Count = 0, ServerID = 0;
    std::int64_t RoleID = 0;
    std::int32_t Audit = 0, Sandbox = 0;
};

struct ChannelRow;

// A store or publisher with its own accounts and payment. No channel's SDK is linked into this build, so the operations
// only offer patch points, and the channels differ in their row in channels.cpp. Results go to the `GameSdkMonoMgr`.
class AMSdkChannel : public Object {
public:
    explicit AMSdkChannel(const ChannelRow& row) : _row(row) {}
    void Init(engine::GameObject& parent);

    virtual void Login() { OfferToPatch("Login"); }
    virtual void Logout() { OfferToPatch("Logout"); }
    virtual void DestroyAccount(const String& /*jsonStr*/) {}
    virtual void BindAccount() { OfferToPatch("BindAccount"); }
    virtual void OpenUserCenter() { OfferToPatch("OpenUserCenter"); }
    virtual void CheckGooglePCOauth() {}
    virtual void OnEnterGame() {}
    virtual void Pay(const MSdkChannelArgsPay& /*args*/) { OfferToPatch("Pay"); }
    virtual void ConfirmPendingPurchase() {}
    virtual void Exit() {}
    void SetProductList(std::vector<String> products);  // ignores an empty list

    virtual std::int32_t UseChannelLogin() { return 1; }
    virtual std::int32_t GetLoginType();
    String GetChannelFlag() const;
    virtual String GetSecondaryChannelFlag() const { return ""; }
    bool UseChannelDataReport() const;
    virtual Shared<AMSdkDataReporter> CreateChannelDataReporter() { return nullptr; }
    const std::vector<String>& GetProductList() const { return ProductList; }

    Ref<engine::GameObject> ThirdSdkListener;  // for components that receive the SDK's messages

protected:
    std::string_view ClassId() const;

private:
    void OfferToPatch(std::string_view operation);

    const ChannelRow& _row;
    std::vector<String> ProductList;
};

struct MSdkChannelCreator {
    static Shared<AMSdkChannel> CreateChannel(std::string_view channelFlag);  // null for an unknown id
};

// The channels whose SDK bindings call back.
class MSDKChannelSteam final : public AMSdkChannel {
public:
    static inline std::int32_t useChannelLogin = 1;

    using AMSdkChannel::AMSdkChannel;
    std::int32_t UseChannelLogin() override { return useChannelLogin; }
    void OnInitialized() {}
    void OnLogin(bool success, const String& loginTicket, const String& steamId);
    void OnPay(std::uint32_t /*unAppID*/, std::uint64_t /*ulOrderID*/, std::uint8_t /*bAuthorized*/) {}
};

class MSdkChannelZumaPC final : public AMSdkChannel {
public:
    using AMSdkChannel::AMSdkChannel;
    void IgnoreCallback(const String& /*buf*/, std::int32_t /*buflen*/) {}  // registered under the names of the four
};

class MSdkChannelXok final : public AMSdkChannel {
public:
    using AMSdkChannel::AMSdkChannel;
    void OnLoginSuccess(const String& viewId, const String& accessToken);
    void OnLoginFail();
    void OnPaySuccess(const String& inAppPurchaseData, const String& inAppDataSignature);
    void OnPayFail();

    String ApiToken = SdkRuntimeSetting::Get().accounts.xokApiToken;
    bool IsSandbox = false;
};

class MSdkChannelHarmony final : public AMSdkChannel {
public:
    using AMSdkChannel::AMSdkChannel;
    void OnLogin(const String& status, const String& data);
    void OnPay(const String& /*status*/, const String& /*data*/) {}
};

class MSdkChannelParq final : public AMSdkChannel {
public:
    using AMSdkChannel::AMSdkChannel;
    std::int32_t UseChannelLogin() override;  // 2 if a patch takes the point over
    std::int32_t GetLoginType() override;
    void OnLoginSuccess(const String& /*openId*/, const String& /*signature*/, std::int64_t /*time*/,
                        const String& /*token*/) {}
    void OnLogoutCallback(bool isSuccess, const String& msg);
    void OnBindSuccess();
    void OnViewShownChanged(bool isShown);
    void OnPayResult(std::int32_t /*status*/) {}
    void OnCheckGooglePCOauth(bool /*success*/, const String& /*msg*/) {}
};

}  // namespace rail::online
