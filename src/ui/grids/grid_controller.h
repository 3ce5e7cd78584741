#pragma once

#include <unordered_map>

#include "ui/grids/recycling_grid.h"

namespace rail::ui {

// The ordinary recycling grid. It measures its viewport when it is initialized.
class GridController : public RecyclingGrid {
public:
    void InitPrivate() override;

    virtual void SetDataCount(std::int32_t dataCount);  // does nothing if the count is unchanged
    void SetParentParam(const String& param);           // sets "ParentParam" in every cell's view table

protected:
    bool ChangeDataCount(std::int32_t dataCount);  // only stores it; returns whether it differs
};

// A grid that measures its viewport as late as possible, and keeps an item's first position for good, except in a
// centred line.
class GridControllerNew final : public RecyclingGrid {
public:
    void Starting() override;

    // Only the first call in a fixed step counts. `refresh` resizes the content even if the count is unchanged.
    void SetDataCount(std::int32_t dataCount, bool refresh);
    void RefreshAllElement() override;
    void CellPositionMove() override;
    engine::Transform* GetChildByIndex(std::int32_t index) const override;  // null unless the item is shown

    // On the routine manager, so that the routine outlasts hiding the grid.
    engine::RoutineHandle StartC(engine::Routine enumerator);
    void StopC(engine::RoutineHandle routine);

private:
    engine::Vector2 CalDataPos(int index) override;
    bool RefreshSetsAnchoredPosition() const override { return StartCorner != GridPivot::Center; }
    bool KeepsMeasuredLength() const override { return false; }
    bool MovesShortContent() const override { return true; }
    void MeasureOnce();

    std::unordered_map<int, engine::Vector2> _pos;
    bool _isMeasured = false;
};

}  // namespace rail::ui
