#pragma once

#include <cstdint>

#include "engine/time/routine.h"
#include "ui/components/ui_base.h"

namespace rail::engine {
class CanvasGroup;
}

namespace rail::ui {

class GridControllerToFitter;

// Marks a cell of a recycling grid. In a fitter grid it also hides the cell, and plays its appear animation.
class UIGridItemIndex final : public UIBase {
public:
    void Clear() override;

    void AddCanvasGroup();
    void SetAlpha(float alpha) override;  // the cell takes input only at exactly 1
    void PlayAnim();
    bool IsShown() const;

    std::int32_t Index = 0;  // of the item it shows; -1 if a fitter grid has hidden it
    Shared<engine::LuaTable> element;
    Ref<GridControllerToFitter> Grid;  // null in other grids

private:
    void OnEnable() override;
    void OnDisable() override;
    bool HasAppearAnimation() const;
    engine::Routine DelayPlayAni();

    Ref<engine::CanvasGroup> _canvasGroup;
    bool _hasAppeared = false;  // since the panel opened
};

}  // namespace rail::ui
