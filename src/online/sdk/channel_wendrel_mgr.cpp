#include "online/sdk/channel_wendrel_mgr.h"

#include "base/text/format.h"
#include "core/settings/game_setting.h"
#include "online/sdk/extern_settings.h"
#include "online/sdk/sdk_support.h"

namespace rail::online {

namespace {

struct WendrelIdSource {
    const String& value;
    const char* name;
};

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

String ChannelWendrelMgr::ServerId() {
    return ChooseWendrelId(
        "ServerId",
        {{MSDKExternSetting::WendrelGameSeverId, "MSDKExternSetting.WendrelGameSeverId"},
         {SdkRuntimeSetting::Get().wendrelSetting.gameServerId, "SdkRuntimeSettingHelper.GetWendrelServerId()"}},
        GameSetting::Instance().SWWendrelServerId);
}

void ChannelWendrelMgr::Log(const String& msg) {
    if (MSDKExternSetting::WendrelLog < 2) MSdkLog::Log(String("[wendrel]ChannelWendrelMgr ", msg));
}

void ChannelWendrelMgr::OnPaySuccessWendrel(const String& productID, const String& orderId, const String& nonce,
                                            const String& transactionId) {
    CallIfSet(std::exchange(_luaFuncPay, nullptr), true, productID, orderId, nonce, transactionId);
}

void ChannelWendrelMgr::OnPayFailOrCancel() { CallIfSet(std::exchange(_luaFuncPay, nullptr), false, "", "", "", ""); }

}  // namespace rail::online
