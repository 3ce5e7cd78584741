/*
 * Enters the grid, page and list classes into a ClassRegistry, which ties names to types and their
 * members. DescribeGrids includes the component classes and then runs six helpers, in which a
 * class stands after its base wherever that base is registered here too. The registered name is a
 * string of its own and need not match the C++ member: SetPageView stands for SetLuaGrid. Members
 * entered for a base aren't repeated for the classes derived from it. Nothing here creates or
 * changes a grid.
 */
#include "ui/grids/grid_classes.h"

#include "engine/lua/routine.h"
#include "engine/render/line_renderer.h"
#include "engine/scene/game_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout/layout_groups.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text/label.h"
#include "ui/components/component_classes.h"
#include "ui/grids/grid_controller_to_fitter.h"
#include "ui/grids/groups.h"
#include "ui/grids/plain_lists.h"
#include "ui/grids/ui_card_cost.h"
#include "ui/grids/ui_page.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/support/runtime_field.h"

namespace rail::ui {

namespace {

void DescribeRecyclingGrid(ClassRegistry& classes) {
    // A value is known by name only if it is listed here, so a new GridPivot needs its own pair.
    classes.AddEnumeration<GridPivot>("GridPivot", {{"None", GridPivot::None},
                                                    {"Left", GridPivot::Left},
                                                    {"Center", GridPivot::Center},
                                                    {"Right", GridPivot::Right}});
    using C = RecyclingGrid;
    // The nested type is entered under its short name, without that of the class around it.
    classes.Add<C::OneFrameFlag>("OneFrameFlag")
        .Field("RefreshElement", &C::OneFrameFlag::RefreshElement)
        .Field("LocateElement", &C::OneFrameFlag::LocateElement)
        .Field("SetDataCount", &C::OneFrameFlag::SetDataCount);
    // A Property with one function can be read but not set. RectTransform is such a read-only
    // second name for GridTransform, which itself has a setter.
    classes.Add<C, UIBase>("RecyclingGrid")
        .Field("Cell", &C::Cell)
        .Field("StartCorner", &C::StartCorner)
        .Field("Spacing", &C::Spacing)
        .Field("CellSize", &C::CellSize)
        .Field("Padding", &C::Padding)
        .Field("ScrollDirect", &C::ScrollDirect)
        .Field("DataCount", &C::DataCount)
        .Field("IsSort", &C::IsSort)
        .Field("isDreg", &C::isDreg)
        .Property("ThisFrameFlag", GetField<&C::ThisFrameFlag>, SetField<&C::ThisFrameFlag>)
        .Property("Cells", &C::Cells, &C::SetCells)
        .Property("ViewportTransform", &C::ViewportTransform, &C::SetViewportTransform)
        .Property("GridTransform", &C::GridTransform, &C::SetGridTransform)
        .Property("RectTransform", &C::GridTransform)
        .Property("ScrollRect", &C::ScrollRect, &C::SetScrollRect)
        .Property("SetElementAction", &C::SetElementAction)
        .Method("SetElement", &C::SetElement)
        .Method("SetLuaElements", &C::SetLuaElements)
        .Method("SetStartCorner", &C::SetStartCorner)
        .Method("SetSacleIndex", &C::SetSacleIndex)
        .Method("RefreshAllElement", &C::RefreshAllElement)
        .Method("CellPositionMove", &C::CellPositionMove)
        .Method("HandleScrollEvent", &C::HandleScrollEvent)
        .Method("LocateElement", &C::LocateElement)
        .Method("MoveToTop", &C::MoveToTop)
        .Method("MoveToPos", &C::MoveToPos)
        .Method("GetSyncProgress", &C::GetSyncProgress)
        .Method("SetSyncProgress", &C::SetSyncProgress, {0})
        .Method("GetRow", &C::GetRow)
        .Method("GetChildByIndex", &C::GetChildByIndex)
        .Method("GetElementByIndex", &C::GetElementByIndex)
        .Method("FixedUpdate", &C::FixedUpdate)
        .Method("OnDisable", &C::OnDisable);
}

// Both controller kinds build on RecyclingGrid, so its scrolling members aren't entered again.
// SetDataCount is entered for each, because RecyclingGrid registers only the field DataCount.
void DescribeGridControllers(ClassRegistry& classes) {
    // The UIScrollGrid property has no member behind it. Its getter looks the component up on the
    // grid's own object at each read, so it gives null where there is none. The plus sign turns
    // the lambda into a plain function pointer.
    classes.Add<GridController, RecyclingGrid>("GridController")
        .Field("IsRevert", &GridController::IsRevert)
        .Property(
            "UIScrollGrid", +[](const GridController& grid) { return grid.GetComponent<UIScrollGrid>(); })
        .Method("SetDataCount", &GridController::SetDataCount)
        .Method("SetParentParam", &GridController::SetParentParam);
    // This is a sibling of GridController and not derived from it, so IsRevert and SetParentParam
    // aren't inherited here, and its list is found as UIScrollGridNew.
    classes.Add<GridControllerNew, RecyclingGrid>("GridControllerNew")
        .Property(
            "UIScrollGridNew", +[](const GridControllerNew& grid) { return grid.GetComponent<UIScrollGridNew>(); })
        .Method("SetDataCount", &GridControllerNew::SetDataCount, {false})
        .Method("StartC", &GridControllerNew::StartC)
        .Method("StopC", &GridControllerNew::StopC);
    using Fitter = GridControllerToFitter;
    classes.Add<Fitter, GridController>("GridControllerToFitter")
        .Field("sizeFitter", &Fitter::sizeFitter)
        .Field("itemAniName", &Fitter::itemAniName)
        .Field("extraCount", &Fitter::extraCount)
        .Field("aniTimeCurve", &Fitter::aniTimeCurve)
        .Field("singlePlay", &Fitter::singlePlay)
        .Property("luaBehaviour", &Fitter::luaBehaviour)
        .Method("GetBeginIndex", &Fitter::GetBeginIndex)
        .Method("GetItemDelayTime", &Fitter::GetItemDelayTime)
        .Method("PanelIsOpen", &Fitter::PanelIsOpen);
    using Item = UIGridItemIndex;
    // IsActive is the registered name of IsShown and can only be read, while Index, element and
    // Grid can be set as well.
    classes.Add<Item, UIBase>("UIGridItemIndex")
        .Property("Index", GetField<&Item::Index>, SetField<&Item::Index>)
        .Property("element", GetField<&Item::element>, SetField<&Item::element>)
        .Property("Grid", GetField<&Item::Grid>, SetField<&Item::Grid>)
        .Property("IsActive", &Item::IsShown)
        .Method("AddCanvasGroup", &Item::AddCanvasGroup)
        .Method("PlayAnim", &Item::PlayAnim);
}

// PageControllerNew derives from PageController and not from GridControllerNew. A page controller
// of the new kind therefore still has IsRevert and the UIScrollGrid property.
void DescribePageControllers(ClassRegistry& classes) {
    using C = PageController;
    classes.Add<C, GridController>("PageController")
        .Field("CanvasGroup", &C::CanvasGroup)
        .Field("isSnap", &C::isSnap)
        .Field("scaleCurve", &C::scaleCurve)
        .Field("alphaCurve", &C::alphaCurve)
        .Property("Index", GetField<&C::Index>, SetField<&C::Index>)
        .Property("DragAction", &C::DragAction)
        .Property("BeginDragAction", &C::BeginDragAction)
        .Property("CompleteDragAction", &C::CompleteDragAction)
        .Method("UpdateScale", &C::UpdateScale)
        .Method("LocatElementImmediate", &C::LocatElementImmediate)
        .Method("LocatElement", &C::LocatElement)
        .Method(
            "LocateElementSmooth",
            +[](C& pages, float target) {
                // The method's result goes into a shared PendingRoutine, so the caller gets an
                // object it can keep and pass on. That wrapping is why this entry is a lambda and
                // not a member pointer like its neighbours.
                return MakeShared<engine::PendingRoutine>(pages.LocateElementSmooth(target));
            })
        .Method("StartSnap", &C::StartSnap)
        .Method("BreakSnap", &C::BreakSnap)
        .Method("StartSnapReverse", &C::StartSnapReverse)
        .Method("EndSnap", &C::EndSnap)
        .Method("SetPageDragEvent", &C::SetPageDragEvent)
        .Method("SetPageDragBeginEvent", &C::SetPageDragBeginEvent)
        .Method("SetPageDragCompleteEvent", &C::SetPageDragCompleteEvent)
        .Method("OnBeginDrag", &C::OnBeginDrag)
        .Method("OnDrag", &C::OnDrag)
        .Method("OnEndDrag", &C::OnEndDrag);
    // PageNew works like UIScrollGrid on GridController, with a fresh lookup at each read and null
    // without the component.
    classes.Add<PageControllerNew, C>("PageControllerNew")
        .Field("frontCurve", &PageControllerNew::frontCurve)
        .Field("middleCurve", &PageControllerNew::middleCurve)
        .Field("backCurve", &PageControllerNew::backCurve)
        .Property(
            "PageNew", +[](const PageControllerNew& pages) { return pages.GetComponent<UIPageNew>(); });
}

// The lists form two branches under UIScrollList, one for grids and one for pages. A member
// entered at UIScrollList or at the head of a branch also serves the classes below it.
void DescribeScrollLists(ClassRegistry& classes) {
    classes.Add<UIScrollList, UIList>("UIScrollList").Property("scrollRect", &UIScrollList::scrollRect);
    using Grid = UIScrollGridBase;
    classes.Add<Grid, UIScrollList>("UIScrollGridBase")
        .Field("IsTab", &Grid::IsTab)
        .Property("gridController", &Grid::Grid)
        .Property("CallBackName", &Grid::CallBackName)
        .Property("TabCallBackName", &Grid::TabCallBackName)
        .Method("SetLuaGrid", &Grid::SetLuaGrid)
        .Method("SetEnable", &Grid::SetEnable);
    // These two add no members, but their entries name the types that the UIScrollGrid and
    // UIScrollGridNew properties of the controllers return.
    classes.Add<UIScrollGrid, Grid>("UIScrollGrid");
    classes.Add<UIScrollGridNew, Grid>("UIScrollGridNew");
    using Page = UIPageBase;
    // Here SetLuaGrid and CallBackName are entered as SetPageView and PageViewCallBackName, while
    // UIScrollGridBase registers its own under the C++ names.
    classes.Add<Page, UIScrollList>("UIPageBase")
        .Property("PageViewCallBackName", &Page::CallBackName)
        .Property("PageDragCallBackName", &Page::PageDragCallBackName)
        .Property("PageDragBeginCallBackName", &Page::PageDragBeginCallBackName)
        .Property("PageDragCompleteCallBackName", &Page::PageDragCompleteCallBackName)
        .Method("SetPageView", &Page::SetLuaGrid)
        .Method("SetPageDragEvent", &Page::SetPageDragEvent)
        .Method("SetPageDragBeginEvent", &Page::SetPageDragBeginEvent)
        .Method("SetPageDragCompleteEvent", &Page::SetPageDragCompleteEvent);
    classes.Add<UIPage, Page>("UIPage").Property("pageController", &UIPage::Pages);
    // Both page classes use a function called Pages, but under different names, so code that
    // switches from UIPage to UIPageNew has to ask for pageNewController instead of
    // pageController.
    classes.Add<UIPageNew, Page>("UIPageNew").Property("pageNewController", &UIPageNew::Pages);
}

void DescribePlainLists(ClassRegistry& classes) {
    using Static = UIStaticGrid;
    // UIStaticGrid derives from UIList directly, so members that share a name with those of
    // RecyclingGrid, such as SetLuaElements and RefreshAllElement, are separate functions and have
    // to be entered for themselves.
    classes.Add<Static, UIList>("UIStaticGrid")
        .Field("Cell", &Static::Cell)
        .Field("LayoutGroup", &Static::LayoutGroup)
        .Field("DataCount", &Static::DataCount)
        .Field("isAdd", &Static::isAdd)
        .Property("CallBackName", &Static::CallBackName)
        .Property("SetElementAction", &Static::SetElementAction)
        .Method("SetLuaGrid", &Static::SetLuaGrid)
        .Method("SetLuaElements", &Static::SetLuaElements)
        .Method("SetDataCount", &Static::SetDataCount)
        .Method("RefreshAllElement", &Static::RefreshAllElement)
        .Method("SetParentParam", &Static::SetParentParam)
        .Method("GetChildByIndex", &Static::GetChildByIndex);
    using Custom = UICustomScrollGrid;
    // SetElement is a property here but a method on RecyclingGrid, which calls its property
    // SetElementAction. scrollRect is entered again because this class isn't a UIScrollList.
    classes.Add<Custom, UIList>("UICustomScrollGrid")
        .Field("Cell", &Custom::Cell)
        .Field("maxNum", &Custom::maxNum)
        .Field("extraNum", &Custom::extraNum)
        .Field("ScrollDirect", &Custom::ScrollDirect)
        .Field("Spacing", &Custom::Spacing)
        .Field("CellSize", &Custom::CellSize)
        .Field("viewportWidth", &Custom::viewportWidth)
        .Field("viewportHeight", &Custom::viewportHeight)
        .Field("currentPosXOrY", &Custom::currentPosXOrY)
        .Field("viewportCount", &Custom::viewportCount)
        .Property("elements", GetField<&Custom::elements>, SetField<&Custom::elements>)
        .Property("scrollRect", &Custom::scrollRect)
        .Property("GridRectTransform", &Custom::GridRectTransform, &Custom::SetGridRectTransform)
        .Property("CallBackName", &Custom::CallBackName)
        .Property("SetElement", &Custom::SetElement)
        .Method("SetLuaGrid", &Custom::SetLuaGrid)
        .Method("SetLuaElements", &Custom::SetLuaElements)
        .Method("UpdateGridWidthOrHeight", &Custom::UpdateGridWidthOrHeight)
        .Method("HandleScrollEvent", &Custom::HandleScrollEvent);
    using View = UIScrollView;
    // The case of the name differs between classes: this one and RecyclingGrid say ScrollRect,
    // while UIScrollList and UICustomScrollGrid say scrollRect.
    classes.Add<View, UIBase>("UIScrollView")
        .Field("xLimitMax", &View::xLimitMax)
        .Field("xLimitMin", &View::xLimitMin)
        .Field("yLimitMax", &View::yLimitMax)
        .Field("yLimitMin", &View::yLimitMin)
        .Property("ScrollRect", &View::ScrollRect)
        .Property("contentRect", &View::contentRect)
        .Method("SetContentHeight", &View::SetContentHeight)
        .Method("SetViewportHeight", &View::SetViewportHeight)
        .Method("SetVerticalNormalizedPosition", &View::SetVerticalNormalizedPosition)
        .Method("SetContentAncoredPosValueChanged", &View::SetContentAncoredPosValueChanged);
}

void DescribeGroupsAndCost(ClassRegistry& classes) {
    classes.Add<UIGroup, UIBase>("UIGroup")
        .Field("soundID", &UIGroup::soundID)
        .Field("delayFrame", &UIGroup::delayFrame)
        .Field("stopSound", &UIGroup::stopSound)
        .Field("IsStopAndCloseNode", &UIGroup::IsStopAndCloseNode);
    using Lines = UIGroup2Line;
    // The strings follow the C++ spelling to the letter, as in SetlinePosition and
    // QuardaticBezier. Changing one is a change for whoever looks the method up by name.
    classes.Add<Lines, UIGroup>("UIGroup2Line")
        .Field("lineCount", &Lines::lineCount)
        .Method("SetMaterial", &Lines::SetMaterial)
        .Method("SetMaterialTiling", &Lines::SetMaterialTiling)
        .Method("SetlinePosition", &Lines::SetlinePosition)
        .Method("SetlinePositionCount", &Lines::SetlinePositionCount)
        .Method("ShowLine", &Lines::ShowLine)
        .Method("GetLine", &Lines::GetLine)
        .Method("SetBezierCtrlPoint", &Lines::SetBezierCtrlPoint)
        .Method("QuardaticBezier", &Lines::QuardaticBezier)
        .Method("CubicBezier", &Lines::CubicBezier)
        .Method("SetPostionByCurve", &Lines::SetPostionByCurve);
    using Cost = UICardCost;
    // SetNum has two overloads, so a cast has to choose one for each entry; a bare &Cost::SetNum
    // would be ambiguous. The entries share a name and differ by their arguments: (5, true) fits
    // the first and (label, 5) the second.
    classes.Add<Cost, UIBase>("UICardCost")
        .Property("Tmp", &Cost::Tmp)
        .Method("SetNum", static_cast<void (Cost::*)(std::int32_t, bool)>(&Cost::SetNum), {false})
        .Method("SetNum", static_cast<void (Cost::*)(engine::RichLabel&, std::int32_t)>(&Cost::SetNum));
}

}  // namespace

void DescribeGrids(ClassRegistry& classes) {
    // Included here so that the grids don't depend on a caller to have entered the components
    // first.
    classes.Include(DescribeComponents);
    // This helper comes before the next two, whose controllers derive from RecyclingGrid or
    // GridController.
    DescribeRecyclingGrid(classes);
    DescribeGridControllers(classes);
    DescribePageControllers(classes);
    DescribeScrollLists(classes);
    DescribePlainLists(classes);
    DescribeGroupsAndCost(classes);
}

}  // namespace rail::ui
