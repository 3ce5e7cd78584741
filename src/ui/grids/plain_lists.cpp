/*
 * Connects scripts to cells and scroll views without a pool of cells. A UIStaticGrid holds script
 * tables for its children, is told how many to show and fills them on a refresh. A
 * UICustomScrollGrid works out how many cells its script needs, and on each scroll stores the
 * content's position before it calls the script. A UIScrollView holds the scroll position within
 * its limits and then passes on where the content is. The last two subscribe to the scroll view in
 * InitPrivate, so they react to scrolling only from then on.
 */
#include "ui/grids/plain_lists.h"

#include <limits>

#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/time/notify.h"
#include "engine/ui/scroll_view.h"
#include "ui/grids/ui_scroll_list.h"

namespace rail::ui {

using engine::LuaTable;
using engine::RectAxis;
using engine::Vector2;

void UIStaticGrid::Clear() {
    HOT_PATCH(UIStaticGrid, Clear);
    UIBase::Clear();
    _setElement.Set({});
    _elements.clear();
}

void UIStaticGrid::SetLuaGrid(CallParamWithTableAndInt func) {
    HOT_PATCH(UIStaticGrid, SetLuaGrid, func);
    _setElement.Set(std::move(func));
}

void UIStaticGrid::SetLuaElements(std::vector<Shared<LuaTable>> elements) {
    HOT_PATCH(UIStaticGrid, SetLuaElements, elements);
    _elements = std::move(elements);
}

void UIStaticGrid::SetDataCount(std::int32_t count) {
    HOT_PATCH(UIStaticGrid, SetDataCount, count);
    const engine::Transform& own = GetTransform();
    // With too few children nothing changes: the old count and the visible cells stay. Otherwise,
    // with 4 children and a count of 3, the first three are shown and the last is hidden. Filling
    // them is left to RefreshAllElement.
    if (own.ChildCount() < count) {
        return engine::Log::Error("这种行为是非常奇怪和诡异的，不符合静态grid的设计思想，如果要改，直接从prefab上面改");
    }
    _count = count;
    for (int i = 0; i < own.ChildCount(); ++i) own.GetChild(i).Owner().SetActive(i < count);
}

void UIStaticGrid::RefreshAllElement() {
    HOT_PATCH(UIStaticGrid, RefreshAllElement);
    const CallParamWithTableAndInt fill = SetElementAction();
    if (!fill) return;
    // A count from SetDataCount wins, even a 0, which fills nothing. A DataCount of 0 means no
    // limit, hence the largest int.
    const std::int32_t count = _count.value_or(DataCount != 0 ? DataCount : std::numeric_limits<std::int32_t>::max());
    // The size is read in each round, because a fill callback may replace `_elements`. Scripts get
    // the position counted from 1.
    for (std::int32_t i = 0; i < count && i < std::ssize(_elements); ++i) {
        fill(_elements[static_cast<std::size_t>(i)], i + 1);
    }
}

void UIStaticGrid::SetParentParam(const String& param) {
    HOT_PATCH(UIStaticGrid, SetParentParam, param);
    // The loop walks a copy, so it stays valid if setting the field leads a script to replace
    // `_elements`.
    for (const Shared<LuaTable>& element : std::vector(_elements)) {
        if (element) element->Set("ParentParam", param);
    }
}

engine::GameObject* UIStaticGrid::GetChildByIndex(std::int32_t index) const {
    return index >= 0 && index < GetTransform().ChildCount() ? &GetTransform().GetChild(index).Owner() : nullptr;
}

void UICustomScrollGrid::InitPrivate() {
    HOT_PATCH(UICustomScrollGrid, InitPrivate);
    UIBase::InitPrivate();
    // Removing first keeps a repeated InitPrivate from leaving two listeners, which would call the
    // script twice per scroll.
    ScrollViewOf(*this).valueChanged.Remove(*this);
    ScrollViewOf(*this).valueChanged.Add(*this, [this](Vector2 value) { HandleScrollEvent(value); });
    const Vector2 viewport = ListPart(GetTransform(), "Viewport").GetRect().Size();
    if (maxNum >= 1) {
        viewportCount = maxNum + extraNum;
    } else if (ScrollDirect != ScrollDirect::None) {
        // Before `::` only types and namespaces are looked up, so the left name is the member and
        // the right one the enum.
        const bool isVertical = ScrollDirect == ScrollDirect::Vertical;
        const RectAxis axis = isVertical ? RectAxis::Vertical : RectAxis::Horizontal;
        (isVertical ? viewportHeight : viewportWidth) = Along(viewport, axis);
        constexpr int spareCells = 3;
        // The default cell size and spacing make a step of 110. If five whole cells fit,
        // viewportCount is 8; the spare ones cover cells that are cut off at the edges.
        viewportCount = WholeCellsIn(Along(viewport, axis), Along(CellSize + Spacing, axis)) + spareCells;
    }
}

void UICustomScrollGrid::Clear() {
    HOT_PATCH(UICustomScrollGrid, Clear);
    UIBase::Clear();
    if (engine::ScrollView* view = scrollRect()) view->valueChanged.Remove(*this);
    _setElement.Set({});
}

void UICustomScrollGrid::SetLuaGrid(std::function<void()> func) {
    HOT_PATCH(UICustomScrollGrid, SetLuaGrid, func);
    _setElement.Set(std::move(func));
}

void UICustomScrollGrid::UpdateGridWidthOrHeight(float value) {
    HOT_PATCH(UICustomScrollGrid, UpdateGridWidthOrHeight, value);
    if (ScrollDirect == ScrollDirect::Vertical) GridRectTransform().SetSizeDelta({0, value});
    if (ScrollDirect == ScrollDirect::Horizontal) GridRectTransform().SetSizeDelta({value, 0});
}

void UICustomScrollGrid::HandleScrollEvent(Vector2 value) {
    HOT_PATCH(UICustomScrollGrid, HandleScrollEvent, value);
    if (ScrollDirect == ScrollDirect::Vertical) currentPosXOrY = GridRectTransform().AnchoredPosition().y;
    if (ScrollDirect == ScrollDirect::Horizontal) currentPosXOrY = GridRectTransform().AnchoredPosition().x;
    engine::Notify(SetElement());
}

engine::ScrollView* UICustomScrollGrid::scrollRect() const { return GetComponent<engine::ScrollView>(); }

engine::RectTransform& UICustomScrollGrid::GridRectTransform() const {
    // The content is looked up once and kept. Passing null to SetGridRectTransform makes the next
    // call look it up again.
    if (!_gridRectTransform) _gridRectTransform = ListPart(GetTransform(), "Viewport/Grid");
    return *_gridRectTransform;
}

void UIScrollView::InitPrivate() {
    HOT_PATCH(UIScrollView, InitPrivate);
    UIBase::InitPrivate();
    ScrollRect().valueChanged.Remove(*this);
    ScrollRect().valueChanged.Add(*this, [this](Vector2 position) { Scrolled(position); });
}

void UIScrollView::Clear() {
    HOT_PATCH(UIScrollView, Clear);
    UIBase::Clear();
    _positionListener = nullptr;
}

void UIScrollView::SetContentHeight(float height) {
    HOT_PATCH(UIScrollView, SetContentHeight, height);
    ScrollRect().content->SetSize(RectAxis::Vertical, height);
}

void UIScrollView::SetViewportHeight(float height) {
    HOT_PATCH(UIScrollView, SetViewportHeight, height);
    ScrollRect().Viewport().SetSize(RectAxis::Vertical, height);
}

void UIScrollView::SetVerticalNormalizedPosition(float value) {
    HOT_PATCH(UIScrollView, SetVerticalNormalizedPosition, value);
    // 0 is the bottom and 1 the top.
    ScrollRect().SetNormalizedPositionAlong(RectAxis::Vertical, value);
}

void UIScrollView::SetContentAncoredPosValueChanged(std::function<void(Vector2)> func) {
    HOT_PATCH(UIScrollView, SetContentAncoredPosValueChanged, func);
    _positionListener = std::move(func);
}

engine::ScrollView& UIScrollView::ScrollRect() const { return ScrollViewOf(*this); }

engine::RectTransform* UIScrollView::contentRect() const { return ScrollRect().content.Get(); }

void UIScrollView::Scrolled(Vector2 position) {
    // Without limits, the view keeps its elastic ends.
    const bool isLimited = xLimitMax < 1 || xLimitMin > 0 || yLimitMax < 1 || yLimitMin > 0;
    // Once one limit is set, both axes are held, so an axis left at 0 to 1 loses its elastic ends
    // too. With yLimitMin at 0.3, (0.5, 0.1) becomes (0.5, 0.3).
    const Vector2 allowed{engine::Clamp(position.x, xLimitMin, xLimitMax),
                          engine::Clamp(position.y, yLimitMin, yLimitMax)};
    if (isLimited && allowed != position) ScrollRect().SetNormalizedPosition(allowed);
    // The position is read after the correction, so the listener gets the limited one.
    engine::Notify(_positionListener, ScrollRect().content->AnchoredPosition());
}

}  // namespace rail::ui
