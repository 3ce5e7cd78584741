#pragma once

namespace rail {

// Loads hot-update code before any script runs. If there is none, or the publisher hasn't signed it, the game starts
// unpatched.
class HotCode {
public:
    static void ApplyHotUpdateDlls();  // once per run

    static inline bool logSwitch_hotUpdate = false;  // whether to log missing files
};

}  // namespace rail
