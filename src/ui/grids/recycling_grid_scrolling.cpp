/*
 * Moves the content, by glide or by jump, and turns each new position into work for the cells.
 * `HandleScrollEvent` is where the paths meet: it derives the window's first line from the
 * content's position and moves cells only if that line has changed. `MoveToTop`, `MoveToPos` and
 * `SetSyncProgress` set the position themselves and then call it. A glide moves the scroll view
 * instead, a step each frame, and relies on the view's change event.
 */
#include <algorithm>
#include <utility>

#include "core/hotpatch/hot_patch.h"
#include "engine/ui/scroll_view.h"
#include "ui/grids/recycling_grid.h"

namespace rail::ui {

using engine::Vector2;

int RecyclingGrid::GetPosIndex() const { return LineAt(GridTransform().AnchoredPosition()); }

void RecyclingGrid::HandleScrollEvent(Vector2 value) {
    HOT_PATCH(RecyclingGrid, HandleScrollEvent, value);
    const int line = GetPosIndex();
    // The new line is stored before the cells move, so `CellPositionMove` already sees it.
    // Scrolling within one line ends here at little cost.
    if (std::exchange(ViewFirstRowOrColumn, line) != line) CellPositionMove();
}

void RecyclingGrid::LocateElement(std::int32_t idx) {
    HOT_PATCH(RecyclingGrid, LocateElement, idx);
    if (std::exchange(ThisFrameFlag.LocateElement, true)) return;
    // Item 25 of 100 gives 0.25, so a vertical list glides to 0.75 and an ordinary horizontal one
    // to 0.25. An empty list gives 0, its beginning.
    const float passed =
        DataCount <= 0 ? 0 : engine::Clamp(static_cast<float>(idx) / static_cast<float>(DataCount), 0.0f, 1.0f);
    // Scroll positions are 0 at the bottom and at the left. Of all lists, only an ordinary horizontal one begins there.
    const bool beginsAtZero = !IsVertical() && !IsRevert;
    StartGlide(LocateElementSmooth(beginsAtZero ? passed : 1 - passed));
}

void RecyclingGrid::StartGlide(engine::Routine glide) {
    // Two glides to different targets would undo each other's steps and never end.
    StopGlide();
    _glide = engine::RoutineScheduler::Get().Start(*this, std::move(glide));
}

void RecyclingGrid::StopGlide() { engine::RoutineScheduler::Get().Stop(_glide); }

engine::Routine RecyclingGrid::LocateElementSmooth(float scrollValue) {
    while (GlideHalfWayTo(scrollValue)) co_await engine::NextFrame();
}

// Halves the remaining distance. From 1 to a target of 0.5 it passes 0.75, 0.625 and so on, and
// stops after six steps at about 0.508, so a glide ends near its target, not exactly on it.
bool RecyclingGrid::GlideHalfWayTo(float scrollValue) {
    constexpr float closeEnough = 0.01f;
    if (!Scrolls()) return false;
    engine::ScrollView& view = ScrollRect();
    const float position = view.NormalizedPositionAlong(Axis());
    if (std::abs(position - scrollValue) <= closeEnough) return false;
    view.SetNormalizedPositionAlong(Axis(), (position + scrollValue) / 2);
    // Reads the position back, because a view that refuses to move would otherwise keep the
    // routine running forever.
    return view.NormalizedPositionAlong(Axis()) != position;  // content that fits the viewport doesn't move
}

void RecyclingGrid::MoveToTop() {
    HOT_PATCH(RecyclingGrid, MoveToTop);
    if (!Scrolls()) return;
    Vector2 position = GridTransform().AnchoredPosition();
    Along(position, Axis()) = 0;
    GridTransform().SetAnchoredPosition(position);
    HandleScrollEvent(IsVertical() ? Vector2::up : Vector2::zero);
}

void RecyclingGrid::MoveToPos(std::int32_t index) {
    HOT_PATCH(RecyclingGrid, MoveToPos, index);
    if (index == 0 || !Scrolls()) return;
    Init();
    engine::RectTransform& content = GridTransform();
    const engine::Rect viewport = ViewportTransform().GetRect();
    const float length = Along(content.GetRect().Size(), Axis());
    const float excess = length - Along(Rect().GetRect().Size(), Axis());
    const auto line = static_cast<float>(std::max(index - 1, 0) / PerLine());
    const float start = line / static_cast<float>(std::max(LineCount(), 1)) * length;
    // Stops at the end of the content: with length 1000 and an own length of 400, a start of 800
    // becomes 600 if the viewport's rectangle is centred on its pivot.
    const float scrolled = std::min(start, excess - Along(viewport.Min() + viewport.Max(), Axis()));

    Vector2 position = content.AnchoredPosition();
    // Ordinary horizontal content moves towards negative x as it scrolls, reversed content towards
    // positive x.
    if (!IsVertical()) position.x = std::max(scrolled, 0.0f) * (IsRevert ? 1.0f : -1.0f);
    if (IsVertical() && (excess > 0 || MovesShortContent())) position.y = scrolled;
    content.SetAnchoredPosition(position);
    HandleScrollEvent(ScrollRect().NormalizedPosition() * (IsVertical() ? Vector2::up : Vector2::right));
}

float RecyclingGrid::GetSyncProgress() const {
    const float height = GridTransform().GetRect().height;
    return height == 0 ? 0 : GridTransform().AnchoredPosition().y / height;
}

void RecyclingGrid::SetSyncProgress(float point, float offest) {
    HOT_PATCH(RecyclingGrid, SetSyncProgress, point, offest);
    engine::RectTransform& content = GridTransform();
    // With height 1000, a top padding of 20 and an `offest` of 160 the range is 800, so a `point`
    // of 0.5 puts the content at y 400.
    const float range = content.GetRect().height - 2 * static_cast<float>(Padding.top) - offest;
    content.SetAnchoredPosition({content.AnchoredPosition().x, range * point});
    // The scroll view reports no change if the content is back where it was in the last frame.
    HandleScrollEvent(ScrollRect().NormalizedPosition());
}

}  // namespace rail::ui
