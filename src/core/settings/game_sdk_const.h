#pragma once

#include "base/text/string.h"

namespace rail {

class GameSdkConst {
public:
    static bool IsRegionCN();           // true for the mainland release
    static String CurChannelIDLower();  // the store that distributed the game
};

}  // namespace rail
