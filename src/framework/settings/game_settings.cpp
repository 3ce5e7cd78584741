#include "framework/settings/game_settings.h"

namespace rail {

bool GameVerSettings::ResetAppVer(std::string_view iVer, const String& iTag) {
    return !iVer.empty() && appVer.ApplyData(SAssetVersion::Decode(iVer, iTag));
}

DownloadSettingsData DownloadSettingsData::Create(const String& iUrl, std::int32_t iThreaderNum) {
    DownloadSettingsData made;
    made.url = iUrl;
    made.threaderNum = iThreaderNum;
    return made;
}

}  // namespace rail
