/*
 * Gives panel templates their small behaviours: animation events, picture reloading, a drawing pad
 * and a restyling hook for Lua. UIAnimator's events block and unblock input, run a callback and
 * freeze the pose. UIBrush sets up its line and render texture when enabled, collects points in
 * FixedUpdate, and on release ends the stroke before it clicks the linked button. Disabling the
 * pad gives the texture back and forgets the stroke.
 */
#include "ui/panels/panel_parts.h"

#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/render/line_renderer.h"
#include "engine/render/render_texture.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/components/ui_btn.h"
#include "ui/components/ui_img.h"
#include "ui/support/extension.h"

namespace rail::ui {

void UIAnimator::SetCallBack(std::function<void()> onComplete) { _animatorCompleteCallBack = std::move(onComplete); }
void UIAnimator::SetCanvasGroup(engine::CanvasGroup* canvasGroup) { _canvasGroup = canvasGroup; }

void UIAnimator::SetAnimatorCallBack() {
    HOT_PATCH(UIAnimator, SetAnimatorCallBack);
    // The member is emptied before the call, so a repeated event runs nothing and the callback may
    // set a successor.
    if (const auto callback = std::exchange(_animatorCompleteCallBack, nullptr)) callback();
}

void UIAnimator::SetRaycastLock() {
    if (_canvasGroup) _canvasGroup->blocksRaycasts = false;
    _isLocking = true;
}

void UIAnimator::SetRaycastUnLock() {
    if (_canvasGroup) _canvasGroup->blocksRaycasts = true;
    _isLocking = false;
}

void UIAnimator::SetDisEnableAnimator() {
    HOT_PATCH(UIAnimator, SetDisEnableAnimator);
    // `Advance` may raise this event again, since the animator is only disabled after it.
    if (!_animator || std::exchange(_isFreezing, true)) return;
    _animator->Advance(_animator->CurrentState().normalizedTime);
    _isFreezing = false;
    SetEnableAnimator(false);
}

// Undoes SetDisEnableAnimator, so a frozen part animates again the next time it is shown.
void UIAnimator::OnEnable() { SetEnableAnimator(true); }

// A hidden part's clip has stopped before it could unlock the panel.
void UIAnimator::OnDisable() {
    if (_isLocking) SetRaycastUnLock();
}

void UIBaseUtils::RefreshUiImageDefaultRes(const engine::Transform& transform) {
    ForEachComponent<UIImg>(transform.Owner(), [](UIImg& image) { image.LoadDefaultRes(); });
}

UIBrush::UIBrush() : PointerHandler({engine::PointerAct::Enter, engine::PointerAct::Exit}) {}
UIBrush::~UIBrush() = default;

void UIBrush::OnEnable() {
    isEnable = true;
    line->SetSharedMaterial(mat_src->GetMaterial());
    line->startColor = line->endColor = color;
    line->widthCurve = curve;
    line->SetPositionCount(0);
    const engine::Resolution& screen = engine::Screen::Get().resolution;
    // Borrowed at full screen size for as long as the pad is enabled. OnDisable has to give it
    // back.
    _picture = engine::RenderTexture::GetTemporary({.width = screen.width, .height = screen.height});
    _picture->name = "UIBrush";
    cam->targetTexture = _picture;
    render->SetTexture(_picture);
}

void UIBrush::OnDisable() {
    engine::RenderTexture::ReleaseTemporary(std::exchange(_picture, nullptr));
    if (cam) cam->targetTexture = nullptr;
    // The finished stroke lasts only until here, so whoever needs `allPoints` must read it before
    // the pad is disabled.
    showPoints.clear();
    allPoints.clear();
    if (img && img->GetMaterial()) img->GetMaterial()->SetTexture("_BrushTex", nullptr);
}

void UIBrush::FixedUpdate() {
    if (!isEnable) return;
    const engine::Input& input = engine::Input::Get();
    // Points are taken only while the pointer is inside. Leaving and coming back with the button
    // held continues the same stroke, and a release outside ends it too.
    if (input.IsButtonHeld() && isEnter) AddPoint();
    if (!input.WasButtonReleased()) return;
    // Comes before the click, so that the button's handlers find the stroke in `allPoints`.
    EndDraw();
    if (btn_link) btn_link->BtnClick();
}

void UIBrush::AddPoint() {
    const Ref<const engine::Camera> camera = engine::Camera::Main();
    const engine::Vector2 pointer = engine::Input::Get().MousePosition();
    const engine::Vector3 point = camera->ScreenToViewportPoint({pointer.x, pointer.y, 0});
    showPoints.push_back({point.x, point.y});

    const engine::Resolution& screen = engine::Screen::Get().resolution;
    // Turns a viewport share into pixels from the centre: 0.75 of a width of 1920 gives 1440 - 960
    // = 480.
    const auto fromCentre = [](float part, int length) {
        return part * static_cast<float>(length) - static_cast<float>(length / 2);
    };
    line->positions.clear();
    for (const engine::Vector2& each : showPoints)
        line->positions.push_back({fromCentre(each.x, screen.width), fromCentre(each.y, screen.height), 0});
}

void UIBrush::EndDraw() {
    HOT_PATCH(UIBrush, EndDraw);
    isEnable = false;
    // Replaces the earlier content, so there is one stroke here, which is empty if the pointer
    // never drew inside the pad.
    allPoints = {std::exchange(showPoints, {})};
}

void GeneralUIReplace::OnEnable() {
    if (!isOnce) Replace();
}

void GeneralUIReplace::Start() {
    if (isOnce) Replace();
}

void GeneralUIReplace::Replace() const {
    if (const LuaManager* lua = LuaMgrHelper::GetMgr()) lua->UIReplace.CallIfBound(GetComponent<UIBase>(), replaceCaId);
}

}  // namespace rail::ui
