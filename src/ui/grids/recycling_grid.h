#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <vector>

#include "engine/time/routine.h"
#include "engine/ui/scroll_view.h"
#include "ui/components/script_handler.h"
#include "ui/grids/grid_layout.h"
#include "ui/grids/ui_grid_item_index.h"

namespace rail::ui {

// Fills a cell: gets its view table and the one-based index of its item.
using CallParamWithTableAndInt = std::function<void(Shared<engine::LuaTable>, std::int32_t)>;

// Shows any number of items with a fixed set of cells, the children of "Viewport/Grid". Cells of lines that scroll out
// of the window are parked, and reused for the lines that come in. Indices are zero-based unless noted.
//
// The object also has the scroll view, and the `UIScrollList` that the panel binds.
class RecyclingGrid : public UIBase, public GridLayout {
public:
    // What has happened in the current fixed step.
    struct OneFrameFlag {
        bool RefreshElement = false, LocateElement = false, SetDataCount = false;
    };

    void InitPrivate() override;
    void Clear() override;

    void SetElement(CallParamWithTableAndInt func);
    void SetLuaElements(const std::vector<Shared<engine::LuaTable>>& elements);  // in child order
    void SetStartCorner(GridPivot type);
    void SetSacleIndex(std::int32_t index, float scaleRatio);  // both take effect at the next placement
    virtual void RefreshAllElement();                          // places and fills all cells
    virtual void CellPositionMove();  // places and fills only the cells whose item is new in the window

    // Scrolling (recycling_grid_scrolling.cpp).
    virtual void HandleScrollEvent(engine::Vector2 value);
    void LocateElement(std::int32_t idx);  // glides there; only the first call in a fixed step counts
    void MoveToTop();
    void MoveToPos(std::int32_t index);  // one-based
    float GetSyncProgress() const;
    void SetSyncProgress(float point, float offest);

    virtual engine::Transform* GetChildByIndex(std::int32_t index) const;  // null if no cell has that index
    Shared<engine::LuaTable> GetElementByIndex(std::int32_t index) const;  // null unless the item is shown
    CallParamWithTableAndInt SetElementAction() const;  // the panel's handler, unless `SetElement` gave one
    void SetFillEvent(std::string_view eventWord);      // called by the list beside it: names the panel's handler
    std::vector<engine::Transform*> Cells() const;
    void SetCells(const std::vector<engine::Transform*>& cells);
    int CellCount() const { return static_cast<int>(_cells.size()); }

    // These throw if the template lacks the part.
    engine::RectTransform& ViewportTransform() const;
    engine::RectTransform& GridTransform() const;
    engine::ScrollView& ScrollRect() const;
    void SetViewportTransform(engine::RectTransform* viewport) { _viewport = viewport; }
    void SetGridTransform(engine::RectTransform* content) { _content = content; }
    void SetScrollRect(engine::ScrollView* view) { _scrollView = view; }

    void FixedUpdate() override;
    void OnDisable() override;

    Ref<UIBase> Cell;     // the template of a cell
    bool IsSort = false;  // a refresh reveals the cells one after another
    bool isDreg = true;   // for scripts
    OneFrameFlag ThisFrameFlag;

protected:
    void OnDestroy() override;

    void CalculateViewPortInfo();  // also goes back to the first line
    void SetContentWidthOrHeight();
    void InitCorner();
    void MoveCellPosition();  // gives the cells consecutive indices from the window's first, and places them
    void ShowWindow();        // fills and shows the cells after `MoveCellPosition`
    void RefillFromPool();    // does the same by parking all cells and taking them back
    void Fill(const UIGridItemIndex& cell);

    // The points in which the kinds of grid differ.
    virtual engine::Vector2 CalDataPos(int index);
    virtual bool RefreshSetsAnchoredPosition() const { return StartCorner == GridPivot::Right; }
    virtual bool KeepsMeasuredLength() const { return true; }  // a change of count resets its rectangle to that length
    virtual bool MovesShortContent() const { return false; }   // a vertical `MoveToPos` also moves content that fits

    GridWindow Window() const;                  // as far as there are cells for it
    UIGridItemIndex& CellFor(int index) const;  // the one that a refresh gives this index
    UIGridItemIndex* FindShownCell(int index) const;
    int GetPosIndex() const;
    void StartGlide(engine::Routine glide);
    void StopGlide();
    bool GlideHalfWayTo(float scrollValue);  // returns false, without moving, when it is close enough

    std::vector<Ref<UIGridItemIndex>> _cells;
    int ViewFirstRowOrColumn = 0;

private:
    void CreateItem(int index);
    void Park(std::size_t position);  // in `_itemList`
    void RebuildPool();
    void StartReveal();
    engine::Routine Countdown(int beginIdx);
    engine::Routine LocateElementSmooth(float scrollValue);

    mutable Ref<engine::RectTransform> _viewport, _content;
    mutable Ref<engine::ScrollView> _scrollView;
    ScriptHandler<Shared<engine::LuaTable>, std::int32_t> _setElement;
    std::vector<Ref<UIGridItemIndex>> _itemList;  // the cells that have an item
    std::deque<Ref<UIGridItemIndex>> _unUsedQueue;
    float CurrWidthOrHeight = 0;  // its own length when it was measured
    engine::RoutineHandle _reveal, _glide;
    bool _hasWarnedOfFewCells = false;
};

}  // namespace rail::ui
