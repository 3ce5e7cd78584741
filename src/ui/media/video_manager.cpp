/*
 * Shows one video at a time in a copy of a template under the canvas, and counts steps to end it
 * on time and to pause the game for a while. `Play` ends the current video before it creates the
 * next. Whether the clip ends, the duration runs out or `Stop` is called, `AfterStop` removes the
 * copy and then calls the caller back.
 */
#include "ui/media/video_manager.h"

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/time/notify.h"
#include "resources/loading/res_manager.h"
#include "ui/media/ui_video.h"

namespace rail::ui {

namespace {

constexpr std::string_view videoTemplate = "UI/Guidance/videoImage";

}  // namespace

void VideoManager::InitParams() {
    HOT_PATCH(VideoManager, InitParams);
    // It has to run during a pause, because `Update` itself ends the pause that it sets.
    OEF::Instance().AddCantPauseLink(*this, {"Update", [this] { Update(); }});
}

void VideoManager::Clear() {
    HOT_PATCH(VideoManager, Clear);
    ManagerBase::Clear();
    // Emptied first, because `Stop` would call it.
    _options.callback = nullptr;
    Stop();
}

void VideoManager::Play(const String& path, const PlayOptions& options) {
    HOT_PATCH(VideoManager, Play, path, options);
    Stop();
    RemoveVideo();  // one that the stopped video's callback started
    // Stored only after `Stop`, which calls and empties the stored callback: set earlier, the new
    // one would be called before its video begins.
    _options = options;
    _uiVideo = CreateVideo();
    if (!_uiVideo) {
        engine::Log::Error(
            Format("The video {0} can't be shown: that needs a Canvas, and a UIVideo on {1}", path, videoTemplate));
        // The caller is notified even though nothing was shown, so it doesn't wait forever.
        return AfterStop();
    }
    const Ref self = this;
    const auto onComplete = [self] {
        if (self) self->AfterStop();
    };
    // Steps are counted from here on, so the time spent preparing doesn't shorten the duration.
    const auto onPrepared = [self] {
        if (self) self->_isVideoPlayerPlaying = true;
    };
    // A missing clip completes during this call and removes the copy, so nothing may use
    // `_uiVideo` after it.
    _uiVideo->Play(path, {.isStopBGM = true, .completeCallBack = onComplete, .prepareCallBack = onPrepared});
}

void VideoManager::Stop() {
    HOT_PATCH(VideoManager, Stop);
    const Ref<UIVideo> video = _uiVideo;
    if (video) video->VideoOver();
    // Normally `onComplete` has already emptied `_uiVideo`, or the callback has started another
    // video, which must be left alone.
    if (_uiVideo == video) AfterStop();  // the video didn't call back: it was destroyed or cleared
}

// The copy is the clip's resource key, so destroying it also releases the clip.
UIVideo* VideoManager::CreateVideo() {
    using engine::GameObject;
    const auto* prefab = _cbus->Get<ResManager>().GetRes<GameObject>(videoTemplate, *this);
    const GameObject* canvas = GameObject::Find("Canvas");
    if (prefab == nullptr || canvas == nullptr || prefab->GetComponent<UIVideo>() == nullptr) return nullptr;
    GameObject& copy = GameObject::Instantiate(*prefab, &canvas->GetTransform());
    copy.GetTransform().SetLocalScale({1, 1, 1});
    copy.GetTransform().SetLocalPosition({});
    copy.SetActive(true);
    return copy.GetComponent<UIVideo>();
}

void VideoManager::Update() {
    if (!_isVideoPlayerPlaying) return;
    // Added in 64 bits, since three large 32-bit values could overflow. With 10 + 100 + 10, steps
    // 0 to 119 are counted and the next update stops the video.
    const std::int64_t total = std::int64_t{_options.fadeInFrame} + _options.duration + _options.fadeOutFrame;
    if (!_uiVideo || (_options.duration >= 1 && _currentFrame >= total)) return Stop();
    // With `pauseStartFrame` 30 and `pauseFrame` 20, steps 31 to 50 are paused, and step 51 lifts
    // the pause.
    const std::int64_t intoPause = _currentFrame++ - _options.pauseStartFrame;
    OEF::Instance().pauses.Set(*this, intoPause > 0 && intoPause <= _options.pauseFrame);
}

void VideoManager::AfterStop() {
    RemoveVideo();
    // Called last and already emptied, so the callback can start another video without disturbing
    // this cleanup.
    engine::Notify(std::exchange(_options.callback, nullptr));
}

void VideoManager::RemoveVideo() {
    // `Update` does nothing once the flag below is false, so a video stopped in mid-pause would
    // leave the game paused.
    OEF::Instance().pauses.Set(*this, false);
    _isVideoPlayerPlaying = false;
    _currentFrame = 0;
    UIVideo* video = std::exchange(_uiVideo, nullptr).Get();
    if (video == nullptr) return;
    // Hiding the copy runs `UIVideo::OnDisable`, which gives back the music.
    video->Owner().SetActive(false);
    engine::GameObject::Destroy(&video->Owner());
    // Matches the `GetRes` call in `CreateVideo`, with the same path and key.
    if (auto* resources = CBus::Instance().Find<ResManager>()) resources->UnloadRes(videoTemplate, true, *this);
}

}  // namespace rail::ui
