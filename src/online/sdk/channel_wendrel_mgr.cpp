/*
 * Picks the channel's ids, offers its requests to patches and hands purchase results back. An id
 * comes from the first non-empty source, external settings before runtime settings, with a
 * fallback behind both. A purchase spans two steps: a patch handles `PayWithProductID` and sets
 * `_luaFuncPay`, then one of the two result methods takes that callback and calls it.
 */
#include "online/sdk/channel_wendrel_mgr.h"

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

namespace {

// Refers to the setting without copying it, so the string must outlive the call to
// `ChooseWendrelId`.
struct WendrelIdSource {
    const String& value;
    const char* name;
};

// The order of `sources` is their priority. If the first is empty and the second holds "55", the
// second is logged and "55" returned. The fallback is returned without a log line, even if it is
// empty.
String ChooseWendrelId(const char* what, std::initializer_list<WendrelIdSource> sources, const String& fallback) {
    for (const WendrelIdSource& source : sources) {
        if (source.value.IsNullOrEmpty()) continue;
        ChannelWendrelMgr::Log(Format("{0} : return {1} :{2}", what, source.name, source.value));
        return source.value;
    }
    return fallback;
}

}  // namespace

String ChannelWendrelMgr::AppId() {
    return ChooseWendrelId(
        "AppId",
        {{MSDKExternSetting::WendrelAppId, "MSDKExternSetting.WendrelAppId"},
         {SdkRuntimeSetting::Get().wendrelSetting.appId, "SdkRuntimeSettingHelper.GetWendrelAppId()"}},
        "4823908");
}

// Unlike `AppId`, whose last resort is a constant, this one falls back to the game's own settings.
String ChannelWendrelMgr::ServerId() {
    return ChooseWendrelId(
        "ServerId",
        {{MSDKExternSetting::WendrelGameSeverId, "MSDKExternSetting.WendrelGameSeverId"},
         {SdkRuntimeSetting::Get().wendrelSetting.gameServerId, "SdkRuntimeSettingHelper.GetWendrelServerId()"}},
        GameSetting::Instance().SWWendrelServerId);
}

void ChannelWendrelMgr::Log(const String& msg) {
    // Levels below 2 print, so 0 and 1 do and 2 or more silences this class.
    if (MSDKExternSetting::WendrelLog < 2) MSdkLog::Log(String("[wendrel]ChannelWendrelMgr ", msg));
}

void ChannelWendrelMgr::Init() { HOT_PATCH(ChannelWendrelMgr, Init); }
void ChannelWendrelMgr::Login() { HOT_PATCH(ChannelWendrelMgr, Login); }
void ChannelWendrelMgr::SignOut() { HOT_PATCH(ChannelWendrelMgr, SignOut); }
void ChannelWendrelMgr::Services(const String& nickName, const String& jsonExtra) {
    HOT_PATCH(ChannelWendrelMgr, Services, nickName, jsonExtra);
}
void ChannelWendrelMgr::UserCenter(const String& nickName, const String& jsonExtra) {
    HOT_PATCH(ChannelWendrelMgr, UserCenter, nickName, jsonExtra);
}
void ChannelWendrelMgr::AppReview(const String& nickName, const String& jsonExtra) {
    HOT_PATCH(ChannelWendrelMgr, AppReview, nickName, jsonExtra);
}
void ChannelWendrelMgr::EvtTrack(const String& eventFlag) { HOT_PATCH(ChannelWendrelMgr, EvtTrack, eventFlag); }
void ChannelWendrelMgr::QueryWithProducts(const std::vector<String>& productIds) {
    HOT_PATCH(ChannelWendrelMgr, QueryWithProducts, productIds);
}
void ChannelWendrelMgr::QueryPendingTransaction() { HOT_PATCH(ChannelWendrelMgr, QueryPendingTransaction); }
// Callers get an empty string, not an error, when no patch supplies a price.
String ChannelWendrelMgr::GetProductDisplayPrice(const String& productId) {
    HOT_PATCH(ChannelWendrelMgr, GetProductDisplayPrice, productId);
    return "";
}
// The callback is only handed to the patch, not stored here. Unless the patch puts it in
// `_luaFuncPay`, the result methods have nothing to call.
void ChannelWendrelMgr::PayWithProductID(const String& productId, const String& nonce, const String& extraJson,
                                         const PayCallback& callback) {
    HOT_PATCH(ChannelWendrelMgr, PayWithProductID, productId, nonce, extraJson, callback);
}

void ChannelWendrelMgr::OnPaySuccessWendrel(const String& productID, const String& orderId, const String& nonce,
                                            const String& transactionId) {
    // The slot is emptied before the call, so the callback may start another purchase and set a
    // new one without losing it. A repeated result finds the slot empty.
    CallIfSet(std::exchange(_luaFuncPay, nullptr), true, productID, orderId, nonce, transactionId);
}

// Uses the same slot as success, so whichever result comes first uses up the callback. Failure and
// cancellation look alike to it: false and four empty strings.
void ChannelWendrelMgr::OnPayFailOrCancel() { CallIfSet(std::exchange(_luaFuncPay, nullptr), false, "", "", "", ""); }

}  // namespace rail::online
