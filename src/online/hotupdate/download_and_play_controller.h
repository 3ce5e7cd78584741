#pragma once

namespace rail {

// Downloads the rest of a split package while the game runs.
class DownloadAndPlayController {
public:
    static inline bool IsGuideAsset = false;  // only the guide's assets are there yet
};

}  // namespace rail
