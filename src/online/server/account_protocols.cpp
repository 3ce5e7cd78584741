#include "online/server/account_protocols.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "core/settings/game_sdk_const.h"
#include "core/settings/game_setting.h"
#include "engine/assets/object_reader.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/time/callback.h"
#include "online/hotpatch/patch_manager.h"

namespace rail::online::protocol {

RequestForm Login::GetData() { return {{"username", username.Str()}, {"password", LowerCaseMd5(password)}}; }

RequestForm PhoneLogin::GetData() {
    RequestForm form{{"username", username.Str()}, {"code", code.Str()}};
    if (!password.IsNullOrEmpty()) form.emplace_back("password", LowerCaseMd5(password));
    return form;
}

RequestForm Register::GetData() {
    return {{"username", username.Str()},
            {"password1", password1.Str()},
            {"password2", password2.Str()},
            {"email", email.Str()},
            {"phone", phone.Str()}};
}

RequestForm PhoneRegister::GetData() {
    return {{"username", username.Str()}, {"code", code.Str()}, {"password", password.Str()}};
}

RequestForm GetSecurityCode::GetData() { return {{"phone_number", phone_number.Str()}}; }

RequestForm GetEmailSecurityCode::GetData() { return {{"addressee", addressee.Str()}}; }

RequestForm ChangePassword::GetData() {
    return {{"username", username.Str()}, {"code", code.Str()}, {"new_password", new_password.Str()}};
}

void Info::CallBack(const String& text) {
    PatchManager& patches = PatchManager::Get();
    try {
        const std::string package = engine::TextIn(ReadJson(text), "bdhu");
        if (!package.empty()) patches.loadEncTzqB64("info", package);
    } catch (const Exception& error) {
        engine::Log::Error(Format("The hot-patch package in the reply to /info/ can't be read: {0}\n{1}",
                                  error.Message(), error.Trace()));
    }
    bool isTaken = false;
    engine::Callback::Run([&] { isTaken = patches.BDBreak("Info", "beforeInfo", this, text); });
    if (isTaken) return;
    ProtocolBase::CallBack(text);
    patches.BDBreak("Info", "afterInfo", this, text);
}

RequestForm Index::GetData() {
    RequestParams params{
        {"access_token", accessToken},
        {"openid", openId},
        {"platform", platform},
        {"channel_mark", GameSdkConst::CurChannelIDLower()},
        {"os_type", GameSetting::Instance().platform()},
        {"ad_mk", GameSdkConst::GetAdMark()},
        {"client_version", engine::Application::Get().version},
        {"deviceId", deviceId},
        {"subarea", "1"},
        {"channel_code", channel_code},
        {"autoLogin", autoLogin},
        {"time", time},
        {"signature", signature},
        {"channel", channel},
        {"teamPlayerId", teamPlayerId},
    };
    return ServerUtil::Sign(params, timestamp);
}

}  // namespace rail::online::protocol
