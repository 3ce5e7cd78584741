#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "core/settings/sdk_runtime_setting.h"
#include "core/util/singletons.h"
#include "data/framework/manager_base.h"

namespace rail::online {

// The Wendrel publisher's channel. Its SDK isn't linked into this build, so the requests to it do nothing unless a
// patch carries them out.
class ChannelWendrelMgr final : public SdkMonoSingleton<ChannelWendrelMgr> {
public:
    using PayCallback =
        std::function<void(bool success, String productID, String orderId, String nonce, String transactionId)>;

    static String AppId();
    static String ServerId();
    static void Log(const String& msg);

    void Init() override;
    void Login();
    void SignOut();
    void Services(const String& nickName, const String& jsonExtra);
    void UserCenter(const String& nickName, const String& jsonExtra);
    void AppReview(const String& nickName, const String& jsonExtra);
    void EvtTrack(const String& eventFlag);
    void QueryWithProducts(const std::vector<String>& productIds);
    void QueryPendingTransaction();
    String GetProductDisplayPrice(const String& productId);
    void PayWithProductID(const String& productId, const String& nonce, const String& extraJson,
                          const PayCallback& callback);

    // The SDK's results. Each calls `_luaFuncPay` at most once.
    void OnPaySuccessWendrel(const String& productID, const String& orderId, const String& nonce,
                             const String& transactionId);
    void OnPayFailOrCancel();

    static inline String UID = "";
    String AppKey = SdkRuntimeSetting::Get().accounts.wendrelAppKey;
    String Channel = "and_tw_tavo";
    String LangId = "tw";
    PayCallback _luaFuncPay;  // for the patch that starts a purchase to set
};

class GSDKManager final : public ManagerBase {
public:
    static constexpr std::string_view busName = "GSDKManager";
};

}  // namespace rail::online
