#pragma once

namespace rail {

// Code that the hot update has delivered after the release, loaded before any script runs. Without such
// files, or with one that isn't signed by the key in the settings, the game starts as it was released.
class HotCode {
public:
    static void Apply();  // once a run

    static inline bool logSwitch_hotUpdate = false;  // whether missing files are worth a line
};

}  // namespace rail
