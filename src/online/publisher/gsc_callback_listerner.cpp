/*
 * Turns the JSON messages of the publisher's native SDK into toasts, state for the demo panel and
 * calls on the game's SDK bridge. OnGSCSdkCallback parses a message, finds the row for its type in
 * nativeResultRows, and runs the steps that the row fills in. The handlers read the payload
 * through NativeResult, and those for init, login, pay and account removal also report to
 * SDKsManager. Ensure has to run before the first message, since it creates the object that
 * receives them. A new message type usually needs only a new row.
 */
#include "online/publisher/gsc_callback_listerner.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/scene/game_object.h"
#include "online/publisher/demo_zumazuma.h"
#include "online/publisher/sdk_helper.h"
#include "online/publisher/zumazuma_sdk.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

namespace {

// One message. Tokens and captcha codes are never shown or logged.
struct NativeResult {
    bool IsSuccess() const { return code == GSCCallbackListerner::StatusCode_Success; }
    // The bridge learns only success or failure: code 10010 becomes 0 and any other code becomes
    // -1.
    std::int32_t Status() const { return IsSuccess() ? 0 : -1; }
    String Data() const { return message.Text("data"); }
    // Parses the text of "data" as a JSON object of its own, anew on each call. Use it only for
    // message types whose data is an object.
    String Member(std::string_view name) const { return JsonObject(Data()).Text(name); }
    // Accepts only a JSON bool. The text "true" or the number 1 throws instead of being converted.
    bool Flag() const {
        const Value data = message.Member("data");
        if (data.Kind() != ValueKind::Bool) throw InvalidCastException("the JSON member \"data\" must be a bool");
        return data.Bool();
    }

    // Refers to the local object in OnGSCSdkCallback, so a NativeResult must not be kept after its
    // handler returns.
    const JsonObject& message;
    std::int32_t code;
};

template <class... Arguments>
void Toast(std::string_view pattern, const Arguments&... arguments) {
    GSCSdkInterface::showToast(Format(pattern, arguments...));
}

// The type Info is deduced from the handler alone, which lets callers write the record as a braced
// list. When no bridge exists, the result is dropped.
template <class Info>
void ForwardToBridge(void (SDKsManager::*handler)(const Info&), const Info& info) {
    if (const Shared<SDKsManager> bridge = SDKsManager::Inst()) (*bridge.*handler)(info);
}

// Success lets the demo panel leave its start screen, while a failure leaves isInit as it was. The
// bridge is told in both cases.
void OnInitResult(const NativeResult& result) {
    if (result.IsSuccess()) {
        engine::Log::Info(Format("Demo.isInit1{0}", DemoZumazuma::isInit));
        DemoZumazuma::isInit = true;
        engine::Log::Info(Format("Demo.isInit2{0}", DemoZumazuma::isInit));
    }
    ForwardToBridge(&SDKsManager::OnInit, {.status = result.Status()});
}

// After a failure the bridge receives a LoginCallbackInfo with its default values, and the demo
// keeps its earlier uid and username.
void OnLoginResult(const NativeResult& result) {
    LoginCallbackInfo login;
    if (result.IsSuccess()) {
        login = {.status = 0,
                 .uid = result.Member("uid"),
                 .username = result.Member("username"),
                 .accessToken = result.Member("access_token")};
        // A uid that is not a 32-bit integer becomes 0, which the demo treats as not logged in.
        // The bridge still gets the full text.
        DemoZumazuma::uid = TryParse<std::int32_t>(login.uid).value_or(0);
        DemoZumazuma::username = login.username;
        Toast("OnLoginCallbackSuccess  uid: {0} username: {1}", login.uid, login.username);
    }
    ForwardToBridge(&SDKsManager::OnLogin, login);
}

// The order number is read before the code is checked, because both toasts show it. A failed
// payment therefore needs an object in its data too. The bridge gets the status without the order
// number.
void OnPayResult(const NativeResult& result) {
    const String order = result.Member("out_trade_no");
    if (result.IsSuccess()) {
        Toast("OnPayCallbackSuccess  out_trade_no: {0} bs_out_trade_no: {1}", order, result.Member("bs_trade_no"));
    } else {
        Toast("OnPayCallbackError  code: {0}out_trade_no{1} message: +{2}", result.code, order,
              result.Member("message"));
    }
    ForwardToBridge(&SDKsManager::OnPay, {.status = result.Status()});
}

// Clearing the uid makes the demo ask for a login before its next payment. The bridge is not told
// of this message.
void OnAccountInvalidResult(const NativeResult& result) {
    DemoZumazuma::uid = 0;
    Toast("OnAccountInvalidCallbackSuccess {0}", result.Data());
}

void OnAccountUnregisterResult(const NativeResult& result) {
    Toast("OnAccountUnregister - code:{0}, message: +{1}", result.code, result.Data());
    ForwardToBridge(&SDKsManager::OnAccountUnregister, {.status = result.Status()});
}

void OnUserInfoResult(const NativeResult& result) {
    Toast("OnGetUserInfoCallbackSuccess  username: {0} lastLoginTime: {1} avatar: {2} s_avatar:{3}",
          result.Member("username"), result.Member("lastLoginTime"), result.Member("avatar"),
          result.Member("s_avatar"));
}

// Ignores the result, so even a failure code ends the application.
void QuitAfterResult(const NativeResult&) { engine::Application::Get().Quit(); }

using NativeResultHandler = void (*)(const NativeResult& result);

// The steps run in this order.
struct NativeResultRow {
    // Compared exactly, including case: "AccountInvalid" begins with a capital, unlike the other
    // types. Keep each type to one row, since the search stops at the first match. A null toast or
    // handler skips its step.
    std::string_view type;
    const char* failureToast = nullptr;  // followed by the code and the data
    const char* successToast = nullptr;  // followed by the data
    const char* toast = nullptr;         // the same, on any code
    NativeResultHandler onSuccess = nullptr;
    NativeResultHandler always = nullptr;
};

// The rows "pay" and "accountUnregister" have no failure toast because their handlers show a toast
// of their own for either outcome. In the "exit" and "quit" rows the handler runs after the toast,
// which is requested before the application ends.
constexpr NativeResultRow nativeResultRows[] = {
    {.type = "init", .failureToast = "OnInitCallbackError", .always = OnInitResult},
    {.type = "login", .failureToast = "OnLoginCallbackError", .always = OnLoginResult},
    {.type = "logout", .failureToast = "OnLogoutCallbackError", .successToast = "OnLogoutCallbackSuccess  logout: "},
    {.type = "pay", .always = OnPayResult},
    {.type = "isLogin",
     .failureToast = "OnIsLoginCallbackError",
     .onSuccess = [](const NativeResult& result) { Toast("OnIsLoginCallbackSuccess  isLogin: {0}", result.Flag()); }},
    {.type = "isRealNameAuth",
     .failureToast = "OnIsRealNameAuthCallback",
     .onSuccess =
         [](const NativeResult& result) { Toast("OnIsRealNameAuthCallback  isRealName: {0}", result.Flag()); }},
    {.type = "getUserInfo", .failureToast = "OnGetUserInfoCallbackError", .onSuccess = OnUserInfoResult},
    {.type = "accountProtect",
     .failureToast = "OnAccountProtectCallbackError",
     .onSuccess =
         [](const NativeResult& result) {
             Toast("OnAccountProtectCallbackSuccess  result: {0}", result.Member("result"));
         }},
    {.type = "agreementWithLicence",
     .failureToast = "OnAgreementWithLicenceCallbackError",
     .successToast = "OnAgreementWithLicenceCallbackSuccess  data: "},
    {.type = "agreementWithPrivacy",
     .failureToast = "OnAgreementWithPrivacyCallbackError",
     .successToast = "OnAgreementWithPrivacyCallbackSuccess  data: "},
    {.type = "geetestView",
     .failureToast = "OnGeetestViewCallbackError",
     .onSuccess =
         [](const NativeResult& result) {
             Toast("OnGeetestViewCallbackSuccess  captcha_type: {0}", result.Member("captcha_type"));
         }},
    {.type = "AccountInvalid", .onSuccess = OnAccountInvalidResult},
    {.type = "accountUnregister", .always = OnAccountUnregisterResult},
    {.type = "sdkType", .toast = "OnSdkTypeCallback  sdkType: "},
    {.type = "channelId", .toast = "OnChannelIdCallback  channelId: "},
    {.type = "fingerprint", .toast = "OnFingerPrintCallback  fingerPrint: "},
    {.type = "exit", .toast = "", .always = QuitAfterResult},
    {.type = "quit", .toast = "OnQuitCallback - message: +", .always = QuitAfterResult},
};

}  // namespace

// Can be called repeatedly: an object with this name is left alone, so there is no second
// receiver. The new one is kept across scenes, or messages after a scene change would find nobody.
void GSCCallbackListerner::Ensure() {
    constexpr std::string_view name = "GSCCallbackListerner";
    if (engine::GameObject::Find(name) != nullptr) return;
    engine::GameObject& receiver = engine::GameObject::Create(name);
    engine::GameObject::KeepAcrossScenes(receiver);
    receiver.AddComponent<GSCCallbackListerner>();
}

void GSCCallbackListerner::OnGSCSdkCallback(const String& jsonstr) {
    HOT_PATCH(GSCCallbackListerner, OnGSCSdkCallback, jsonstr);
    const JsonObject message(jsonstr);
    // A message without a type falls back to null, matches no row and is ignored after the log
    // line.
    const String type = message.TextOr("callbackType", nullptr);
    const NativeResult result{.message = message, .code = message.Integer("code")};
    // Leaves the data out, since for a login it contains the access token.
    engine::Log::Info(Format("OnGSCSdkCallback message: callbackType={0} code={1}", type, result.code));
    const auto* row = std::ranges::find(nativeResultRows, type.View(), &NativeResultRow::type);
    if (row == std::end(nativeResultRows)) return;

    // With type "init" and code 500, this shows "OnInitCallbackError  code: 500" and the data. The
    // success steps are skipped, and OnInitResult then sends status -1 to the bridge.
    if (!result.IsSuccess() && row->failureToast != nullptr)
        Toast("{0}  code: {1} message: +{2}", row->failureToast, result.code, result.Data());
    if (result.IsSuccess() && row->successToast != nullptr) Toast("{0}{1}", row->successToast, result.Data());
    if (row->toast != nullptr) Toast("{0}{1}", row->toast, result.Data());
    if (result.IsSuccess() && row->onSuccess != nullptr) row->onSuccess(result);
    if (row->always != nullptr) row->always(result);
}

}  // namespace rail::online
