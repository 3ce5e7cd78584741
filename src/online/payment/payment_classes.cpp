#include "online/payment/payment_classes.h"

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "online/payment/pay_mgr.h"
#include "online/sdk/channel_wendrel_mgr.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/singleton_call.h"

namespace rail::online {

namespace {

// Only names for scripts.
struct PayLuaface {};
struct PayHelper {};

// Scripts are shared with builds for other stores, where these do something.
void IgnorePurchase(const String& /*productId*/, const PayMgr::Callback& /*cb*/) {}
void IgnorePayCall() {}

EPayPlatform GetPayPlatform() { return EPayPlatform::Android; }
String GetDefaultPayType() { return SdkRuntimeSetting::Get().defaultPayType; }

void DescribePayLuaface(ClassRegistry& classes) {
    classes.Add<PayLuaface>("PayLuaface")
        .Static(
            "InitMgr", +[](const std::vector<String>& goods) { PayMgr::Instance().Init(goods); })
        .Static("PayByXok", onInstance<&PayMgr::PayByXok>)
        .Static("MainPay", onInstance<&PayMgr::MainPay>)
        .Static("MainConsume", onInstance<&PayMgr::MainConsume>)
        .Static("ValidateBuy", onInstance<&PayMgr::ValidatePurchase>)
        .Static("CallAndroidAlipay", onInstance<&PayMgr::CallAndroidAlipay>)
        .Static("InitWxPay", onInstance<&PayMgr::InitWxApi>)
        .Static("CallAndroidWxPay", onInstance<&PayMgr::CallAndroidWxPay>)
        .Static("CallChannelPay", onInstance<&PayMgr::CallChannelPay>)
        .Static("SetIsUsePayCallbackDelay", onInstance<&PayMgr::SetIsUsePayCallbackDelay>)
        .Static("ChannelConfirmPendingPurchase", onInstance<&GameSdkMonoMgr::ChannelConfirmPendingPurchase>)
        .Static("BuyWithWendrel", onInstance<&ChannelWendrelMgr::PayWithProductID>)
        .Static("GetProductDisplayPrice", onInstance<&ChannelWendrelMgr::GetProductDisplayPrice>)
        .Static("GetPayPlatform", GetPayPlatform)
        .Static("GetDefaultPayType", GetDefaultPayType)
        .Static("Buy", IgnorePurchase)
        .Static("PayByIap", IgnorePurchase)
        .Static("ConfirmPendingPurchase", IgnorePayCall)
        .Static(
            "GetTransactionId", +[] { return String(""); });
    classes.Add<PayHelper>("PayHelper")
        .Static("ValideBuy", onInstance<&PayMgr::ValidatePurchase>)
        .Static("OpenWaiting", &PayMgr::OpenWaiting)
        .Static("GetPayPlatform", GetPayPlatform)
        .Static("GetDefaultPayType", GetDefaultPayType)
        .Static("TryPurchase", IgnorePurchase)
        .Static("TestPurchase", IgnorePayCall);
    classes.Add<PaySetting>("PaySetting")
        .StaticField("CnOcPcWebPayTotal", &PaySetting::CnOcPcWebPayTotal)
        .StaticField("CnOcPcWebPayTotalDisableTipContent", &PaySetting::CnOcPcWebPayTotalDisableTipContent)
        .StaticField("CnOcPcWebPayTotalDisableTipBtnOk", &PaySetting::CnOcPcWebPayTotalDisableTipBtnOk)
        .Static(
            "GetCnOcPcWebPayTotal", +[] { return PaySetting::CnOcPcWebPayTotal; })
        .Static(
            "GetCnOcPcWebPayTotalDisableTipContent", +[] { return PaySetting::CnOcPcWebPayTotalDisableTipContent; })
        .Static(
            "GetCnOcPcWebPayTotalDisableTipBtnOk", +[] { return PaySetting::CnOcPcWebPayTotalDisableTipBtnOk; });
}

}  // namespace

void DescribePayment(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.AddEnumeration<EPayPlatform>("EPayPlatform", {{"Default", EPayPlatform::Default},
                                                          {"iOS", EPayPlatform::iOS},
                                                          {"Android", EPayPlatform::Android},
                                                          {"Channel", EPayPlatform::Channel}});
    using Result = MSdkPayArgsOnPayFinish;
    classes.Add<Result>("MSdkPayArgsOnPayFinish")
        .Field("Success", &Result::Success)
        .Field("ProductId", &Result::ProductId)
        .Field("OrderId", &Result::OrderId)
        .Field("Receipt", &Result::Receipt)
        .Field("Signature", &Result::Signature);
    classes.Add<PayMgr>("PayMgr")
        .StaticProperty("Instance", &PayMgr::Instance)
        .Field("IsUsePayCallbackDelay", &PayMgr::IsUsePayCallbackDelay)
        .Field("PayCallbackDelay", &PayMgr::PayCallbackDelay)
        .Field("PAY_SUCCESS", &PayMgr::PAY_SUCCESS)
        .Method("OnPurchaseFinish", &PayMgr::OnPurchaseFinish)
        .Method("OnChannelPayFinish", &PayMgr::OnChannelPayFinish)
        .Static("OpenWaiting", &PayMgr::OpenWaiting)
        .Static("CloseWaiting", &PayMgr::CloseWaiting);
    classes.Add<PayListenComp, engine::Behaviour>("PayListenComp")
        .Method("onALIPayFinish", &PayListenComp::onALIPayFinish);
    classes.Add<PlayBillingListener, engine::Behaviour>("PlayBillingListener")
        .Method("OnPaySuccess", &PlayBillingListener::OnPaySuccess)
        .Method("OnPayFail", &PlayBillingListener::OnPayFail)
        .Method("OnPayEnd", &PlayBillingListener::OnPayEnd)
        .Method("OnProductDetailsSus", &PlayBillingListener::OnProductDetailsSus)
        .Method("OnProductDetailsSusFail", &PlayBillingListener::OnProductDetailsSusFail)
        .Method("OnQueryPurchases", &PlayBillingListener::OnQueryPurchases);
    DescribePayLuaface(classes);
}

}  // namespace rail::online
