#pragma once

namespace rail {

class GameSdkConst {
public:
    static bool IsRegionCN();  // whether this is the mainland's release
};

}  // namespace rail
