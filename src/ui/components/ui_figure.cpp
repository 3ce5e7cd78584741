/*
 * Starts skeleton animations and runs the tint, fade and slide effects of a figure. A fade moves
 * on by a fixed step at each call of `StepFade`, while a slide is driven by a tween. Both lower
 * the same flag when they start and raise it when they end, and `GetTweenStatus` returns it.
 */
#include "ui/components/ui_figure.h"

#include <cmath>

#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/tween/value_tween.h"
#include "ui/components/script_strings.h"

namespace rail::ui {

using engine::Color;

bool PlayMotion(engine::SkeletonPlayer& player, std::string_view name, bool isLoop, MotionStart start) {
    if (!player.data || player.data->HasEnded() || player.data->FindMotion(name) == nullptr) return false;
    start == MotionStart::Now ? player.Tracks().Set(0, name, isLoop) : player.Tracks().Add(0, name, isLoop);
    return true;
}

void UIFigure::Clear() {
    // The tween's callbacks write to this figure through a captured `this`, so the slide is
    // stopped before the base class clears the view.
    KillTween(_move);
    UIAssetView::Clear();
}

void UIFigure::SetColor(const String& colorStr) { SetColor(ParseColor(colorStr)); }

void UIFigure::SetColorFadeIn() {
    HOT_PATCH(UIFigure, SetColorFadeIn);
    Init();
    SetShaderColor("_FillColor", WithAlpha(Color::white, 0));
    StartFade(Fade::In);
}

void UIFigure::SetColorFadeOut() {
    HOT_PATCH(UIFigure, SetColorFadeOut);
    SetColor(Color::white);
    StartFade(Fade::Out);
}

void UIFigure::SetMove(float startX, float endX) {
    HOT_PATCH(UIFigure, SetMove, startX, endX);
    constexpr float secondsPerUnit = 0.0002f;
    // An earlier slide has to stop first, or two tweens would set the same x position.
    KillTween(_move);
    SetAnchoredPositionX(startX);
    bFinishTween = false;
    // The duration grows with the distance: a slide from -500 to 500 covers 1000 units and takes
    // 0.2 seconds.
    _move = engine::TweenTo(
        this, [startX] { return startX; }, [this](float x) { SetAnchoredPositionX(x); }, endX,
        std::abs(startX - endX) * secondsPerUnit);
    _move->ease = engine::Ease::InFlash;
    _move->onComplete = [this] { bFinishTween = true; };
}

bool UIFigure::LoadsInBackground() const { return isLoadResAsync && GameSetting::Instance().isUISpinePreload; }

// Both fades start opaque, so a fade-in ends in its first step.
void UIFigure::StepFade() {
    if (_fade == Fade::None) return;
    const bool isRising = _fade == Fade::In;
    _fadeAlpha += isRising ? 0.02f : -0.02f;
    // The last tenth is skipped: a fade-out falls from 1 to about 0.1 in some 45 calls and then
    // jumps to 0.
    if (isRising ? _fadeAlpha >= 0.9f : _fadeAlpha <= 0.1f) {
        _fadeAlpha = isRising ? 1 : 0;
        _fade = Fade::None;
        bFinishTween = true;
    }
    SetColor(WithAlpha(Color::white, _fadeAlpha));
}

void UIFigure::SetShaderValue(engine::ShaderProperty property, engine::ShaderValues::Stored value) {
    // The value is kept even while there is no mesh renderer, and goes out with the next change
    // that finds one.
    _block.Set(property, std::move(value));
    if (_mesh) _mesh->SetPropertyBlock(_block);
}

void UIFigure::SetShaderColor(engine::ShaderProperty property, Color color) {
    SetShaderValue(property, engine::Vector4{color.r, color.g, color.b, color.a});
}

void UIFigure::StartFade(Fade fade) {
    _fade = fade;
    _fadeAlpha = 1;
    bFinishTween = false;
}

}  // namespace rail::ui
