/*
 * Runs one video at a time on the engine's player. `Play` attaches the clip and a temporary
 * texture and starts preparing, `VideoPrepared` then starts or pauses it, and its end leads to
 * `VideoOver`, which gives everything back and notifies the caller. `_holdsMusic` and
 * `_renderTexture` record what is currently held, so the release methods may be called repeatedly.
 * The player's events can outlive this object, so their handlers go through a `Ref`.
 */
#include "ui/media/ui_video_default.h"

#include "core/bus/cbus.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/time/notify.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/sound_manager.h"
#include "ui/components/ui_base.h"
#include "ui/panels/panel_root.h"

namespace rail::ui {

namespace {

constexpr int videoDepthBits = 24;

// The destructor gets here too, perhaps when the bus no longer exists, so that is tested before
// asking for the instance.
SoundManager* FindSounds() { return CBus::HasInstance() ? CBus::Instance().Find<SoundManager>() : nullptr; }

}  // namespace

UIVideoDefault::UIVideoDefault(UIBase& owner, engine::RawImage* rawImage, engine::VideoPlayer* player)
    : _baseUIVideo(owner), _rawImage(rawImage), _videoPlayer(player) {}

UIVideoDefault::~UIVideoDefault() {
    ReleaseMusic();
    ReleaseTexture();
}

void UIVideoDefault::Play(const String& path, bool isNotRelease, VideoOptions options) {
    // `VideoOver` leaves the clip attached, so a kept video that has ended also takes this way.
    // After `ReleaseRes` the clip is gone and has to be loaded again.
    if (isNotRelease && path == _currentClipPath && _videoPlayer && _videoPlayer->clip) {
        // `VideoOver` has emptied the callback of a video that ended, so the new one is taken
        // then. Of the other new options, only `isStopBGM` has an effect here.
        if (!_options.completeCallBack) _options.completeCallBack = std::move(options.completeCallBack);
        if (options.isStopBGM) HoldMusic();
        return PlayAgain();
    }
    // Stored even if loading fails, so `OnEnable` can try the same path again.
    _currentClipPath = path;
    Play(Shared<engine::VideoClip>(LoadClip(path)), std::move(options));
}

void UIVideoDefault::Play(const Shared<engine::VideoClip>& clip, VideoOptions options) {
    ReleaseTexture();
    // This drops the callbacks of a video that was still running, without calling them.
    _options = std::move(options);
    SetImgActive(!_options.isActiveAfterPrepared);
    if (_videoPlayer) _videoPlayer->clip = clip;
    // The null clip was assigned first, so the previous video doesn't stay attached. Nothing may
    // follow this call, because it can destroy the object.
    if (!_videoPlayer || !clip) return VideoOver(_isContinueBGM);

    engine::VideoPlayer& player = *_videoPlayer;
    player.Stop();
    player.loop = _options.isLoop;
    ShowInNewTexture(*clip);
    const Ref self = this;
    // The handlers are set before `Prepare`, so none of its events can come too early.
    player.prepared = [self] {
        if (self) self->VideoPrepared();
    };
    player.endReached = [self] {
        if (self && !self->_options.isLoop) self->VideoOver(self->_isContinueBGM);
    };
    player.error = [self](const String& message) {
        engine::Log::Error(message);
        if (self) self->_options.isLoop = false;  // `endReached` follows, and must end even a loop
    };
    player.Prepare();
    // An earlier video may still hold the music. It is given back with `true`, whatever
    // `_isContinueBGM` says, because this video is meant to leave the music playing.
    _options.isStopBGM ? HoldMusic() : ReleaseMusic(true);
}

void UIVideoDefault::OnEnable(bool isNotRelease) {
    if (_currentClipPath.IsNullOrEmpty()) return;
    // The path is copied because `Play` assigns to `_currentClipPath`, which its parameter would
    // otherwise refer to.
    Play(String(_currentClipPath), isNotRelease,
         {.isLoop = _options.isLoop, .isPause = _options.isPause, .isStopBGM = _options.isStopBGM});
}

void UIVideoDefault::PlayAgain() {
    _options.isPause = false;
    if (_videoPlayer) _videoPlayer->Play();
}

void UIVideoDefault::Pause() {
    if (!_videoPlayer) return;
    // Pausing the engine's player isn't enough this early: `VideoPrepared` would start it later.
    // `PlayAgain` takes the request back.
    if (!_videoPlayer->IsPrepared()) _options.isPause = true;
    _videoPlayer->Pause();
}

void UIVideoDefault::Stop() {
    if (_videoPlayer) _videoPlayer->Stop();
}

void UIVideoDefault::VideoOver(bool isContinueBGM) {
    // Must come before hiding: `UIVideo::OnDisable` releases the music too, but with the stored
    // `_isContinueBGM` instead of this argument.
    ReleaseMusic(isContinueBGM);
    ReleaseTexture();
    const auto complete = std::exchange(_options.completeCallBack, nullptr);  // hiding the owner may destroy this
    if (_baseUIVideo) _baseUIVideo->Owner().SetActive(false);
    engine::Notify(complete);
}

void UIVideoDefault::ReleaseRes() {
    ReleaseMusic();  // `VideoOver` isn't called if it loops or is hidden before its end
    if (_videoPlayer) _videoPlayer->clip = nullptr;
    ReleaseTexture();
}

void UIVideoDefault::HoldMusic() {
    SoundManager* sounds = FindSounds();
    if (sounds == nullptr || !_baseUIVideo->IsActive()) return;
    _holdsMusic = true;
    sounds->HoldMusic(*this, true);
}

void UIVideoDefault::ReleaseMusic(bool isContinueBGM) {
    SoundManager* sounds = FindSounds();
    // Only a hold that was taken is given back, so the overlapping calls from `VideoOver`,
    // `OnDisable` and the destructor take effect once.
    if (!std::exchange(_holdsMusic, false) || sounds == nullptr) return;
    // Paused before the hold ends, so there is no gap in which neither of the two stops the music.
    if (!isContinueBGM) sounds->PauseBGM(true);  // until a script ends that, or other music starts
    sounds->HoldMusic(*this, false);
}

// Hides by alpha alone, so the object stays active while its video is being prepared. It
// overwrites whatever alpha a fade has set.
void UIVideoDefault::SetImgActive(bool isActive) {
    if (!_rawImage) return;
    engine::Color color = _rawImage->GetColor();
    color.a = isActive ? 1 : 0;
    _rawImage->SetColor(color);
}

engine::VideoClip* UIVideoDefault::LoadClip(const String& path) const {
    auto* resources = CBus::Instance().Find<ResManager>();
    if (resources == nullptr || path.IsNullOrEmpty()) return nullptr;
    IPanelRoot* panel = _baseUIVideo->AssignedRoot();
    // The clip is requested on behalf of the panel's root object if one is assigned, otherwise of
    // the UI object itself.
    return resources->GetRes<engine::VideoClip>(path, panel != nullptr ? panel->RootObject() : *_baseUIVideo);
}

void UIVideoDefault::ShowInNewTexture(const engine::VideoClip& clip) {
    // A texture can't have a side of 0, so a clip that reports 0x720 gets one of 1x720.
    _renderTexture = engine::RenderTexture::GetTemporary(
        {.width = std::max(clip.width, 1), .height = std::max(clip.height, 1), .depthBits = videoDepthBits});
    _renderTexture->name = "UIVideoDefault";
    // Both callers come here with `_renderTexture` null and the pooled texture detached, so a
    // texture found here came from elsewhere.
    if (_videoPlayer->targetTexture) _videoPlayer->targetTexture->Release();
    _videoPlayer->targetTexture = _renderTexture;
    if (_rawImage) _rawImage->SetTexture(_renderTexture);
}

// The pool hands the texture to others next, so nothing may keep showing it.
void UIVideoDefault::ReleaseTexture() {
    if (!_renderTexture) return;
    if (_videoPlayer) _videoPlayer->targetTexture = nullptr;
    if (_rawImage) _rawImage->SetTexture(nullptr);
    engine::RenderTexture::ReleaseTemporary(std::exchange(_renderTexture, nullptr));
}

void UIVideoDefault::VideoPrepared() {
    if (_options.isPause) {
        _videoPlayer->Pause();
    } else {
        _videoPlayer->Play();
    }
    // `VideoOver` has released the texture of a video that ended before and now plays again.
    if (!_renderTexture) ShowInNewTexture(*_videoPlayer->clip);
    SetImgActive(true);
    if (_options.isStopBGM) HoldMusic();  // also a kept video that is shown again
    // Comes last, since the callback may destroy this object. Unlike the completion callback it
    // stays stored, so it runs again if the same video is prepared anew.
    engine::Notify(_options.prepareCallBack);
}

}  // namespace rail::ui
