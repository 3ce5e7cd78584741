#pragma once

#include <cstdint>
#include <functional>

#include "data/framework/manager_base.h"

namespace rail {

// Plays videos over the panels.
class VideoManager : public ManagerBase {
public:
    // Times are in frames.
    struct PlayOptions {
        std::function<void()> callback;
        bool isLoop = false;
        bool isStopBGM = false;
        std::int32_t fadeInFrame = 0;
        std::int32_t fadeOutFrame = 0;
        std::int32_t duration = 0;
        std::int32_t pauseFrame = 0;  // how long the battle is paused, from `pauseStartFrame` on
        std::int32_t pauseStartFrame = 0;
        String layer;
        float yOffset = 0;
    };

    virtual void Play(const String& /*path*/, const PlayOptions& /*options*/) {}
};

}  // namespace rail
