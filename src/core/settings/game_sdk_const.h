#pragma once

#include "base/text/string.h"

namespace rail {

class GameSdkConst {
public:
    static bool IsRegionCN();           // whether this is the mainland's release
    static String CurChannelIDLower();  // of the shop that the game came from
};

}  // namespace rail
