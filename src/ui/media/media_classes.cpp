/*
 * Registers the video and music display classes for scripts. The two Play methods go through
 * adapters that gather a flat argument list into the options struct of the C++ method, while the
 * other methods are bound directly. The order of an adapter's parameters is thus the script
 * interface, and the default lists in DescribeMedia must be kept in step with it.
 */
#include "ui/media/media_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "ui/components/ui_base_classes.h"
#include "ui/media/ui_video.h"
#include "ui/media/ui_visual_music.h"
#include "ui/media/video_manager.h"

namespace rail::ui {

namespace {

using VideoCallback = std::function<void()>;

// The parameters after the path have defaults in DescribeMedia, in this same order, so adding or
// moving one means changing that list too. Play("a", true) loops the video, with the other flags
// false and no callbacks.
void PlayOnComponent(UIVideo& video, const String& path, bool isLoop, bool isPause, bool isStopBGM,
                     VideoCallback completeCallBack, bool isActiveAfterPrepared, VideoCallback prepareCallBack) {
    video.Play(path, {.isLoop = isLoop,
                      .isPause = isPause,
                      .isStopBGM = isStopBGM,
                      .completeCallBack = std::move(completeCallBack),
                      .isActiveAfterPrepared = isActiveAfterPrepared,
                      .prepareCallBack = std::move(prepareCallBack)});
}

// Scripts pass yOffset before the two pause values, though the options struct has it last. Naming
// each field keeps the values apart; filled by position, the offset would land in pauseFrame.
void PlayFullScreen(VideoManager& videos, const String& path, VideoCallback callBack, bool isLoop, bool isStopBGM,
                    std::int32_t fadeInFrame, std::int32_t fadeOutFrame, std::int32_t duration, float yOffset,
                    std::int32_t pauseFrame, std::int32_t pauseStartFrame) {
    videos.Play(path, {.callback = std::move(callBack),
                       .isLoop = isLoop,
                       .isStopBGM = isStopBGM,
                       .fadeInFrame = fadeInFrame,
                       .fadeOutFrame = fadeOutFrame,
                       .duration = duration,
                       .pauseFrame = pauseFrame,
                       .pauseStartFrame = pauseStartFrame,
                       .yOffset = yOffset});
}

}  // namespace

void DescribeMedia(ClassRegistry& classes) {
    classes.Include(DescribeData);
    // UIBase is the base class given for UIVideo and UIVisualMusic, so its description is included
    // ahead of them.
    classes.Include(DescribeUIBase);
    // The braces after a method hold defaults for its last parameters. Play has six, for all but
    // the path, and VideoOver passes true when called without an argument.
    classes.Add<UIVideo, UIBase>("UIVideo")
        .Field("resPath", &UIVideo::resPath)
        .Field("originPath", &UIVideo::originPath)
        .Field("IsPlay", &UIVideo::IsPlay)
        .Field("IsNotRelease", &UIVideo::IsNotRelease)
        .Field("isPauseBGM", &UIVideo::isPauseBGM)
        .Field("isSkip", &UIVideo::isSkip)
        .Field("IsResize", &UIVideo::IsResize)
        .Field("IsResizeHeight", &UIVideo::IsResizeHeight)
        .Field("IsBattleSkillVideo", &UIVideo::IsBattleSkillVideo)
        .Method("Play", PlayOnComponent, {false, false, false, nullptr, false, nullptr})
        .Method("PlayAgain", &UIVideo::PlayAgain)
        .Method("Pause", &UIVideo::Pause)
        .Method("Stop", &UIVideo::Stop)
        .Method("VideoOver", &UIVideo::VideoOver, {true})
        .Method("SetIsContinueBGM", &UIVideo::SetIsContinueBGM)
        .Method("IsVideo", &UIVideo::IsVideo)
        .Method("SetImgActive", &UIVideo::SetImgActive)
        .Method("SetColor", &UIVideo::SetColor)
        .Method("DoFade", &UIVideo::DoFade, {nullptr})
        .Method("Resize", &UIVideo::Resize)
        .Method("SetVideoWidthHeight", &UIVideo::SetVideoWidthHeight)
        .Method("GetRawImg", &UIVideo::GetRawImg);
    classes.Add<UIVisualMusic, UIBase>("UIVisualMusic")
        .Field("rate", &UIVisualMusic::rate)
        .Field("maxHeight", &UIVisualMusic::maxHeight)
        .Field("minHeight", &UIVisualMusic::minHeight)
        .Method("Visual", &UIVisualMusic::Visual);
    // The nine defaults cover everything after the path, from the callback to pauseStartFrame: a
    // call with only a path plays once, without a callback and with zero for all frame counts, the
    // duration and the offset.
    classes.Add<VideoManager, ManagerBase>("VideoManager")
        .Method("Play", PlayFullScreen, {nullptr, false, false, 0, 0, 0, 0, 0, 0})
        .Method("Stop", &VideoManager::Stop);
}

}  // namespace rail::ui
