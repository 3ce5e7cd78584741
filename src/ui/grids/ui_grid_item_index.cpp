/*
 * Controls how a cell of a fitter grid is seen: its canvas group hides it without deactivating it,
 * and enabling it starts a routine that plays the appear animation after a delay that depends on
 * its place in the window. Cells without a grid skip all of the animation.
 */
#include "ui/grids/ui_grid_item_index.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/animation/animator.h"
#include "engine/ui/canvas.h"
#include "ui/grids/grid_controller_to_fitter.h"
#include "ui/support/extension.h"

namespace rail::ui {

void UIGridItemIndex::Clear() {
    HOT_PATCH(UIGridItemIndex, Clear);
    UIBase::Clear();
    element = nullptr;
}

void UIGridItemIndex::AddCanvasGroup() {
    _canvasGroup = Extension::GetOrAddComponent<engine::CanvasGroup>(*this);
    _animator = GetComponent<engine::Animator>();
}

void UIGridItemIndex::SetAlpha(float alpha) {
    HOT_PATCH(UIGridItemIndex, SetAlpha, alpha);
    if (!_canvasGroup) AddCanvasGroup();
    _canvasGroup->alpha = alpha;
    _canvasGroup->interactable = _canvasGroup->blocksRaycasts = alpha == 1;
}

void UIGridItemIndex::PlayAnim() {
    HOT_PATCH(UIGridItemIndex, PlayAnim);
    if (HasAppearAnimation()) SelectPlayAnim(Grid->itemAniName);
}

// A hidden cell of a fitter grid can still be active, so its alpha decides once the canvas group
// exists.
bool UIGridItemIndex::IsShown() const { return Grid && _canvasGroup ? _canvasGroup->alpha == 1 : IsActive(); }

bool UIGridItemIndex::HasAppearAnimation() const { return Grid && !Grid->itemAniName.IsNullOrEmpty(); }

void UIGridItemIndex::OnEnable() {
    if (!HasAppearAnimation()) return;
    if (Grid->singlePlay && _hasAppeared) {
        // Goes straight to the end of the animation. `_animator` is null until `AddCanvasGroup`
        // has looked for it.
        if (_animator) _animator->Play(Grid->itemAniName, 0, 1);
        return;
    }
    engine::RoutineScheduler::Get().Start(*this, DelayPlayAni());
    _hasAppeared = true;
}

void UIGridItemIndex::OnDisable() {
    // While the panel is open the mark stays, so a cell that is disabled and enabled again doesn't
    // replay its animation.
    if (HasAppearAnimation() && Grid->singlePlay && !Grid->PanelIsOpen()) _hasAppeared = false;
}

engine::Routine UIGridItemIndex::DelayPlayAni() {
    co_await engine::NextFrame();  // the panel's script fills the grid first
    const bool wasShown = IsShown();
    const std::int32_t index = Index;
    SetAlpha(0);
    const int last = Grid->CellCount() - 1, place = index - Grid->GetBeginIndex();
    // With 5 cells, place 3 gives 3 / 4 = 0.75. With a single cell `last` is 0 and no place
    // passes, which also avoids a division by zero.
    const bool isInWindow = place > 0 && place <= last;
    const float delay = Grid->GetItemDelayTime(isInWindow ? static_cast<float>(place) / static_cast<float>(last) : 0);
    if (delay > 0) co_await engine::Seconds{delay};
    PlayAnim();
    // The cell may have been given another item during the delay; then its alpha is left alone.
    if (wasShown && Index == index) SetAlpha(1);
}

}  // namespace rail::ui
