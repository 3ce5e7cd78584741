#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"

namespace rail::ui {

class UIVideo;

// Plays one full-screen video over the panels, and can pause the game for a part of it. The music is always paused.
class VideoManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "VideoManager";

    // Times are in fixed steps since the video was prepared.
    struct PlayOptions {
        std::function<void()> callback;  // called once, however the video ends, unless the scene changes first
        bool isLoop = false;             // ignored
        bool isStopBGM = false;          // ignored
        std::int32_t fadeInFrame = 0;    // the fades only add to the duration
        std::int32_t fadeOutFrame = 0;
        std::int32_t duration = 0;    // below 1, the video ends with its clip
        std::int32_t pauseFrame = 0;  // how long the game is paused, after `pauseStartFrame`
        std::int32_t pauseStartFrame = 0;
        String layer;       // ignored
        float yOffset = 0;  // ignored
    };

    void InitParams() override;
    void Clear() override;

    virtual void Play(const String& path, const PlayOptions& options);  // stops the current video first
    void Stop();

private:
    UIVideo* CreateVideo();
    void Update();
    void AfterStop();
    void RemoveVideo();

    PlayOptions _options;
    Ref<UIVideo> _uiVideo;
    bool _isVideoPlayerPlaying = false;  // from preparation to the end
    std::int64_t _currentFrame = 0;
};

}  // namespace rail::ui
