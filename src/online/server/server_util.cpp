#include "online/server/server_util.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "core/bus/cbus.h"
#include "core/files/hash_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "core/util/time_tool.h"
#include "engine/lua/environment.h"

namespace rail::online {

std::string LowerCaseMd5(std::string_view text) { return ToLowerAscii(HashTool::CreateMD5(text)); }

RequestForm ServerUtil::GetData(RequestParams& paramDic, const String& pid, const String& platform, double rty,
                                const String& methodName) {
    paramDic["rty"] = ToText(rty);
    if (!methodName.IsNullOrEmpty()) paramDic["method"] = methodName;
    paramDic["pid"] = pid;
    paramDic["platform"] = platform;
    paramDic["subarea"] = "1";
    paramDic["version"] = HotfixSetting::Instance().serverPatchVersion;
    return Sign(paramDic, static_cast<std::int32_t>(TimeTool::UnixTimeStamp() - ServerTimeOffset()));
}

RequestForm ServerUtil::Sign(RequestParams& paramDic, std::int32_t timestamp) {
    constexpr std::size_t argLength = 10;
    paramDic["timestamp"] = timestamp;
    paramDic["arg"] =
        LowerCaseMd5(Format("{0}{1}", timestamp, GameSetting::Instance().serverArgumentSalt)).substr(0, argLength);
    paramDic.erase("sig");
    const std::string signature = Signature(paramDic);
    paramDic["sig"] = signature;
    return BuildFormFromDic(paramDic);
}

std::string ServerUtil::Signature(const RequestParams& paramDic) {
    std::string text;
    for (const auto& [key, value] : paramDic) {
        if (!text.empty()) text += '&';
        text += key + '=';
        text += TextOf(value).View();
    }
    text += GameSetting::Instance().serverSignatureSalt.View();
    return LowerCaseMd5(text);
}

RequestForm ServerUtil::BuildFormFromDic(const RequestParams& paramDic) {
    RequestForm form;
    form.reserve(paramDic.size());
    for (const auto& [key, value] : paramDic) {
        if (value.IsNull()) throw Exception(Format("ServerUtil BuildFormFromDic paramDic DataName : {0} is null", key));
        if (!value.IsInteger() && value.Kind() != ValueKind::Text) {
            throw Exception(Format("ServerUtil BuildFormFromDic paramDic DataName : {0} is not allow type {1}", key,
                                   KindName(value.Kind())));
        }
        form.emplace_back(key, TextOf(value).Str());
    }
    return form;
}

std::int32_t ServerUtil::ServerTimeOffset() {
    return ConvertTo<std::int32_t>(CBus::Instance().luaEnv().Global()->GetInPath("PlayerData.serverTimeOffset"));
}

}  // namespace rail::online
