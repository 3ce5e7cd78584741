/*
 * Drives two kinds of recycling grid from a data count: a new count resizes the content, sets up
 * the corner and then moves cells to the items in view. GridController measures its viewport
 * during initialization and stops early when the count is unchanged. GridControllerNew puts
 * measuring off until it is started, filled, refreshed or moved, whichever comes first, and
 * remembers item positions. Its routines are handed to the manager found on the bus.
 */
#include "ui/grids/grid_controller.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/routines/coroutine_manager.h"

namespace rail::ui {

namespace {

// Throws if there is no such manager; null if it is of another class.
CoroutineManager* GridRoutineManager() {
    return dynamic_cast<CoroutineManager*>(CBus::Instance().GetManager(CoroutineManager::busName));
}

}  // namespace

void GridController::InitPrivate() {
    HOT_PATCH(GridController, InitPrivate);
    RecyclingGrid::InitPrivate();
    CalculateViewPortInfo();
}

void GridController::SetDataCount(std::int32_t dataCount) {
    HOT_PATCH(GridController, SetDataCount, dataCount);
    if (!ChangeDataCount(dataCount)) return;
    SetContentWidthOrHeight();
    InitCorner();
    CellPositionMove();
}

bool GridController::ChangeDataCount(std::int32_t dataCount) {
    Init();
    // A negative count is stored as 0, so passing -3 to an empty grid returns false and leaves the
    // frame flag alone.
    if (std::exchange(DataCount, std::max(dataCount, 0)) == std::max(dataCount, 0)) return false;
    ThisFrameFlag.SetDataCount = true;
    return true;
}

void GridController::SetParentParam(const String& param) {
    HOT_PATCH(GridController, SetParentParam, param);
    // The loop walks a copy, so a change to _cells during Set can't invalidate the iteration.
    for (const Ref<UIGridItemIndex>& cell : std::vector(_cells)) {
        if (cell->element) cell->element->Set("ParentParam", param);
    }
}

void GridControllerNew::Starting() {
    HOT_PATCH(GridControllerNew, Starting);
    MeasureOnce();
}

void GridControllerNew::MeasureOnce() {
    Init();
    // The flag is raised before measuring, so a nested call doesn't measure again.
    if (!std::exchange(_isMeasured, true)) CalculateViewPortInfo();
}

void GridControllerNew::SetDataCount(std::int32_t dataCount, bool refresh) {
    HOT_PATCH(GridControllerNew, SetDataCount, dataCount, refresh);
    // While the flag is up, a further call is dropped even if it brings a different count.
    if (std::exchange(ThisFrameFlag.SetDataCount, true)) return;
    MeasureOnce();
    if (dataCount != DataCount || refresh) {
        DataCount = std::max(dataCount, 0);
        SetContentWidthOrHeight();
        InitCorner();
    }
    CellPositionMove();
}

void GridControllerNew::RefreshAllElement() {
    HOT_PATCH(GridControllerNew, RefreshAllElement);
    MeasureOnce();
    MoveCellPosition();
    if (IsSort) return ShowWindow();
    RefillFromPool();
}

void GridControllerNew::CellPositionMove() {
    MeasureOnce();
    RecyclingGrid::CellPositionMove();
}

engine::Transform* GridControllerNew::GetChildByIndex(std::int32_t index) const {
    const UIGridItemIndex* cell = FindShownCell(index);
    return cell == nullptr ? nullptr : &cell->GetTransform();
}

engine::RoutineHandle GridControllerNew::StartC(engine::Routine enumerator) {
    CoroutineManager* routines = GridRoutineManager();
    return routines == nullptr ? engine::RoutineHandle() : routines->Reg(*this, std::move(enumerator));
}

void GridControllerNew::StopC(engine::RoutineHandle routine) {
    if (CoroutineManager* routines = GridRoutineManager()) routines->Stop(*this, routine);
}

engine::Vector2 GridControllerNew::CalDataPos(int index) {
    // A centred line bypasses the cache because its positions shift with the count: with a step of
    // 100, the first of 3 items lies 100 left of the middle, but the first of 4 lies 150 left.
    if (IsOneCenteredLine()) return RecyclingGrid::CalDataPos(index);
    const auto known = _pos.find(index);
    return known != _pos.end() ? known->second : _pos[index] = RecyclingGrid::CalDataPos(index);
}

}  // namespace rail::ui
