/*
 * Turns the bridge's channel operations into calls on a Java class, filling gaps from the
 * settings. `Init` must come first, since it copies the section that `NotifyZone` and `Pay` read.
 * `OnLogin` stores the account that later payments are made for.
 */
#include "online/publisher/zumazuma_sdk.h"

#include "base/text/first_non_empty.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "engine/platform/native_bridge.h"
#include "online/publisher/gsc_callback_listerner.h"

namespace rail::online {

// Arguments travel by position as a plain list, so the compiler can't catch a wrong order or
// count.
void GSCSdkInterface::callSdkApi(std::string_view apiName, std::vector<Value> args) {
    engine::NativeBridge::GetClass("com.tolvan.pirn.GSCSdkCenter")->Call(apiName, std::move(args));
}

void GSCSdkInterface::androidPay(std::int64_t uid, const String& username, const String& role, const String& serverId,
                                 const ZumaPayInfo& order) {
    callSdkApi("pay", {uid, username, role, serverId, order.total_fee, order.game_money, order.out_trade_no,
                       order.subject, order.body, order.extension_info, order.notify_url, order.order_sign});
}

void ZumazumaSDK::Init(const SdksConfig& sdksConfig) {
    _config = sdksConfig.Zumazuma;
    GSCCallbackListerner::Ensure();  // first, because a result may arrive at once
    GSCSdkInterface::init(_config.merchant_id, _config.app_id, _config.server_id, _config.app_key);
}

void ZumazumaSDK::NotifyZone(const NotifyZoneInfo& info) {
    // Each empty field is replaced on its own: with the initial settings, an empty `serverId` is
    // sent as "6330" while a given `roleId` stays.
    GSCSdkInterface::notifyZone(FirstNonEmpty({info.serverId, _config.server_id}),
                                FirstNonEmpty({info.serverName, _config.server_name}),
                                FirstNonEmpty({info.roleId, "1"}), FirstNonEmpty({info.roleName, "路人甲"}));
}

void ZumazumaSDK::Pay(const ZumaPayInfo& info) {
    ZumaPayInfo order = info;
    // Only the signature changes, on a copy: "AB12" is sent as "ab12".
    order.order_sign = ToLowerAscii(info.order_sign);
    GSCSdkInterface::androidPay(_uid, _username, _username, _config.server_id, order);
}

// `SDKsManager` passes a result here before it reaches the game, so a game that pays from its own
// `OnLogin` already pays for the new account.
void ZumazumaSDK::OnLogin(const LoginCallbackInfo& info) {
    _uid = Parse<std::int64_t>(info.uid);
    _username = info.username;
}

}  // namespace rail::online
