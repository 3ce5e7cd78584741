/*
 * Turns a grid into a pager whose state is the content's position along the scroll axis. A
 * released drag passes through `_snapState`: Inertia lets the view coast, Reverse pulls it to
 * `snapTargetPos`, and None ends the move. FixedUpdate drives these steps, but only while
 * `_isScroll` is set. LocatElement glides by a routine instead, so a new jump, glide or drag first
 * calls StopGliding to end what still moves the content. UpdateScale derives the look of each
 * active page from its distance to the front, so it has to run again once the content has moved.
 */
#include "ui/grids/page_controller.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/time/notify.h"
#include "engine/ui/canvas.h"
#include "engine/ui/scroll_view.h"
#include "ui/support/extension.h"

namespace rail::ui {

using engine::PointerAct;
using engine::Vector2;

namespace {

float RatioOrZero(float part, float whole) { return whole == 0 ? 0 : part / whole; }

// NaN gives the first page.
std::int32_t PageWithin(float page, std::int32_t count) {
    // The limit is applied before the cast, because converting a float beyond the range of int32
    // is undefined. With 5 pages, 7 gives 4 and -1 gives 0.
    return page > 0 && count > 0 ? static_cast<std::int32_t>(std::min<double>(page, count - 1)) : 0;
}

}  // namespace

PageController::PageController() : PointerHandler({PointerAct::BeginDrag, PointerAct::Drag, PointerAct::EndDrag}) {}

engine::AnimationCurve PageController::DefaultFade() {
    return engine::AnimationCurve({{.time = -1, .value = 0.5f}, {.time = 0, .value = 1}, {.time = 1, .value = 0}});
}

void PageController::Clear() {
    HOT_PATCH(PageController, Clear);
    GridController::Clear();
    SetPageDragEvent({});
    SetPageDragBeginEvent({});
    SetPageDragCompleteEvent({});
}

void PageController::SetDataCount(std::int32_t dataCount) {
    HOT_PATCH(PageController, SetDataCount, dataCount);
    ThisFrameFlag.SetDataCount = true;
    if (!ChangeDataCount(dataCount)) return;
    if (_snapState == SnapState::Reverse) _snapState = SnapState::Inertia;  // its target may no longer exist
    SetContentWidthOrHeight();
    if (Scrolls() && DataCount > 0) {
        // Room behind the last page, so that it can reach the front.
        Vector2 size = GridTransform().SizeDelta();
        // With a viewport of 800 and cells of 600 this adds 200. SetContentWidthOrHeight has just
        // set the length anew, so the room doesn't add up over several calls.
        Along(size, Axis()) += Along(ViewportTransform().GetRect().Size() - CellSize, Axis());
        GridTransform().SetSizeDelta(size);
    }
    UpdateScale();
}

void PageController::RefreshAllElement() {
    HOT_PATCH(PageController, RefreshAllElement);
    Init();
    for (int i = 0; i < CellCount(); ++i) Fill(CellFor(i));
}

void PageController::HandleScrollEvent(Vector2 value) {
    HOT_PATCH(PageController, HandleScrollEvent, value);
    GridController::HandleScrollEvent(value);
    UpdateScale();
}

void PageController::UpdateScale() {
    HOT_PATCH(PageController, UpdateScale);
    if (!Scrolls()) return;
    const float front = std::abs(Position()) + Along(Padding.Start(), Axis());
    const float viewport = Along(ViewportTransform().GetRect().Size(), Axis());
    for (int i = 0; i < CellCount(); ++i) {
        const engine::Transform& page = CellFor(i).GetTransform();
        if (!page.Owner().IsActiveSelf()) continue;
        // Vertical cells lie at negative y, so the sum is a difference too. A cell to the right of
        // the front gets a positive distance, one below it a negative distance.
        const float distance = IsVertical() ? front + page.LocalPosition().y : page.LocalPosition().x - front;
        const float scale = scaleCurve.Evaluate(RatioOrZero(std::abs(distance), viewport));
        engine::Transform& body = page.GetChild(0);
        body.SetLocalScale({scale, scale, 1});
        Extension::GetOrAddComponent<engine::CanvasGroup>(body).alpha =
            alphaCurve.Evaluate(RatioOrZero(distance, LineStep()));
        MoveLayers(body, distance);
    }
}

void PageController::LocatElementImmediate(std::int32_t idx) {
    HOT_PATCH(PageController, LocatElementImmediate, idx);
    CheckPage(idx);
    StopGliding();
    Index = idx;
    if (Scrolls()) {
        // The factor keeps the padding across the axis and zeroes the part along it, which is then
        // replaced by the page's position.
        const Vector2 across = Padding.Start() * (IsVertical() ? Vector2::right : Vector2::up);
        Vector2 position = across;
        Along(position, Axis()) = Along(PositionOfPage(idx), Axis());
        GridTransform().SetAnchoredPosition(position);
        HandleScrollEvent(ScrollRect().NormalizedPosition());
    }
    engine::Notify(CompleteDragAction(), idx);
}

void PageController::LocatElement(std::int32_t idx) {
    HOT_PATCH(PageController, LocatElement, idx);
    CheckPage(idx);
    // Only the first request counts until ThisFrameFlag is cleared. A wrong index still throws,
    // because it is checked before.
    if (std::exchange(ThisFrameFlag.LocateElement, true)) return;
    const auto padding = static_cast<float>(IsVertical() ? -Padding.top : Padding.left);
    // Five pages with a step of 600 and no padding have a limit of 2400, so page 1 gives 0.25,
    // which a vertical view turns into 0.75.
    const float passed = RatioOrZero(padding + LineStep() * static_cast<float>(idx), DragLimit());
    StopGliding();
    // The scroll view counts vertical positions from the bottom.
    StartGlide(LocateElementSmooth(engine::Clamp(IsVertical() ? 1 - passed : passed, 0.0f, 1.0f)));
}

// Each round moves the content, handles the new position and waits a frame, until GlideHalfWayTo
// returns false. The inner lambda captures nothing: its parameters are copied into the coroutine's
// frame, whereas captures would die with the lambda object when this function returns.
engine::Routine PageController::LocateElementSmooth(float scrollValue) {
    // A script may keep the routine and start it after this object is gone.
    return [](Ref<PageController> pages, float target) -> engine::Routine {
        while (pages && pages->GlideHalfWayTo(target)) {
            pages->HandleScrollEvent(pages->ScrollRect().NormalizedPosition());
            co_await engine::NextFrame();
        }
    }(this, scrollValue);
}

// A glide and a snap to different pages would undo each other's steps and never end.
void PageController::StopGliding() {
    StopGlide();
    if (_snapState == SnapState::None) return;
    ScrollRect().StopMovement();
    // The snap is over, so FixedUpdate has nothing left to move. Without a snap the flag stays, as
    // a drag may still be under way.
    _isScroll = false;
    BreakSnap();
}

void PageController::StartSnap() {
    HOT_PATCH(PageController, StartSnap);
    if (isSnap && CellCount() > 0) _snapState = SnapState::Inertia;
}

void PageController::BreakSnap() {
    HOT_PATCH(PageController, BreakSnap);
    if (std::exchange(_snapState, SnapState::None) != SnapState::None && CanvasGroup)
        CanvasGroup->blocksRaycasts = true;
}

void PageController::StartSnapReverse() {
    HOT_PATCH(PageController, StartSnapReverse);
    _snapState = SnapState::Reverse;
    ScrollRect().StopMovement();
    // A horizontal view is negated, not made absolute, so one that is pulled before its start
    // gives a negative number and thus page 0.
    const float pages = RatioOrZero(IsVertical() ? std::abs(Position()) : -Position(), LineStep());
    // 2.5 becomes ceil(2.0) = 2, while 2.6 becomes ceil(2.1) = 3.
    Index = PageWithin(std::ceil(pages - 0.5f), DataCount);  // half-way goes to the earlier page
    snapTargetPos = PositionOfPage(Index);
}

void PageController::EndSnap() {
    HOT_PATCH(PageController, EndSnap);
    if (_snapState == SnapState::None) return;
    // The state is None and input is back before the handler is called, so a handler that moves
    // the view doesn't meet the old snap.
    BreakSnap();
    ScrollRect().StopMovement();
    UpdateScale();
    engine::Notify(CompleteDragAction(), Index);
}

void PageController::SetDragEvents(const PageDragEvents& events) {
    _pageDragEvent.SetEventWord(events.drag);
    _pageDragBeginEvent.SetEventWord(events.begin);
    _pageDragCompleteEvent.SetEventWord(events.complete);
}

void PageController::OnBeginDrag(engine::PointerEvent& event) {
    HOT_PATCH(PageController, OnBeginDrag, event);
    if (!Scrolls()) return;
    StopGliding();
    _isScroll = true;
    // The sign is kept here: on page 2 a horizontal view reports -2, while DragAction gets 2.
    engine::Notify(BeginDragAction(), RatioOrZero(Position(), LineStep()));
}

void PageController::OnDrag(engine::PointerEvent& event) {
    HOT_PATCH(PageController, OnDrag, event);
    if (!Scrolls()) return;
    if (_snapState != SnapState::None) BreakSnap();  // another finger began it by letting go
    _isScroll = true;
    if (!IsPastLastPage()) return UpdateScale();
    Vector2 position = GridTransform().AnchoredPosition();
    // A horizontal view that is pulled far beyond its start stays there.
    Along(position, Axis()) = IsVertical() ? DragLimit() : std::max(position.x, -DragLimit());
    GridTransform().SetAnchoredPosition(position);
}

void PageController::OnEndDrag(engine::PointerEvent& event) {
    HOT_PATCH(PageController, OnEndDrag, event);
    if (!Scrolls()) return;
    StopGlide();
    _isScroll = true;  // the view may have come to rest since another finger let go
    StartSnap();
    // Input is blocked only if a snap has begun, because BreakSnap gives it back only after a
    // snap.
    if (CanvasGroup && _snapState != SnapState::None) CanvasGroup->blocksRaycasts = false;
}

void PageController::FixedUpdate() {
    HOT_PATCH(PageController, FixedUpdate);
    GridController::FixedUpdate();
    if (!_isScroll) return;
    ReportDrag();
    try {
        UpdateScrolling();
    } catch (const std::exception& error) {
        engine::Log::Error(error.what());
    }
}

// A view that was hidden in the middle of a drag or a snap would otherwise come back between two pages.
void PageController::OnEnable() {
    if (_isScroll) StartSnap();
}

void PageController::OnDisable() {
    // This resets the snap but leaves `_isScroll` set, which tells OnEnable that a move was cut
    // short.
    BreakSnap();
    if (auto* view = GetComponent<engine::ScrollView>()) view->StopMovement();
}

void PageController::UpdateScrolling() {
    if (engine::Transform* nearest = GetChildByIndex(PageWithin(std::nearbyint(PositionInPages()), DataCount))) {
        // This changes the order of the siblings but not of `_cells`, so CellFor still finds the
        // same cells.
        nearest->SetAsLastSibling();
    }
    if (!IsPastLastPage()) UpdateScale();
    if (_snapState == SnapState::Reverse) return GlideToTarget();
    const bool isSlow = std::abs(Along(ScrollRect().velocity, Axis())) < SnapReverseSpeed;
    if (_snapState == SnapState::Inertia && isSlow) StartSnapReverse();
}

void PageController::GlideToTarget() {
    engine::RectTransform& content = GridTransform();
    // Each step leaves 80% of the gap, so 100 becomes 80, then 64, and would never quite reach 0.
    // Once it is below 1, here after 21 steps, the content is put exactly on the target.
    if (std::abs(Position() - Along(snapTargetPos, Axis())) < 1) {
        content.SetAnchoredPosition(snapTargetPos);
        _isScroll = false;
        return EndSnap();
    }
    ReportDrag();
    constexpr float partPerStep = 0.2f;
    content.SetAnchoredPosition(Lerp(content.AnchoredPosition(), snapTargetPos, partPerStep));
}

void PageController::ReportDrag() {
    if (Scrolls()) engine::Notify(DragAction(), PositionInPages());
}

void PageController::CheckPage(std::int32_t idx) const {
    if (idx >= 0 && idx < DataCount) return;
    throw OutOfRangeException(Format("{0} has {1} pages, so no page {2}", Owner().name, DataCount, idx));
}

float PageController::Position() const { return Along(GridTransform().AnchoredPosition(), Axis()); }

float PageController::PositionInPages() const {
    return RatioOrZero(IsVertical() ? Position() : std::abs(Position()), LineStep());
}

Vector2 PageController::PositionOfPage(std::int32_t idx) const {
    Vector2 position = GridTransform().AnchoredPosition();
    // The content moves up or left as the view scrolls: with a step of 600, page 2 is at y = 1200
    // or x = -1200. The other axis keeps its value.
    Along(position, Axis()) = LineStep() * static_cast<float>(IsVertical() ? idx : -idx);
    return position;
}

float PageController::DragLimit() const {
    // The max keeps the limit of an empty view from being negative. Five pages with a step of 600
    // give 2400, and a left padding of 20 makes that 2440 in a horizontal view.
    const float lastPage = LineStep() * static_cast<float>(std::max(DataCount, 1) - 1);
    return IsVertical() ? lastPage : lastPage + 2 * static_cast<float>(Padding.left);
}

// A horizontal view also counts as past the limit when it is pulled that far before its start,
// which OnDrag allows for.
bool PageController::IsPastLastPage() const { return (IsVertical() ? Position() : std::abs(Position())) > DragLimit(); }

void PageControllerNew::MoveLayers(engine::Transform& body, float distance) {
    constexpr float parallax[] = {0, 0.075f, 0.4f};
    for (int layer = 0; layer < 3; ++layer) {
        // At a distance of 200 the layers move by 0, 15 and 80. The body must have at least three
        // children, even in a vertical view, where they are all put at 0.
        body.GetChild(layer).SetLocalPosition({IsVertical() ? 0 : distance * parallax[layer], 0, 0});
    }
}

}  // namespace rail::ui
