#include "online/payment/pay_mgr.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_delegates.h"
#include "engine/log/log.h"
#include "engine/platform/native_bridge.h"
#include "engine/render/hide_flags.h"
#include "online/payment/google_pay.h"
#include "online/publisher/sdk_helper.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/game_sdk_mono_mgr.h"
#include "online/sdk/sdk_support.h"
#include "ui/panels/ui_manager.h"

namespace rail::online {

namespace {

void CallAndroid(PlatformMessage message, const Value& content) {
    engine::NativeBridge::GetClass(gameHelperClass)
        ->Call("CallAndroid", {static_cast<std::int32_t>(message), ToJson(content)});
}

void LogIfNobodyTakes(const engine::LuaCallBase& handler) {
    if (!handler)
        engine::Log::Error(Format("A paid purchase is lost: there is no script function {0}", handler.Name()));
}

}  // namespace

void PayMgr::Init(const std::vector<String>& goods) {
    HOT_PATCH(PayMgr, Init, goods);
    _goods.insert(_goods.end(), goods.begin(), goods.end());
    if (std::exchange(_isInit, true)) return;
    Ref(PayListenComp::Instance())->Owner().hideFlags = engine::hideAndDontSave;
    if (MSDKExternSetting::IsUseGooglePay()) MainMSdkPay = MakeShared<MSdkPayGoogle>();
    if (!MainMSdkPay) return;
    MainMSdkPay->SetOnPayFinishAction([](const MSdkPayArgsOnPayFinish& args) { Instance().OnMainPayFinish(args); });
    MainMSdkPay->Init({.Goods = _goods});
}

void PayMgr::MainPay(const String& jsonStr, Callback cb) {
    HOT_PATCH(PayMgr, MainPay, jsonStr, cb);
    if (jsonStr.IsNullOrEmpty()) return;
    const JsonObject order(jsonStr);
    const String product = order.TextOr("goodId", "");
    _storePurchases.insert(_storePurchases.begin(), {.product = product, .callback = std::move(cb)});
    if (const auto store = MainMSdkPay) {
        store->Purchase({.ProductId = product, .OrderId = order.TextOr("orderId", "")});
    }
}

void PayMgr::MainConsume(const String& jsonStr) {
    HOT_PATCH(PayMgr, MainConsume, jsonStr);
    const auto store = MainMSdkPay;
    if (store && !jsonStr.IsNullOrEmpty()) store->Consume({.ProductId = JsonObject(jsonStr).TextOr("ProductId", "")});
}

void PayMgr::OnMainPayFinish(const MSdkPayArgsOnPayFinish& args) {
    HOT_PATCH(PayMgr, OnMainPayFinish, args);
    const String json = RecordJson(args);
    const Callback callback = TakeStoreCallback(args.ProductId);
    if (!callback) {
        if (args.Success) LogIfNobodyTakes(LuaDelegatePay::_onRestoreCharge);
        return LuaDelegatePay::OnRestoreCharge(json, args.Receipt, args.Signature);
    }
    MSdkLog::LogPay(Format("OnMainPayFinish jsonStr = {0} {1}", args.ProductId, args.OrderId));
    callback->Call(std::vector<Value>{json, args.Receipt, args.Signature});
}

// A refusal names no product.
PayMgr::Callback PayMgr::TakeStoreCallback(const String& product) {
    const bool isNamed = !product.IsNullOrEmpty() && product != MSdkPayArgsOnPayFinish::unknownProduct;
    const auto answered =
        isNamed ? std::ranges::find(_storePurchases, product, &StorePurchase::product) : _storePurchases.begin();
    if (answered == _storePurchases.end()) return nullptr;
    Callback callback = std::move(answered->callback);
    _storePurchases.erase(answered);
    return callback;
}

void PayMgr::PayByXok(const String& productId, Callback cb) {
    SdkPatchPoints("PayMgr", "PayByIap", this, ListOf({productId, cb})).Around([&] {
        CallbackOf(Way::Xok) = cb;
        OpenWaiting();  // first, because the result may arrive at once
        if (!GameSdkMonoMgr::Instance()->ChannelPayWithProductId(productId)) CloseWaiting();
    });
}

void PayMgr::OnXokPayFinish(bool isSuccess, const String& inAppPurchaseData, const String& inAppDataSignature) {
    HOT_PATCH(PayMgr, OnXokPayFinish, isSuccess, inAppPurchaseData, inAppDataSignature);
    const Callback callback = std::exchange(CallbackOf(Way::Xok), nullptr);
    if (!callback) {
        if (isSuccess) LogIfNobodyTakes(LuaDelegatePay::ActXokProcessPurchase);
        return LuaDelegatePay::OnXokProcessPurchase(inAppPurchaseData, inAppDataSignature);
    }
    CloseWaiting();
    callback->Call(std::vector<Value>{isSuccess, inAppPurchaseData, inAppDataSignature});
}

void PayMgr::CallChannelPay(Callback cb, const String& jsonStr) {
    HOT_PATCH(PayMgr, CallChannelPay, cb, jsonStr);
    CallbackOf(Way::Channel) = std::move(cb);
    const Ref<GameSdkMonoMgr> sdk = GameSdkMonoMgr::Instance();
    if (sdk->ChannelPay(jsonStr)) return;
    const JsonObject order(jsonStr);
    const ZumaPayInfo payment{
        .total_fee = Parse<std::int32_t>(order.Text("money")),
        .game_money = Parse<std::int32_t>(order.Text("game_money")),
        .out_trade_no = order.Text("out_trade_no"),
        .subject = order.Text("subject"),
        .body = order.Text("body"),
        .notify_url = order.Text("notify_url"),
        .order_sign = order.Text("sign"),
    };
    if (sdk->ChannelType() == EChannelSdkType::Zumazuma) SdkHelper::ChannelPay(payment);
}

void PayMgr::OnCommonChanelPayFinish(const MSdkChannelArgsOnPay& args) {
    HOT_PATCH(PayMgr, OnCommonChanelPayFinish, args);
    const String json = RecordJson(args);
    if (args.Status != PAY_SUCCESS || !IsUsePayCallbackDelay) return Answer(Way::Channel, {json});
    const auto answerLater = [](float seconds, Callback callback, String text) -> engine::Routine {
        co_await engine::Seconds{seconds};
        callback->Call(std::vector<Value>{text});
    };
    if (const Callback callback = FindWaiting(Way::Channel)) {
        GameSdkMonoMgr::Instance()->CallCoroutine(answerLater(PayCallbackDelay, callback, json));
    }
}

// Orders and results are signed, so only the fact of them is logged.
void PayMgr::CallAndroidAlipay(Callback cb, const String& orderInfo) {
    HOT_PATCH(PayMgr, CallAndroidAlipay, cb, orderInfo);
    engine::Log::Info("[SDK]CallAndroidAlipay");
    CallbackOf(Way::Alipay) = std::move(cb);
    CallAndroid(PlatformMessage::AlipayOrder, MapOf({{"orderInfo", orderInfo}}));
}

void PayMgr::OnAliPayFinish(const String& jsonStr) {
    HOT_PATCH(PayMgr, OnAliPayFinish, jsonStr);
    engine::Log::Info("[SDK]OnAliPayFinish");
    Answer(Way::Alipay, {jsonStr});
}

void PayMgr::InitWxApi(const String& wxAppId, const String& wxPartnerId) {
    HOT_PATCH(PayMgr, InitWxApi, wxAppId, wxPartnerId);
    _wxAppid = wxAppId;
    _wxPartnerid = wxPartnerId;
    engine::Log::Info(Format("[SDK]InitWxApi wxAppId={0},wxPartnerId={1}", wxAppId, wxPartnerId));
    engine::NativeBridge::GetClass("com.tolvan.pirn.TecentWX")->Call("InitWXAPI", {wxAppId});
}

void PayMgr::CallAndroidWxPay(Callback cb, const String& prepayid, const String& noncestr, const String& timestamp,
                              const String& sign) {
    HOT_PATCH(PayMgr, CallAndroidWxPay, cb, prepayid, noncestr, timestamp, sign);
    engine::Log::Info(Format("[SDK]CallAndroidWxPay prepayid={0}", prepayid));
    CallbackOf(Way::WxPay) = std::move(cb);
    const Value order = MapOf({
        {"appid", _wxAppid},
        {"partnerid", _wxPartnerid},
        {"prepayid", prepayid},
        {"noncestr", noncestr},
        {"timestamp", timestamp},
        {"package", "Sign=WXPay"},
        {"sign", sign},
    });
    CallAndroid(PlatformMessage::WxPayOrder, order);
}

void PayMgr::OnWxPayFinish(const String& jsonStr) {
    HOT_PATCH(PayMgr, OnWxPayFinish, jsonStr);
    engine::Log::Info("[SDK]OnWxPayFinish");
    Answer(Way::WxPay, {jsonStr});
}

void PayMgr::OnPurchaseFinish(bool isSuccess, const String& msg) {
    HOT_PATCH(PayMgr, OnPurchaseFinish, isSuccess, msg);
    CloseWaiting();
    Answer(Way::Patch, {isSuccess, msg});
}

void PayMgr::OpenWaiting() {
    if (auto* panels = CBus::Instance().Find<ui::UIManager>()) panels->OpenNetWaiting();
}

void PayMgr::CloseWaiting() {
    if (auto* panels = CBus::Instance().Find<ui::UIManager>()) panels->CloseNetWaiting();
}

void PayMgr::Answer(Way way, const std::vector<Value>& arguments) {
    if (const Callback callback = FindWaiting(way)) callback->Call(arguments);
}

PayMgr::Callback PayMgr::FindWaiting(Way way) {
    const Callback own = CallbackOf(way), callback = own ? own : CallbackOf(Way::Patch);
    if (!callback) engine::Log::Error("The result of a purchase is lost: no script waits for one");
    return callback;
}

}  // namespace rail::online
