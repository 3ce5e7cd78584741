/*
 * Connects a UI object to a player that is created on demand: playback goes through `Player()`,
 * while the fade, the picture's size and the reactions to showing and hiding are handled here.
 * `InitPrivate` finds the components and registers a step update, which `Clear` removes again. A
 * fade is only a counter and an alpha that this update moves on, so without the registration it
 * would stay at its first value. Callbacks may destroy the object, so code that needs it
 * afterwards tests a `Ref` first.
 */
#include "ui/media/ui_video.h"

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/time/notify.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/selectable.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::Vector2;

void UIVideo::InitPrivate() {
    HOT_PATCH(UIVideo, InitPrivate);
    // Called for its side effect: it fills `_compVideoPlayer` and `_rawImage`, which are read
    // next.
    Player();
    // Remembered now, because playing another video replaces the component's clip and `ReleaseRes`
    // empties it.
    _clip = _compVideoPlayer ? _compVideoPlayer->clip : nullptr;
    _fadeStepsLeft = 0;
    if (_rawImage) _rawImgColor = _rawImage->GetColor();
    OEF::Instance().AddCantPauseLink(*this, {"UpdatePrivate", [this] { UpdatePrivate(); }});
    UIBase::InitPrivate();
}

void UIVideo::Clear() {
    HOT_PATCH(UIVideo, Clear);
    OEF::Instance().Remove(*this);
    // The player's destructor gives back the music and the texture. A pending fade callback is
    // dropped below without being called.
    _videoPlayer = nullptr;
    _fadeStepsLeft = 0;
    _fadeFinishCallback = nullptr;
    UIBase::Clear();
}

void UIVideo::Start() {
    UIBase::Start();
    if (const auto* skip = Owner().GetComponentInChildren<engine::Button>(engine::Inactive::Include))
        skip->Owner().SetActive(isSkip);
}

void UIVideo::OnEnable() {
    // The flag is reset before playing, so one request restarts the video once.
    if (std::exchange(IsPlay, false)) Player().OnEnable(IsNotRelease);
}

void UIVideo::OnDisable() {
    ReleaseRes();
    // `ReleaseRes` returns early for a kept video, which must not hold the music while it is
    // hidden.
    if (_videoPlayer) _videoPlayer->ReleaseMusic();
}

void UIVideo::LoadDefaultRes() {
    HOT_PATCH(UIVideo, LoadDefaultRes);
    if (!_videoPlayer) return;
    if (!IsNotRelease) {
        // Without the check, a template with no clip would count as a missing video, and
        // `VideoOver` would hide the object.
        if (_clip) _videoPlayer->Play(_clip, {.isLoop = true, .isStopBGM = isPauseBGM});
        Resize();
    }
    UIBase::LoadDefaultRes();
}

void UIVideo::ReleaseRes() {
    HOT_PATCH(UIVideo, ReleaseRes);
    UIBase::ReleaseRes();
    if (IsNotRelease) return;
    if (_videoPlayer) _videoPlayer->ReleaseRes();
    IsPlay = false;
}

void UIVideo::Play(const String& path, VideoOptions options) {
    HOT_PATCH(UIVideo, Play, path, options);
    const Ref self = this;  // a missing clip calls back at once, and the callback may destroy this
    Player().Play(path, IsNotRelease, std::move(options));
    // Comes after the player has attached the clip, since the size is read from the component's
    // clip.
    if (self) Resize();
}

UIVideoDefault& UIVideo::Player() {
    if (!_videoPlayer) {
        _rawImage = Owner().GetComponentInChildren<engine::RawImage>(engine::Inactive::Include);
        _compVideoPlayer = Owner().GetComponentInChildren<engine::VideoPlayer>(engine::Inactive::Include);
        _videoPlayer = std::make_unique<UIVideoDefault>(*this, _rawImage.Get(), _compVideoPlayer.Get());
    }
    return *_videoPlayer;
}

// With 4 steps from 1 to 0, `_alphaPerFrame` is 0.25: alpha 1 shows at once, the next three
// updates show 0.75, 0.5 and 0.25, and the fourth sets 0 and calls back. Fading in gives a
// negative step, so subtracting it raises the alpha. A new fade replaces an unfinished one, whose
// callback is never called.
void UIVideo::DoFade(std::int32_t durationFrame, float finalAlpha, float startAlpah, std::function<void()> callback) {
    HOT_PATCH(UIVideo, DoFade, durationFrame, finalAlpha, startAlpah, callback);
    _finalAlpha = finalAlpha;
    _fadeFinishCallback = std::move(callback);
    if (durationFrame < 1) {
        _fadeStepsLeft = 1;
        // One step is left, so this call sets the final alpha and runs the callback before
        // `DoFade` returns.
        return UpdatePrivate();
    }
    _rawImgColor.a = startAlpah == -1 && _rawImage ? _rawImage->GetColor().a : startAlpah;
    _alphaPerFrame = (_rawImgColor.a - finalAlpha) / static_cast<float>(durationFrame);
    _fadeStepsLeft = durationFrame;
    ShowFadeAlpha();
}

void UIVideo::UpdatePrivate() {
    if (_fadeStepsLeft < 1) return;
    const Ref self = this;
    if (--_fadeStepsLeft > 0) {
        _rawImgColor.a -= _alphaPerFrame;
    } else {
        _rawImgColor.a = _finalAlpha;
        // Emptied before the call, so that a callback which starts another fade keeps its own new
        // callback.
        engine::Notify(std::exchange(_fadeFinishCallback, nullptr));
    }
    if (self) ShowFadeAlpha();
}

void UIVideo::ShowFadeAlpha() {
    if (_rawImage) _rawImage->SetColor(_rawImgColor);
}

void UIVideo::Resize() {
    HOT_PATCH(UIVideo, Resize);
    if (!_rawImage) return;
    const engine::VideoClip* clip = _compVideoPlayer ? _compVideoPlayer->clip.Get() : nullptr;
    // A side of 0 would make `ScaleFor` divide by zero. The picture then takes the panel's size,
    // unscaled.
    const bool hasSize = clip != nullptr && clip->width != 0 && clip->height != 0;
    const Vector2 size =
        hasSize ? Vector2{static_cast<float>(clip->width), static_cast<float>(clip->height)} : PanelSize();
    SetVideoWidthHeight(size.x, size.y);
    const float scale = hasSize ? ScaleFor(size) : 1;
    _rawImage->GetTransform().SetLocalScale({scale, scale, 0});
}

void UIVideo::SetVideoWidthHeight(float width, float height) {
    HOT_PATCH(UIVideo, SetVideoWidthHeight, width, height);
    engine::RectTransform& picture = _rawImage->Rectangle();
    picture.SetSize(engine::RectAxis::Horizontal, width);
    picture.SetSize(engine::RectAxis::Vertical, height);
}

// The nearest ancestor with a `LuaBehaviour` counts, but not one on this object itself. Without
// one, the scene size from the settings is used.
Vector2 UIVideo::PanelSize() const {
    for (const engine::Transform* above = GetTransform().Parent(); above != nullptr; above = above->Parent()) {
        if (const auto* panel = above->GetComponent<LuaBehaviour>()) return RectOf(*panel).GetRect().Size();
    }
    const GameSetting& settings = GameSetting::Instance();
    return {static_cast<float>(settings.sceneWidth), static_cast<float>(settings.sceneHeight)};
}

float UIVideo::ScaleFor(Vector2 video) const {
    if (IsBattleSkillVideo) {
        const auto* battle = CBus::Instance().Find<SkillVideoScreen>();
        const Vector2 screen = battle == nullptr ? video : battle->BattleScreenSize().value_or(video);
        // The larger ratio covers both sides: 1280x720 on a 1920x1200 screen gives 1.5 and 1.67,
        // so 1.67 is used and the width overflows. With no screen, the video is compared with
        // itself, which gives 1.
        return std::max(screen.x / video.x, screen.y / video.y);
    }
    if (IsResize) return PanelSize().x / video.x;
    return IsResizeHeight ? PanelSize().y / video.y : 1;
}

}  // namespace rail::ui
