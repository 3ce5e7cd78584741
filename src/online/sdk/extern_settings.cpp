/*
 * Answers which SDKs are in use and with which ids, by laying values that scripts can change over
 * packaged defaults. ApplyDeployment writes the asset's overrides into the same static fields that
 * most getters read first, replacing whatever they held. The getters work out their answer at each
 * call, so a later change by a script shows in the next one.
 */
#include "online/sdk/extern_settings.h"

#include "base/registry/class.h"
#include "base/registry/class_slot.h"
#include "base/text/first_non_empty.h"
#include "base/text/format.h"
#include "core/settings/game_sdk_const.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/time/callback.h"
#include "online/sdk/game_sdk_mono_mgr.h"

namespace rail::online {

void MSDKExternSetting::ApplyDeployment() {
    for (const auto& entry : Asset().externSettings) {
        // The fields are static, hence the null instance in Set. A name that matches no field is
        // logged, and the loop goes on with the next entry.
        if (const Field* field = ClassIn(slotOf<MSDKExternSetting>).FindField(entry.Key())) {
            engine::Callback::Run([&] { field->Set(nullptr, entry.value); });
        } else {
            engine::Log::Error(Format("SdkRuntimeSetting.externSettings: there is no setting {0}", entry.Key()));
        }
    }
}

bool MSDKExternSetting::IsUseNativeShare() {
    return IsSwitchedOn(GameSdkMonoMgr::Instance()->swUseShare, Asset().useNativeShare);
}
bool MSDKExternSetting::IsUseCnTracking() {
    return IsSwitchedOn(GameSetting::Instance().SWSdkTrack, Asset().useCnTracking);
}
bool MSDKExternSetting::IsUseSolarEngine() {
    return IsSwitchedOn(GameSetting::Instance().SWSdkSolarEngine, Asset().useSolarEngine);
}
bool MSDKExternSetting::IsUseThinkingData() {
    return IsSwitchedOn(GameSetting::Instance().SWSdkThinkingData, Asset().useThinkingData);
}

bool MSDKExternSetting::IsUsePcAdZumazuma() {
    return IsSwitchedOn(UsePcAdZumazuma, GameSdkConst::GetAdMarkType() == "oc_pc_zm");
}
bool MSDKExternSetting::IsUsePcAdTencent() {
    // The switch wins over the mark: with the mark oc_pc_tx, 0 gives true but 2 gives false.
    return IsSwitchedOn(UsePcAdTencent, GameSdkConst::GetAdMarkType() == "oc_pc_tx");
}
bool MSDKExternSetting::IsUsePcAd360() {
    return IsSwitchedOn(UsePcAd360, GameSdkConst::GetAdMarkType() == "oc_pc_360");
}
bool MSDKExternSetting::IsUseGdtAndroidSdk() {
    return IsSwitchedOn(UseGdtAndroidSdk, GameSdkConst::CurChannelIDLower() == "tengxun");
}

String MSDKExternSetting::GetThinkingDataSettingAppId() {
    return FirstNonEmpty({ThinkingDataAppId, Asset().thinkingDataSetting.appID});
}
String MSDKExternSetting::GetThinkingDataSettingServer() {
    return FirstNonEmpty({ThinkingDataServer, Asset().thinkingDataSetting.server});
}

// 0 means unset, so a script cannot force 0 over the asset's id. The asset is looked for first,
// and without one the result is 0.
std::int32_t MSDKExternSetting::GetParqGameServerId() {
    if (ParqGameServerId != 0) return ParqGameServerId;
    return SdkRuntimeSetting::Find() == nullptr ? 0 : Asset().parqSetting.gameServerId;
}

String MSDKExternSetting::GetParqChannel() { return FirstNonEmpty({ParqChannel, Asset().parqSetting.channel}); }

}  // namespace rail::online
