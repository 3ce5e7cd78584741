#pragma once

namespace rail {

// Loads hot-update code before any script runs. If there is none, or a file isn't signed with the configured key, the
// game starts unpatched.
class HotCode {
public:
    static void ApplyHotUpdateDlls();  // once per run

    static inline bool logSwitch_hotUpdate = false;  // whether to log missing files
};

}  // namespace rail
