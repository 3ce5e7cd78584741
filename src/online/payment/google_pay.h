#pragma once

#include "engine/platform/native_bridge.h"
#include "engine/scene/behaviour.h"
#include "online/sdk/sdk_interfaces.h"

namespace rail::online {

// Our Android plugin in front of Google Play billing. It replies with messages to the `PlayBillingListener`.
class PlayBillingManager {
public:
    static inline std::int32_t LogLevel = 0;  // logs when positive

    void Initialize();
    // These return false if they can't ask the plugin.
    bool payInapp(const String& itemId, const String& orderId) { return pay(itemId, "inapp", orderId); }
    bool pay(const String& itemId, const String& productType, const String& orderId);
    void Consume(const String& productId);
    void queryPurchasesInapp() { queryPurchases("inapp"); }
    void queryPurchases(const String& productType);
    static void Log(std::string_view msg);

private:
    Shared<engine::NativeObject> billingManager, billingHelper;
};

// The main store of builds for Google Play.
class MSdkPayGoogle final : public AMSdkPay {
public:
    void Init(const MSdkPayArgsInit& args) override;  // a second later, also asks for purchases that are still open
    void Purchase(const MSdkPayArgsPurchase& args) override;
    void Consume(const MSdkPayArgsConsume& args) override { manager.Consume(args.ProductId); }
    void ListenOnPayResult(bool success, const String& result);

    PlayBillingManager manager;
};

// Receives the plugin's messages, which are sent to this object by name.
class PlayBillingListener final : public engine::Behaviour {
public:
    void OnPaySuccess(const String& result);
    void OnPayFail(const String& result);
    void OnPayEnd(const String& result);
    void OnProductDetailsSus(const String& result);
    void OnProductDetailsSusFail(const String& result);
    void OnQueryPurchases(const String& result);

    Ref<MSdkPayGoogle> store;
};

}  // namespace rail::online
