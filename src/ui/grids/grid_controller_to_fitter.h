#pragma once

#include "engine/math/curve.h"
#include "ui/grids/grid_controller.h"

namespace rail::ui {

class LuaBehaviour;

// A grid that hides cells by their alpha instead of deactivating them, so that they play their appear animation only
// when the whole grid is shown. Item i is always in cell i modulo the number of cells.
class GridControllerToFitter final : public GridController {
public:
    void InitPrivate() override;

    void SetDataCount(std::int32_t dataCount) override;  // shows nothing: follow it with `RefreshAllElement`
    void RefreshAllElement() override;
    void CellPositionMove() override;
    void HandleScrollEvent(engine::Vector2 value) override;
    void OnDisable() override;

    std::int32_t GetBeginIndex() const { return Window().first; }
    float GetItemDelayTime(float time) const { return aniTimeCurve.Evaluate(time); }
    LuaBehaviour* luaBehaviour() const;  // the panel directly below the canvas, or null
    bool PanelIsOpen() const;

    bool sizeFitter = false;  // copies `Cell` until the viewport is covered
    String itemAniName;
    bool singlePlay = false;  // cells appear only once while the panel stays open
    // The seconds before a cell appears, by its place in the window from 0 to 1.
    engine::AnimationCurve aniTimeCurve{{{.time = 0, .value = 1}, {.time = 1, .value = 1}}};
    std::int32_t extraCount = 0;  // for scripts

private:
    bool KeepsMeasuredLength() const override { return !sizeFitter; }

    void Adopt(UIGridItemIndex& cell);
    void AddCell(LuaBehaviour& panel);
    void Hide(int first, int last);

    GridWindow _shown;
};

}  // namespace rail::ui
