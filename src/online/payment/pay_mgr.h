#pragma once

#include <array>
#include <vector>

#include "base/value/callable.h"
#include "core/util/singletons.h"
#include "online/sdk/channels.h"
#include "online/sdk/sdk_interfaces.h"

namespace rail::online {

enum class EPayPlatform : std::int32_t { Default, iOS, Android, Channel };

// The ids of messages between the game and its Android helper class.
enum class PlatformMessage : std::int32_t { AlipayOrder = 5, AlipayResult, WxPayOrder, WxPayResult };

// Routes each kind of purchase to its back end, and the result to the script that asked. The game server verifies the
// receipt and grants the goods.
class PayMgr final : public ASingleton<PayMgr> {
public:
    using Callback = Shared<Callable>;  // its arguments depend on the back end

    using ASingleton::Init;
    void Init(const std::vector<String>& goods);

    // The main store. The callback gets (JSON, receipt, signature), once. A result that names its product answers the
    // latest purchase of that product, any other the latest purchase of all. Without a match, it goes to the script's
    // restore handler.
    void MainPay(const String& jsonStr, Callback cb);
    void MainConsume(const String& jsonStr);
    void OnMainPayFinish(const MSdkPayArgsOnPayFinish& args);

    // The Xok store. The callback gets (success, data, signature), once. In this and the ways below, a purchase
    // replaces the callback of the one before it.
    void PayByXok(const String& productId, Callback cb);
    void OnXokPayFinish(bool isSuccess, const String& inAppPurchaseData, const String& inAppDataSignature);

    // The channel, whose result is JSON, or the publisher's SDK, whose result is a bool.
    void CallChannelPay(Callback cb, const String& jsonStr);
    void OnCommonChanelPayFinish(const MSdkChannelArgsOnPay& args);
    void OnChannelPayFinish(bool isSuccess) { Answer(Way::Channel, {isSuccess}); }

    // Through the Android helper class. The callback gets its message.
    void CallAndroidAlipay(Callback cb, const String& orderInfo);
    void OnAliPayFinish(const String& jsonStr);
    void InitWxApi(const String& wxAppId, const String& wxPartnerId);
    void CallAndroidWxPay(Callback cb, const String& prepayid, const String& noncestr, const String& timestamp,
                          const String& sign);
    void OnWxPayFinish(const String& jsonStr);

    // For purchases that a patch carries out, in whichever way.
    void ValidatePurchase(const String& /*str*/, Callback cb) { CallbackOf(Way::Patch) = std::move(cb); }
    void OnPurchaseFinish(bool isSuccess, const String& msg);

    static void OpenWaiting();
    static void CloseWaiting();
    void SetIsUsePayCallbackDelay(bool v) { IsUsePayCallbackDelay = v; }

    bool IsUsePayCallbackDelay = false;  // delays a channel's success, so that the server is notified first
    float PayCallbackDelay = 2;          // in seconds
    std::int32_t PAY_SUCCESS = 0;
    Shared<AMSdkPay> MainMSdkPay;  // null in builds without a main store

private:
    enum class Way : std::uint8_t { Xok, Channel, Alipay, WxPay, Patch };
    struct StorePurchase {
        String product;
        Callback callback;
    };

    Callback& CallbackOf(Way way) { return _callbacks[static_cast<std::size_t>(way)]; }
    // The callback stays: a channel or wallet may first report that a payment is pending, and later its success.
    void Answer(Way way, const std::vector<Value>& arguments);
    Callback FindWaiting(Way way);  // logs an error if there is none

    Callback TakeStoreCallback(const String& product);

    std::vector<StorePurchase> _storePurchases;  // without a result so far, latest first
    std::array<Callback, 5> _callbacks;          // of the latest purchase in each way
    bool _isInit = false;
    std::vector<String> _goods;
    String _wxAppid = SdkRuntimeSetting::Get().accounts.wxAppId;
    String _wxPartnerid = SdkRuntimeSetting::Get().accounts.wxPartnerId;
};

// Receives Alipay results that the platform sends to this object by name.
class PayListenComp final : public AMonoSingleton<PayListenComp> {
public:
    void onALIPayFinish(const String& jsonStr) { PayMgr::Instance().OnAliPayFinish(jsonStr); }
};

// The web payment of the official PC edition, for scripts.
struct PaySetting {
    static inline std::int32_t CnOcPcWebPayTotal = 0;
    static inline String CnOcPcWebPayTotalDisableTipContent = "充值功能未开放";
    static inline String CnOcPcWebPayTotalDisableTipBtnOk = "确定";
};

}  // namespace rail::online
