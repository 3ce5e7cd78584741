/*
 * Shows a long list with a fixed set of cells by giving each cell the index of the item it stands
 * for. `_cells` holds them all, while `_itemList` and `_unUsedQueue` split them into those in use
 * and those parked. A refresh numbers and places every cell for the current window, rebuilds that
 * split and fills the cells. A scroll parks only the cells whose items left the window and reuses
 * them for the items that came in. Fill callbacks may scroll or change the count, so the loops
 * around them check the state again.
 */
#include "ui/grids/recycling_grid.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/ui/scroll_view.h"
#include "ui/grids/ui_scroll_list.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::LuaTable;
using engine::RectTransform;
using engine::RoutineScheduler;
using engine::Transform;
using engine::Vector2;

namespace {

std::vector<Transform*> ChildTransformsOf(const Transform& parent) {
    std::vector<Transform*> children;
    for (int i = 0; i < parent.ChildCount(); ++i) children.push_back(&parent.GetChild(i));
    return children;
}

}  // namespace

void RecyclingGrid::InitPrivate() {
    HOT_PATCH(RecyclingGrid, InitPrivate);
    UIBase::InitPrivate();
    SetCells(ChildTransformsOf(GridTransform()));
}

void RecyclingGrid::Clear() {
    HOT_PATCH(RecyclingGrid, Clear);
    UIBase::Clear();
    _setElement.Set({});
}

void RecyclingGrid::OnDestroy() {
    // With `_cells` empty, RebuildPool just empties the two lists, so they keep no reference to a
    // cell.
    _cells.clear();
    RebuildPool();
    UIBase::OnDestroy();
}

// The flags last from one fixed step to the next, after which the calls they held back work again.
void RecyclingGrid::FixedUpdate() { ThisFrameFlag = {}; }

void RecyclingGrid::OnDisable() {
    HOT_PATCH(RecyclingGrid, OnDisable);
    if (!IsSort) return;
    RoutineScheduler::Get().StopAll(*this);
    for (const Ref<UIGridItemIndex>& cell : std::vector(_cells)) {
        if (cell) cell->Owner().SetActive(false);
    }
}

void RecyclingGrid::SetElement(CallParamWithTableAndInt func) {
    HOT_PATCH(RecyclingGrid, SetElement, func);
    _setElement.Set(std::move(func));
}

void RecyclingGrid::SetLuaElements(const std::vector<Shared<LuaTable>>& elements) {
    HOT_PATCH(RecyclingGrid, SetLuaElements, elements);
    Init();
    const std::vector<Transform*> children = ChildTransformsOf(GridTransform());
    // Elements are matched with children by position. Surplus elements are ignored, and children
    // without a partner keep the element they had.
    for (std::size_t i = 0; i < std::min(children.size(), elements.size()); ++i) {
        Extension::GetOrAddComponent<UIGridItemIndex>(*children[i]).element = elements[i];
    }
}

void RecyclingGrid::SetStartCorner(GridPivot type) {
    HOT_PATCH(RecyclingGrid, SetStartCorner, type);
    StartCorner = type;
}

void RecyclingGrid::SetSacleIndex(std::int32_t index, float scaleRatio) {
    HOT_PATCH(RecyclingGrid, SetSacleIndex, index, scaleRatio);
    Enlarge(index, scaleRatio);
}

void RecyclingGrid::RefreshAllElement() {
    HOT_PATCH(RecyclingGrid, RefreshAllElement);
    Init();
    // The cells need their new indices first, because ShowWindow splits them by index into used
    // and parked ones.
    MoveCellPosition();
    ShowWindow();
}

void RecyclingGrid::CellPositionMove() {
    HOT_PATCH(RecyclingGrid, CellPositionMove);
    Init();
    const GridWindow window = Window();
    // Window() is cut to the number of cells, so an earlier end than that of the uncut window
    // means too few cells. The exchange is reached only then, so the warning is logged once.
    if (window.last < WindowAt(ViewFirstRowOrColumn).last && !std::exchange(_hasWarnedOfFewCells, true)) {
        engine::Log::Warning(
            Format("The grid {0} has {1} cells, but needs {2}", Owner().name, CellCount(), CellsNeeded()));
    }
    // The loop runs backwards, as Park erases the entry at hand. The min covers a deactivation
    // that shortens the list further: if 5 entries become 2, the second is looked at next.
    for (std::size_t i = _itemList.size(); i > 0; i = std::min(i - 1, _itemList.size())) {
        const UIGridItemIndex& cell = *_itemList[i - 1];
        if (window.Contains(cell.Index)) {
            cell.GetTransform().SetLocalPosition(ToVector3(CalDataPos(cell.Index)));
        } else {
            Park(i - 1);
        }
    }
    // If a fill callback changes the count or scrolls, that has already placed the cells of the new window.
    for (int index = window.first; index < window.last && Window() == window; ++index) {
        const bool isShown = std::ranges::any_of(_itemList, [&](const auto& cell) { return cell->Index == index; });
        // With too few cells the queue runs dry, and the remaining items stay unshown.
        if (!isShown && !_unUsedQueue.empty()) CreateItem(index);
    }
}

void RecyclingGrid::CreateItem(int index) {
    // A refresh must leave the item in this cell, because the player may be tapping on it.
    auto unused = std::ranges::find(_unUsedQueue, &CellFor(index), &Ref<UIGridItemIndex>::Get);
    // Otherwise the head of the queue is taken, since Park adds at the end. The queue must not be
    // empty, or there would be no cell to take.
    if (unused == _unUsedQueue.end()) unused = _unUsedQueue.begin();
    UIGridItemIndex& cell = **unused;
    _unUsedQueue.erase(unused);
    _itemList.emplace_back(cell);
    cell.Index = index;
    cell.Owner().SetActive(true);
    cell.GetTransform().SetLocalPosition(ToVector3(CalDataPos(index)));
    // Filling comes last, when the lists, the index and the position are right, because the
    // callback may scroll or refresh this grid.
    Fill(cell);
}

void RecyclingGrid::Park(std::size_t position) {
    // The cell is queued before its entry is erased, and hidden last, because code that runs on
    // hiding may change both lists.
    const Ref<UIGridItemIndex> cell = _unUsedQueue.emplace_back(_itemList[position]);
    _itemList.erase(_itemList.begin() + static_cast<std::ptrdiff_t>(position));
    cell->Owner().SetActive(false);
}

void RecyclingGrid::RebuildPool() {
    _itemList.clear();
    _unUsedQueue.clear();
    for (const Ref<UIGridItemIndex>& cell : _cells) {
        // The index decides, not whether the cell is active: with 6 cells numbered 0 to 5 and 4
        // items, the last two are parked.
        if (cell->Index < DataCount) {
            _itemList.push_back(cell);
        } else {
            _unUsedQueue.push_back(cell);
        }
    }
}

void RecyclingGrid::MoveCellPosition() {
    const int first = Window().first;
    InitCorner();
    // As many successive indices as there are cells reach each cell once: with 6 cells and a
    // window from item 8, items 8 to 13 go to cells 2, 3, 4, 5, 0 and 1.
    for (int index = first; index < first + CellCount(); ++index) {
        UIGridItemIndex& cell = CellFor(index);
        cell.Index = index;
        if (StartCorner == GridPivot::None) continue;
        if (RefreshSetsAnchoredPosition()) {
            cell.Rect().SetAnchoredPosition(CalDataPos(index));
        } else {
            cell.GetTransform().SetLocalPosition(ToVector3(CalDataPos(index)));
        }
    }
}

void RecyclingGrid::ShowWindow() {
    // The cells have new indices. One that is shown now but still in the queue would be reused for a second item.
    RebuildPool();
    if (IsSort) return StartReveal();
    const int first = Window().first;
    for (int index = first; index < first + CellCount(); ++index) {
        UIGridItemIndex& cell = CellFor(index);
        if (cell.Index != index) continue;  // a fill callback has scrolled
        if (index < DataCount) Fill(cell);
        // Filling may have given this cell another item, so its present index decides.
        cell.Owner().SetActive(cell.Index < DataCount);
    }
}

// Unlike CellPositionMove, this also fills the items that stay in the window, because every cell
// is parked and then taken anew. CreateItem prefers CellFor(index), so an item comes back in the
// cell that a refresh would give it.
void RecyclingGrid::RefillFromPool() {
    while (!_itemList.empty()) Park(_itemList.size() - 1);
    const int first = Window().first;
    for (int index = first; index < std::min(DataCount, first + CellCount()) && !_unUsedQueue.empty(); ++index) {
        CreateItem(index);
    }
}

void RecyclingGrid::StartReveal() {
    RoutineScheduler::Get().Stop(_reveal);
    _reveal = RoutineScheduler::Get().Start(*this, Countdown(Window().first));
}

// Hides all cells, then shows one every 0.2 seconds, so the sixth appears after one second. The
// range starts at the item that was first when the reveal began, even if the view scrolls on. If
// IsSort is switched off meanwhile, the rest appear without a wait.
engine::Routine RecyclingGrid::Countdown(int beginIdx) {
    constexpr float secondsPerCell = 0.2f;
    for (int i = 0; i < CellCount(); ++i) CellFor(beginIdx + i).Owner().SetActive(false);
    for (int index = beginIdx; index < std::min(DataCount, beginIdx + CellCount()); ++index) {
        UIGridItemIndex& cell = CellFor(index);
        // Scrolling may have parked or reused the cell in the meantime.
        if (cell.Index != index || std::ranges::find(_itemList, &cell, &Ref<UIGridItemIndex>::Get) == _itemList.end())
            continue;
        cell.Owner().SetActive(true);
        Fill(cell);
        if (IsSort) co_await engine::Seconds{secondsPerCell};
    }
}

void RecyclingGrid::Fill(const UIGridItemIndex& cell) {
    // A cell without an element is skipped. Scripts count from 1, so item 0 is passed as 1.
    if (cell.element) _setElement.CallIfBound(*this, cell.element, cell.Index + 1);
}

void RecyclingGrid::CalculateViewPortInfo() {
    Measure(ViewportTransform().GetRect().Size());
    ViewFirstRowOrColumn = 0;
    if (Scrolls()) CurrWidthOrHeight = Along(Rect().GetRect().Size(), Axis());
}

void RecyclingGrid::SetContentWidthOrHeight() {
    if (!Scrolls()) return;
    const auto setLength = [&](RectTransform& rectangle, float length) {
        Vector2 size = rectangle.SizeDelta();
        Along(size, Axis()) = length;
        rectangle.SetSizeDelta(size);
    };
    setLength(GridTransform(), ContentLength());
    if (StartCorner == GridPivot::Center) {
        setLength(Rect(), ContentLength());
    } else if (KeepsMeasuredLength()) {
        Rect().SetSize(Axis(), CurrWidthOrHeight);
    }
}

void RecyclingGrid::InitCorner() {
    for (const Ref<UIGridItemIndex>& cell : _cells) {
        if (const std::optional<Vector2> pivot = PivotChange(cell->Rect().Pivot())) cell->Rect().SetPivot(*pivot);
    }
}

Vector2 RecyclingGrid::CalDataPos(int index) { return CellPosition(index, GridTransform().GetRect().width); }

Transform* RecyclingGrid::GetChildByIndex(std::int32_t index) const {
    // A parked cell keeps its last index, so the shown one comes first.
    if (const UIGridItemIndex* shown = FindShownCell(index)) return &shown->GetTransform();
    const auto found = std::ranges::find_if(_cells, [&](const auto& cell) { return cell->Index == index; });
    return found == _cells.end() ? nullptr : &(*found)->GetTransform();
}

Shared<LuaTable> RecyclingGrid::GetElementByIndex(std::int32_t index) const {
    // Only a shown cell counts, so an item that has been scrolled away gives null, whereas
    // GetChildByIndex may still find its parked cell.
    const UIGridItemIndex* cell = FindShownCell(index);
    return cell == nullptr ? nullptr : cell->element;
}

UIGridItemIndex* RecyclingGrid::FindShownCell(int index) const {
    const auto found =
        std::ranges::find_if(_cells, [&](const auto& cell) { return cell->Index == index && cell->IsShown(); });
    return found == _cells.end() ? nullptr : found->Get();
}

GridWindow RecyclingGrid::Window() const {
    GridWindow window = WindowAt(ViewFirstRowOrColumn);
    // A window longer than the pool would put two items in one cell. With 6 cells, 8 to 16 is cut
    // to 8 to 14, the end being exclusive.
    window.last = std::min(window.last, window.first + CellCount());
    return window;
}

UIGridItemIndex& RecyclingGrid::CellFor(int index) const {
    if (_cells.empty()) throw InvalidOperationException(Format("The grid {0} has no cells", Owner().name));
    // With 6 cells, item 8 is in cell 2. The index must not be negative, as the cast would turn it
    // into a huge number.
    return *_cells[static_cast<std::size_t>(index) % _cells.size()];
}

CallParamWithTableAndInt RecyclingGrid::SetElementAction() const { return _setElement.FindIfBound(*this); }
void RecyclingGrid::SetFillEvent(std::string_view eventWord) { _setElement.SetEventWord(eventWord); }

std::vector<Transform*> RecyclingGrid::Cells() const {
    std::vector<Transform*> cells;
    for (const Ref<UIGridItemIndex>& cell : _cells) cells.push_back(&cell->GetTransform());
    return cells;
}

void RecyclingGrid::SetCells(const std::vector<Transform*>& cells) {
    // This is checked before anything is cleared, so a refused call leaves the old cells in place.
    if (std::ranges::count(cells, nullptr) > 0) throw ArgumentException("A grid's cell can't be null");
    _cells.clear();
    for (Transform* transform : cells) {
        auto& cell = Extension::GetOrAddComponent<UIGridItemIndex>(*transform);
        // The count is read before the cell is added, so numbering starts at 0. All cells count as
        // in use until a refresh or a scroll sorts them.
        cell.Index = CellCount();
        _cells.emplace_back(cell);
    }
    _itemList = _cells;
    _unUsedQueue.clear();
}

RectTransform& RecyclingGrid::ViewportTransform() const {
    if (!_viewport) _viewport = ListPart(GetTransform(), "Viewport");
    return *_viewport;
}

RectTransform& RecyclingGrid::GridTransform() const {
    if (!_content) _content = ListPart(ViewportTransform(), "Grid");
    return *_content;
}

engine::ScrollView& RecyclingGrid::ScrollRect() const {
    if (!_scrollView) _scrollView = ScrollViewOf(*this);
    return *_scrollView;
}

}  // namespace rail::ui
