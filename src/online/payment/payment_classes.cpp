/*
 * Registers the payment classes with a ClassRegistry under the names that scripts use.
 * DescribePayment is the way in: it adds the engine's types, the platform enumeration, the store
 * types and the two listeners, and ends with PayMgr and its static helper classes. The static
 * names that do real work mostly forward to the one PayMgr instance, so a purchase begun through
 * PayLuaface and a result reported to PayMgr meet in the same stored callbacks. The quoted strings
 * are what scripts depend on. A C++ member can be renamed freely as long as its string stays.
 */
#include "online/payment/payment_classes.h"

#include "base/registry/class_builder.h"
#include "engine/describe.h"
#include "engine/lua/routine.h"
#include "online/payment/google_pay.h"
#include "online/payment/pay_mgr.h"
#include "online/sdk/channel_wendrel_mgr.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/singleton_call.h"

namespace rail::online {

namespace {

// Only names for scripts.
struct PayLuaface {};
struct PayHelper {};
struct WxPayHelper {};

// Scripts are shared with builds for other stores, where these do something.
void IgnorePurchase(const String& /*productId*/, const PayMgr::Callback& /*cb*/) {}
void IgnorePayCall() {}

// Fixed for this build. PayMgr's own GetCurPayPlatform answers Default instead, so the two names
// are not interchangeable.
EPayPlatform GetPayPlatform() { return EPayPlatform::Android; }
String GetTransactionId() { return ""; }
// Read on each call and not once at registration, so scripts get the setting's current value.
String GetDefaultPayType() { return SdkRuntimeSetting::Get().defaultPayType; }

// The records that go into and come out of a main store, then the store classes themselves.
void DescribeStores(ClassRegistry& classes) {
    classes.Add<MSdkPayArgsInit>("MSdkPayArgsInit").Field("Goods", &MSdkPayArgsInit::Goods);
    classes.Add<MSdkPayArgsPurchase>("MSdkPayArgsPurchase")
        .Field("ProductId", &MSdkPayArgsPurchase::ProductId)
        .Field("OrderId", &MSdkPayArgsPurchase::OrderId);
    classes.Add<MSdkPayArgsConsume>("MSdkPayArgsConsume").Field("ProductId", &MSdkPayArgsConsume::ProductId);
    using Result = MSdkPayArgsOnPayFinish;
    // This is the record that PayMgr::OnMainPayFinish takes. ProductId is what ties a result to a
    // waiting purchase, and Receipt and Signature travel on to that purchase's callback.
    classes.Add<Result>("MSdkPayArgsOnPayFinish")
        .Field("Success", &Result::Success)
        .Field("ProductId", &Result::ProductId)
        .Field("OrderId", &Result::OrderId)
        .Field("Receipt", &Result::Receipt)
        .Field("Signature", &Result::Signature);
    classes.Add<AMSdkPay>("AMSdkPay")
        .Method("Init", &AMSdkPay::Init)
        .Method("Purchase", &AMSdkPay::Purchase)
        .Method("Consume", &AMSdkPay::Consume)
        .Method("SetOnPayFinishAction", &AMSdkPay::SetOnPayFinishAction)
        .Method("OnPayFinish", &AMSdkPay::OnPayFinish);
    // AMSdkPay is given as the base, so its methods are not listed again and only the addition for
    // Google appears here.
    classes.Add<MSdkPayGoogle, AMSdkPay>("MSdkPayGoogle")
        .Method("ListenOnPayResult", &MSdkPayGoogle::ListenOnPayResult);
}

// Adds what belongs to PayMgr alone. The builder comes in by reference because the caller goes on
// adding the shared purchase calls to it. ValidatePurchase, and CallAndroidWxpay through it,
// starts no payment: it ignores its string and only stores the callback for the patch way,
// replacing the one before.
void DescribePayMgr(ClassBuilder<PayMgr>& manager) {
    // Init needs its signature spelt out: the class also brings in ASingleton's Init, so the bare
    // name would be ambiguous. The + before a lambda turns it into a plain function pointer, whose
    // type states the parameters. Scripts can change the delay fields and PAY_SUCCESS but can only
    // read MainMSdkPay.
    manager.StaticProperty("Instance", &PayMgr::Instance)
        .Field("IsUsePayCallbackDelay", &PayMgr::IsUsePayCallbackDelay)
        .Field("PayCallbackDelay", &PayMgr::PayCallbackDelay)
        .Field("PAY_SUCCESS", &PayMgr::PAY_SUCCESS)
        .ReadOnlyField("MainMSdkPay", &PayMgr::MainMSdkPay)
        .Method<PayMgr, void, const std::vector<String>&>("Init", &PayMgr::Init)
        .Method("ValidatePurchase", &PayMgr::ValidatePurchase)
        .Method("OnMainPayFinish", &PayMgr::OnMainPayFinish)
        .Method("OnXokPayFinish", &PayMgr::OnXokPayFinish)
        .Method("OnChannelPayFinish", &PayMgr::OnChannelPayFinish)
        .Method("OnCommonChanelPayFinish", &PayMgr::OnCommonChanelPayFinish)
        .Method("OnAliPayFinish", &PayMgr::OnAliPayFinish)
        .Method("OnWxPayFinish", &PayMgr::OnWxPayFinish)
        .Method("OnPurchaseFinish", &PayMgr::OnPurchaseFinish)
        // Another one than "CallAndroidWxPay": it leaves the purchase to a patch.
        .Method(
            "CallAndroidWxpay",
            +[](PayMgr& pay, PayMgr::Callback cb, const String& orderInfo) { pay.ValidatePurchase(orderInfo, cb); })
        .Method(
            "CallCoroutine",
            +[](PayMgr&, engine::Routine routine) { GameSdkMonoMgr::Instance()->CallCoroutine(std::move(routine)); })
        .Static("OpenWaiting", &PayMgr::OpenWaiting)
        .Static("CloseWaiting", &PayMgr::CloseWaiting)
        .Static(
            "GetCurPayPlatform", +[] { return EPayPlatform::Default; })
        .Static("GetTransactionId", GetTransactionId)
        .Static("PayByIap", IgnorePurchase)
        .Static("CsValidatePurchase", IgnorePayCall)
        .Static("ConfirmPendingPurchase", IgnorePayCall)
        .Static("Test", IgnorePayCall);
}

// Both builders are created first because the purchase calls are added to the two classes
// together.
void DescribePayLuaface(ClassRegistry& classes) {
    ClassBuilder<PayMgr> manager = classes.Add<PayMgr>("PayMgr");
    ClassBuilder<PayLuaface> luaface = classes.Add<PayLuaface>("PayLuaface");
    DescribePayMgr(manager);
    // SingletonAndFace holds both builders, so one line here serves PayMgr and PayLuaface under
    // the same name. A call meant for only one of them belongs in DescribePayMgr or in the list
    // below.
    SingletonAndFace{manager, luaface}
        .Add<&PayMgr::PayByXok>("PayByXok")
        .Add<&PayMgr::MainPay>("MainPay")
        .Add<&PayMgr::MainConsume>("MainConsume")
        .Add<&PayMgr::CallAndroidAlipay>("CallAndroidAlipay")
        .Add<&PayMgr::CallAndroidWxPay>("CallAndroidWxPay")
        .Add<&PayMgr::CallChannelPay>("CallChannelPay")
        .Add<&PayMgr::SetIsUsePayCallbackDelay>("SetIsUsePayCallbackDelay");
    // onInstance wraps a member function as a static one that runs on the class's single instance.
    // InitMgr is a lambda instead, since its argument has to pick one of the overloads of Init.
    // Buy and PayByIap drop the callback, so a script that waits for their answer gets none.
    luaface
        .Static(
            "InitMgr", +[](const std::vector<String>& goods) { PayMgr::Instance().Init(goods); })
        .Static("ValidateBuy", onInstance<&PayMgr::ValidatePurchase>)
        .Static("InitWxPay", onInstance<&PayMgr::InitWxApi>)
        .Static("ChannelConfirmPendingPurchase", onInstance<&GameSdkMonoMgr::ChannelConfirmPendingPurchase>)
        .Static("BuyWithWendrel", onInstance<&ChannelWendrelMgr::PayWithProductID>)
        .Static("GetProductDisplayPrice", onInstance<&ChannelWendrelMgr::GetProductDisplayPrice>)
        .Static("GetPayPlatform", GetPayPlatform)
        .Static("GetDefaultPayType", GetDefaultPayType)
        .Static("Buy", IgnorePurchase)
        .Static("PayByIap", IgnorePurchase)
        .Static("ConfirmPendingPurchase", IgnorePayCall)
        .Static("GetTransactionId", GetTransactionId);
    // Leads to the same method as PayLuaface's InitWxPay, so either name sets up the same
    // instance.
    classes.Add<WxPayHelper>("WxPayHelper").Static("InitWxApi", onInstance<&PayMgr::InitWxApi>);
    // ValideBuy is spelt this way on purpose of lookup: scripts find it by this string, while
    // PayLuaface offers the same method as ValidateBuy.
    classes.Add<PayHelper>("PayHelper")
        .Static("ValideBuy", onInstance<&PayMgr::ValidatePurchase>)
        .Static("OpenWaiting", &PayMgr::OpenWaiting)
        .Static("GetPayPlatform", GetPayPlatform)
        .Static("GetDefaultPayType", GetDefaultPayType)
        .Static("TryPurchase", IgnorePurchase)
        .Static("TestPurchase", IgnorePayCall);
    // Each value can be reached as a static field and through a getter. The getters read the field
    // when called and return a copy, so they reflect a value that was changed after registration.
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

// The engine's types come first because the listener classes below give engine::Behaviour as their
// base.
void DescribePayment(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    classes.AddEnumeration<EPayPlatform>("EPayPlatform", {{"Default", EPayPlatform::Default},
                                                          {"iOS", EPayPlatform::iOS},
                                                          {"Android", EPayPlatform::Android},
                                                          {"Channel", EPayPlatform::Channel}});
    DescribeStores(classes);
    // The platform delivers Alipay results by name, so this string must keep its unusual capitals.
    // The method hands the JSON on to PayMgr::OnAliPayFinish.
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
