/*
 * Runs a grid whose cells stay active and are shown or hidden through their alpha. Setting the
 * count can first copy the template until enough cells exist, and a refresh then fills those in
 * the window. Scrolling compares the new window with the remembered one, hides what left and fills
 * what entered. Disabling forgets the window, so the next move starts afresh.
 */
#include "ui/grids/grid_controller_to_fitter.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/support/extension.h"

namespace rail::ui {

void GridControllerToFitter::InitPrivate() {
    HOT_PATCH(GridControllerToFitter, InitPrivate);
    GridController::InitPrivate();
    for (const Ref<UIGridItemIndex>& cell : _cells) Adopt(*cell);
}

void GridControllerToFitter::Adopt(UIGridItemIndex& cell) {
    cell.Grid = this;
    cell.AddCanvasGroup();
    cell.SetAlpha(0);
}

void GridControllerToFitter::SetDataCount(std::int32_t dataCount) {
    HOT_PATCH(GridControllerToFitter, SetDataCount, dataCount);
    if (!ChangeDataCount(dataCount)) return;
    if (sizeFitter) {
        CalculateViewPortInfo();
        constexpr int mostCells = 4096;  // only a template without a cell size needs more
        // The number of cells follows from the viewport and not from the data count, so it has to
        // be measured first. Existing cells are kept and the loop adds just the missing ones;
        // without a panel it adds none.
        if (CellsNeeded() > mostCells) {
            throw InvalidOperationException(Format("The grid {0} would need {1} cells", Owner().name, CellsNeeded()));
        }
        const Ref<LuaBehaviour> panel = luaBehaviour();
        for (int i = CellCount(); panel && i < CellsNeeded(); ++i) AddCell(*panel);
    }
    SetContentWidthOrHeight();
    InitCorner();
}

void GridControllerToFitter::AddCell(LuaBehaviour& panel) {
    if (!Cell) throw NullReferenceException(Format("The grid {0} has no cell to copy", Owner().name));
    auto& copy = static_cast<UIBase&>(engine::GameObject::Instantiate(*Cell, &GridTransform()));
    copy.Owner().name = Format("{0}_{1:D3}", Cell->Owner().name, CellCount());
    auto& cell = Extension::GetOrAddComponent<UIGridItemIndex>(copy);
    copy.SetRoot(&panel);
    cell.SetRoot(&panel);
    // Taken before the cell joins the list, so it equals the cell's place there, as the modulo
    // lookup needs.
    cell.Index = CellCount();
    _cells.emplace_back(cell);
    Adopt(cell);
    // Activation waits until roots, index and zero alpha are set, so code that it triggers finds
    // them in place and the copy doesn't flash up.
    copy.SetActive(true);
    constexpr float outOfSight = 10000;
    copy.GetTransform().SetLocalPosition(engine::Vector3::one * outOfSight);
    cell.element = panel.SetLuaView(copy);
}

void GridControllerToFitter::RefreshAllElement() {
    HOT_PATCH(GridControllerToFitter, RefreshAllElement);
    Init();
    MoveCellPosition();
    _shown = Window();
    for (int i = 0; i < CellCount(); ++i) {
        UIGridItemIndex& cell = CellFor(i);
        const bool isShown = _shown.Contains(cell.Index);
        cell.SetAlpha(isShown ? 1 : 0);
        if (isShown) Fill(cell);
    }
}

void GridControllerToFitter::CellPositionMove() {
    HOT_PATCH(GridControllerToFitter, CellPositionMove);
    Init();
    // The new window is stored before any callback runs, so a nested move compares against it.
    const GridWindow window = Window(), old = std::exchange(_shown, window);
    if (window == old) return;
    // Hiding comes first because arriving items take over the freed cells, and the loop skips
    // cells that still count as shown. With 15 cells, going from items 0-14 to 3-17 frees cells 0,
    // 1 and 2 for items 15, 16 and 17.
    Hide(old.first, window.first);
    Hide(std::max(window.last, 0), old.last + 1);
    for (int index = window.first; index < window.last; ++index) {
        if (_shown != window) return;  // a fill callback has scrolled
        UIGridItemIndex& cell = CellFor(index);
        if (cell.IsShown()) continue;
        cell.GetTransform().SetLocalPosition(ToVector3(CalDataPos(index)));
        cell.SetAlpha(1);
        cell.Index = index;
        Fill(cell);
    }
}

void GridControllerToFitter::Hide(int first, int last) {
    // After CellCount() steps every cell has had its turn, so a jump of 5000 items costs 15 steps
    // with 15 cells. A range that ends before it starts does nothing.
    for (int index = first; index < std::min(last, first + CellCount()); ++index) {
        CellFor(index).SetAlpha(0);
        CellFor(index).Index = -1;
    }
}

void GridControllerToFitter::HandleScrollEvent(engine::Vector2 value) {
    HOT_PATCH(GridControllerToFitter, HandleScrollEvent, value);
    ViewFirstRowOrColumn = GetPosIndex();
    CellPositionMove();
}

void GridControllerToFitter::OnDisable() {
    HOT_PATCH(GridControllerToFitter, OnDisable);
    if (IsSort) engine::RoutineScheduler::Get().StopAll(*this);
    for (const Ref<UIGridItemIndex>& cell : _cells) {
        if (cell) cell->SetAlpha(0);
    }
    _shown = {};
}

LuaBehaviour* GridControllerToFitter::luaBehaviour() const {
    const engine::Transform* top = &GetTransform();
    // The climb stops below the nearest ancestor with "Canvas" anywhere in its name, or at the
    // root if there is none.
    while (top->Parent() != nullptr && top->Parent()->Owner().name.View().find("Canvas") == std::string_view::npos) {
        top = top->Parent();
    }
    return top->GetComponent<LuaBehaviour>();
}

bool GridControllerToFitter::PanelIsOpen() const {
    const LuaBehaviour* panel = luaBehaviour();
    return panel != nullptr && panel->IsActive();
}

}  // namespace rail::ui
