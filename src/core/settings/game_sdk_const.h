#pragma once

#include <cstdint>
#include <string>

#include "base/text/string.h"

namespace rail {

// What a package says about its own distribution.
class GameSdkConst {
public:
    static constexpr std::string_view CHANNEL_ID_WENDREL = "wendrel";

    // The store that distributed the game: from the SDK settings, else from the package's channel file, else
    // "official".
    static String CurChannelIDLower();
    static std::string ChannelIDFilePath();
    static bool IsChannelWendrel() { return CurChannelIDLower() == CHANNEL_ID_WENDREL; }
    static String CurrentChannelName() { return "Official"; }
    static String GetRegion();
    static bool IsRegionCN() { return GetRegion() == "CN"; }  // the mainland release

    // The advertising campaign that the package was made for, stored as "type;mark". Both default to "main".
    static String GetAdMarkContent();                             // null without the file
    static String GetAdMarkContentWithIndex(std::int32_t index);  // null without that field
    static String GetAdMarkType();
    static String GetAdMark();
};

}  // namespace rail
