#include "online/payment/google_pay.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/time/callback.h"
#include "engine/time/routine.h"
#include "online/sdk/extern_settings.h"

namespace rail::online {

using engine::NativeBridge;

namespace {

constexpr const char* billingListenerName = "PlayBillingListener";

bool HasPlayerActivity() { return IsVendorInstalled(playerActivityClass); }

Value NewBillingListener() {
    return NativeBridge::Make("com.brelm.googlepay.GoogleBillingListener",
                              {billingListenerName, "OnPaySuccess", "OnProductDetailsSus", "OnPayFail", "OnPayEnd",
                               "OnQueryPurchases", "OnProductDetailsSusFail"});
}

engine::Routine DelayQueryPendingInapp(Ref<MSdkPayGoogle> store) {
    co_await engine::Seconds{1};
    if (store) store->manager.queryPurchasesInapp();
}

}  // namespace

void PlayBillingManager::Initialize() {
    if (billingHelper) return;
    billingManager = NativeBridge::Make("com.brelm.googlepay.GoogleBillingManager");
    billingHelper = NativeBridge::GetClass("com.brelm.googlepay.GoogleBillHelper");
    billingHelper->Call("setLogLevel", {LogLevel});
    if (!HasPlayerActivity()) Log("Initialize Return currentActivity == null");
}

bool PlayBillingManager::pay(const String& itemId, const String& productType, const String& orderId) {
    const std::string order = Format("itemId={0} productType={1} orderId={2}", itemId, productType, orderId);
    Log("pay " + order);
    if (!HasPlayerActivity()) {
        Log("pay currentActivity == null " + order);
        return false;
    }
    const Value listener = NewBillingListener();
    Log("pay onQuerySkuDetailsAsync " + order);
    billingHelper->Call("onQuerySkuDetailsAsync", {listener, productType, itemId, orderId});
    return true;
}

void PlayBillingManager::Consume(const String& productId) { billingHelper->Call("tryConsume", {productId}); }

void PlayBillingManager::queryPurchases(const String& productType) {
    if (HasPlayerActivity()) billingHelper->Call("queryPurchases", {productType, NewBillingListener()});
}

void PlayBillingManager::Log(std::string_view msg) {
    if (LogLevel > 0) engine::Log::Info(Format("[MSdkPay][GooglePay][Engine]:{0}", msg));
}

void MSdkPayGoogle::Init(const MSdkPayArgsInit& /*args*/) {
    const std::int32_t logLevel = MSDKExternSetting::GooglePayLogLevel;
    PlayBillingManager::LogLevel = logLevel != 0 ? logLevel : SdkRuntimeSetting::Get().googlePaySetting.logLevel;
    engine::GameObject& receiver = engine::GameObject::Create(billingListenerName);
    engine::GameObject::KeepAcrossScenes(receiver);
    auto& listener = receiver.AddComponent<PlayBillingListener>();
    listener.store = this;
    manager.Initialize();
    engine::RoutineScheduler::Get().Start(listener, DelayQueryPendingInapp(this));
}

void MSdkPayGoogle::Purchase(const MSdkPayArgsPurchase& args) {
    if (!manager.payInapp(args.ProductId, args.OrderId)) OnPayFinish({});
}

void MSdkPayGoogle::ListenOnPayResult(bool success, const String& result) {
    MSdkPayArgsOnPayFinish finish;
    try {
        if (success) {
            const JsonObject purchase(result);
            finish = {.Success = true,
                      .ProductId = purchase.TextOr("goodId", MSdkPayArgsOnPayFinish::unknownProduct),
                      .Receipt = purchase.TextOr("receipt", ""),
                      .Signature = purchase.TextOr("signature", "")};
        }
    } catch (const Exception& error) {
        // Reported as a failure, so that the shop doesn't wait forever. The store keeps the purchase open.
        engine::Log::Error(Format("The store's purchase result can't be read: {0}", error.Message()));
    }
    if (finish.Success && MSDKExternSetting::ForceConsume == 1) {
        engine::Callback::Run([&] { manager.Consume(finish.ProductId); });  // the shop waits even if this fails
    }
    OnPayFinish(finish);
}

// The results of these two hold receipts, which stay out of the log.
void PlayBillingListener::OnPaySuccess(const String& result) {
    PlayBillingManager::Log("OnPaySuccess");
    store->ListenOnPayResult(true, result);
}

void PlayBillingListener::OnQueryPurchases(const String&) { PlayBillingManager::Log("OnQueryPurchases"); }

void PlayBillingListener::OnPayFail(const String& result) {
    PlayBillingManager::Log(String("OnPayFail result=", result));
    store->ListenOnPayResult(false, result);
}

void PlayBillingListener::OnPayEnd(const String& result) {
    PlayBillingManager::Log(String("OnPayEnd result=", result));
}

void PlayBillingListener::OnProductDetailsSus(const String& result) {
    PlayBillingManager::Log(String("OnProductDetailsSus result=", result));
}

void PlayBillingListener::OnProductDetailsSusFail(const String& result) {
    PlayBillingManager::Log(String("OnProductDetailsSusFail result=", result));
    store->ListenOnPayResult(false, result);
}

}  // namespace rail::online
