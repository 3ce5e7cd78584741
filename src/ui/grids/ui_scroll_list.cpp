/*
 * Joins the three parts of a list: the scroll view reports a change, the subscription made in
 * `InitPrivate` passes it to the grid, and the grid moves its cells. `Clear` ends that
 * subscription. Required parts are looked up by functions that throw with the object's name,
 * optional ones by pointers that may be null.
 */
#include "ui/grids/ui_scroll_list.h"

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/ui/scroll_view.h"
#include "ui/support/extension.h"

namespace rail::ui {

engine::RectTransform& ListPart(const engine::Transform& parent, std::string_view path) {
    if (const engine::Transform* part = parent.Find(path)) return RectOf(*part);
    throw NullReferenceException(Format("A list needs the child {0} below {1}", path, parent.Owner().name));
}

engine::ScrollView& ScrollViewOf(const engine::Component& list) {
    if (auto* view = list.GetComponent<engine::ScrollView>()) return *view;
    throw NullReferenceException(Format("The list {0} has no scroll view", list.Owner().name));
}

void UIScrollList::InitPrivate() {
    HOT_PATCH(UIScrollList, InitPrivate);
    UIBase::InitPrivate();
    RecyclingGrid& grid = Grid();
    grid.Init();
    grid.SetFillEvent(_fillEvent);
    // Removing first keeps a repeated setup from subscribing the grid twice, which would handle
    // each scroll event twice.
    ScrollViewOf(*this).valueChanged.Remove(grid);
    ScrollViewOf(*this).valueChanged.Add(grid, [&grid](engine::Vector2 value) { grid.HandleScrollEvent(value); });
}

void UIScrollList::Clear() {
    HOT_PATCH(UIScrollList, Clear);
    UIBase::Clear();
    // Looks the grid up directly, not by `Grid()`, so that clearing an incomplete list doesn't
    // throw.
    const auto* grid = GetComponent<RecyclingGrid>();
    if (grid != nullptr && scrollRect() != nullptr) scrollRect()->valueChanged.Remove(*grid);
}

void UIScrollList::SetGuideState(bool isGuide) {
    HOT_PATCH(UIScrollList, SetGuideState, isGuide);
    UIBase::SetGuideState(isGuide);
    Grid().SetGuideState(isGuide);
    // In a tutorial the list scrolls only if the awaited function is its own fill handler. Leaving
    // the tutorial enables scrolling again, whatever that function is.
    SetEnable(!isGuide || CurrFunction == CallBackName());
}

void UIScrollList::SetLuaGrid(CallParamWithTableAndInt func) {
    HOT_PATCH(UIScrollList, SetLuaGrid, func);
    Grid().SetElement(std::move(func));
}

void UIScrollList::SetEnable(bool isEnable) {
    HOT_PATCH(UIScrollList, SetEnable, isEnable);
    if (engine::ScrollView* view = scrollRect()) view->SetEnabled(isEnable);
}

RecyclingGrid& UIScrollList::Grid() const {
    if (auto* grid = GetComponent<RecyclingGrid>()) return *grid;
    throw NullReferenceException(Format("The list {0} has no controller", Owner().name));
}

engine::ScrollView* UIScrollList::scrollRect() const { return GetComponent<engine::ScrollView>(); }

std::vector<String> UIScrollGridBase::CallBackNames() {
    if (IsTab) return {TabCallBackName(), CallBackName()};
    return {CallBackName()};
}

}  // namespace rail::ui
