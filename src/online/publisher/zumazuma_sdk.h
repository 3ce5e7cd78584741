/*
 * Wraps a Java SDK in two layers. `GSCSdkInterface` gives each native operation a typed function,
 * and all of them go through `callSdkApi`. `ZumazumaSDK` maps the bridge's `IThirdSDK` operations
 * onto some of these and keeps the settings and the account between calls. Requests return no
 * result; a login's outcome comes back later through `OnLogin`.
 */
#pragma once

#include <string_view>
#include <vector>

#include "online/publisher/third_sdk.h"

namespace rail::online {

// The publisher's native Android SDK. Native errors propagate; results arrive at the `GSCCallbackListerner`.
class GSCSdkInterface {
public:
    // `apiName` is the Java method's name, which the wrappers below don't always share:
    // `startHeartbeat` calls "start" and `androidExit` calls "exit".
    static void callSdkApi(std::string_view apiName, std::vector<Value> args = {});

    static void init(const String& merchant_id, const String& app_id, const String& server_id, const String& app_key) {
        callSdkApi("init", {merchant_id, app_id, server_id, app_key});
    }
    static void login() { callSdkApi("login"); }
    static void androidCheckLogin() { callSdkApi("checkLogin"); }
    static void logout() { callSdkApi("logout"); }
    static void notifyZone(const String& server_id, const String& server_name, const String& role_id,
                           const String& role_name) {
        callSdkApi("notifyZone", {server_id, server_name, role_id, role_name});
    }
    // The native call takes the id first, the reverse of these parameters. Both are strings, so a
    // swap would compile unnoticed.
    static void createRole(const String& role_name, const String& role_id) {
        callSdkApi("createRole", {role_id, role_name});
    }
    // Flattens the order into single arguments after the account's four, twelve in all.
    static void androidPay(std::int64_t uid, const String& username, const String& role, const String& serverId,
                           const ZumaPayInfo& order);
    static void isRealNameAuth() { callSdkApi("isRealNameAuth"); }
    static void showGeetestView() { callSdkApi("showGeetestView"); }
    static void showAgreementWithPrivacy() { callSdkApi("showAgreementWithPrivacy"); }
    static void showAgreementWithLicence() { callSdkApi("showAgreementWithLicence"); }
    static void startHeartbeat() { callSdkApi("start"); }
    static void stopHeartbeat() { callSdkApi("stop"); }
    // Returns nothing to the caller. `ZumazumaSDK` doesn't override `GetUserInfo`, so
    // `SdkHelper::ChannelGetUserInfo` gives an empty string for this channel.
    static void getUserInfo() { callSdkApi("getUserInfo"); }
    static void accountProtect() { callSdkApi("accountProtect"); }
    static void showToast(const String& content) { callSdkApi("showToast", {content}); }
    static void androidExit() { callSdkApi("exit"); }
    static void androidFingerprint() { callSdkApi("getFingerprint"); }
    static void getChannelId() { callSdkApi("getChannelId"); }
    static void getSdkType() { callSdkApi("getSdkType"); }
    static void accountUnregister(const String& gameRoleJsonString) {
        callSdkApi("accountUnregister", {gameRoleJsonString});
    }
};

// The publisher as the bridge's channel SDK. It pays for the account of the last login result, even a failed one.
class ZumazumaSDK final : public IThirdSDK {
public:
    void Init(const SdksConfig& sdksConfig) override;
    // The role name is dropped, as the native login takes no arguments.
    void Login(const String&) override { GSCSdkInterface::login(); }
    void Logout() override { GSCSdkInterface::logout(); }
    void AccountUnregister(const String& jsonStr) override { GSCSdkInterface::accountUnregister(jsonStr); }
    void CreateRole(const CreateRoleInfo& info) override { GSCSdkInterface::createRole(info.roleName, info.roleId); }
    void NotifyZone(const NotifyZoneInfo& info) override;
    void Pay(const ZumaPayInfo& info) override;
    // A fixed id, unlike the base's empty string, because this channel tracks no devices or users
    // of its own.
    String GetDistinctId() override { return "0"; }
    void OnLogin(const LoginCallbackInfo& info) override;

private:
    // Holds the section's initial values until `Init` copies the loaded ones.
    SdksConfig::ZumazumaSection _config;
    // Stays 0, with an empty `_username`, until the first login result; a payment before that is
    // sent with these values.
    std::int64_t _uid = 0;
    String _username;
};

}  // namespace rail::online
