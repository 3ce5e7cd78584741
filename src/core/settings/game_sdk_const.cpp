#include "core/settings/game_sdk_const.h"

#include "core/settings/game_setting.h"

namespace rail {

bool GameSdkConst::IsRegionCN() { return GameSetting::Instance().fromRes == "CN"; }

String GameSdkConst::CurChannelIDLower() { return "official"; }

}  // namespace rail
