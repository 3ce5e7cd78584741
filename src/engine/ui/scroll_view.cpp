/*
 * Moves a content rectangle behind a viewport, by dragging or by coasting, and tells listeners
 * where it ended up. Both paths measure the content in the viewport's space, work out how far it
 * lies beyond its ends, and write its anchored position through one function. A drag takes hold of
 * the content until the same pointer lets go, and meanwhile the late update samples the velocity
 * that coasting then uses up. The late update also compares the measured frames with those last
 * reported, so changes of size count as well as movement.
 */
#include "engine/ui/scroll_view.h"

#include <algorithm>

#include "base/error/exception.h"
#include "engine/math/smoothing.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "engine/ui/layout/layout.h"
#include "engine/ui/screen_points.h"

namespace rail::engine {

namespace {

constexpr RectAxis scrollAxes[] = {RectAxis::Horizontal, RectAxis::Vertical};
constexpr float restingSpeed = 1;
constexpr float restingDistance = 0.001f;

// How far the content follows a drag beyond its end: half as far at first, and never further than the view is long.
float RubberBand(float pull, float viewLength) {
    // A pull of 100 in a view 200 long gives 100 / 2.5 = 40. A view without length would divide by
    // zero, so nothing gives there.
    return viewLength <= 0 ? 0 : pull / (2 + std::abs(pull) / viewLength);
}

}  // namespace

RectTransform& ScrollView::Viewport() const {
    RectTransform* view = viewport ? viewport.Get() : ComponentCast<RectTransform>(&GetTransform());
    if (view == nullptr) throw InvalidOperationException(Owner().name.Str() + " has no rectangle to scroll in");
    return *view;
}

// Dereferences `content`, so callers check it first.
ScrollView::Frames ScrollView::Measure() const {
    const RectTransform& view = Viewport();
    // Up through the local transforms rather than through world space, which would lose precision in long lists.
    const auto toView = [&](Vector2 corner) {
        Vector3 point = ToVector3(corner);
        for (const Transform* place = content.Get(); place != &view; place = place->Parent()) {
            // The climb reached the root without meeting the viewport, so the content isn't below
            // it. By then the point is in world space and can be converted directly.
            if (place == nullptr) return ToVector2(view.InverseTransformPoint(point));
            point = place->LocalPosition() + place->LocalRotation() * (place->LocalScale() * point);
        }
        return ToVector2(point);
    };
    const Vector2 a = toView(content->GetRect().Min()), b = toView(content->GetRect().Max());
    // A negative scale or a rotation can swap the corners, so they are sorted again.
    const Vector2 low{std::min(a.x, b.x), std::min(a.y, b.y)}, high{std::max(a.x, b.x), std::max(a.y, b.y)};
    const Vector2 size = high - low;
    // Content smaller than the view is treated as if enlarged around its pivot, so the pivot decides where it rests.
    const Rect seen = view.GetRect();
    // With a view 100 wide, content 60 wide and a pivot of 0.5, 40 is lacking and 20 is added on
    // each side. Nothing is hidden then, and the content rests in the middle.
    const Vector2 lacking{std::max(seen.width - size.x, 0.0f), std::max(seen.height - size.y, 0.0f)};
    const Vector2 below = lacking * content->Pivot();
    return {.view = seen, .low = low - below, .high = high + (lacking - below)};
}

// `least` and `most` bound the moves that leave no gap at either end. With a view from 0 to 100
// and content from -50 to 150 they are -50 and 50; after a shift of 80 they are -130 and -30, so
// -30 is needed. As Measure makes the content at least as large as the view, both ends can't ask
// for a correction at once.
Vector2 ScrollView::Correction(const Frames& frames, Vector2 shift) const {
    if (movement == ScrollMovement::Unrestricted) return {};
    const Vector2 least = frames.view.Max() - frames.high - shift;
    const Vector2 most = frames.view.Min() - frames.low - shift;
    const auto needed = [](float low, float high) {
        return low > restingDistance ? low : high < -restingDistance ? high : 0;
    };
    return {horizontal ? needed(least.x, most.x) : 0, vertical ? needed(least.y, most.y) : 0};
}

Vector2 ScrollView::NormalizedPosition() const {
    if (!content) return {};
    const Frames frames = Measure();
    Vector2 position;
    for (const RectAxis axis : scrollAxes) {
        const float hidden = Along(frames.Hidden(), axis);
        const float passed = Along(frames.view.Min() - frames.low, axis);
        // With 100 hidden and 50 passed this gives 0.5. If nothing is hidden there is no range to
        // divide by, so it can only tell whether the content has been pushed towards the lower
        // left.
        Along(position, axis) = hidden > restingDistance ? passed / hidden : passed > restingDistance ? 1.0f : 0.0f;
    }
    return position;
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    for (const RectAxis axis : scrollAxes) SetNormalizedPositionAlong(axis, Along(position, axis));
}

void ScrollView::SetNormalizedPositionAlong(RectAxis axis, float position) {
    if (!content || !std::isfinite(position)) return;
    // Pending layout changes could still resize the content, and the position would then be worked
    // out from old sizes.
    Layouts::Get().RebuildQueued();
    const Frames frames = Measure();
    // Where the content's lower corner has to be. With a view starting at 0, 100 hidden and a
    // position of 0.25 that is -25, so a corner now at -50 is shifted by 25.
    const Vector2 wanted = frames.view.Min() - frames.Hidden() * position;
    const float shift = Along(wanted - frames.low, axis);
    if (std::abs(shift) <= restingDistance) return;
    Vector2 moved = content->AnchoredPosition();
    Along(moved, axis) += shift;
    content->SetAnchoredPosition(moved);
    _reported.reset();  // see MoveContentTo
    Along(velocity, axis) = 0;
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!content || !IsActiveAndEnabled()) return;
    const std::optional<Vector2> start = ScreenToLocal(Viewport(), event.position, event.hit.camera.Get());
    if (start) _drag = Drag{event.pointer, event.hit.camera, *start, content->AnchoredPosition()};
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!content || !_drag || _drag->pointer != event.pointer) return;
    const std::optional<Vector2> pointer = ScreenToLocal(Viewport(), event.position, _drag->camera.Get());
    if (!pointer) return;
    const Frames frames = Measure();
    // Worked out from the start of the drag rather than from the last event, so the resistance at
    // the ends doesn't add up, and the content meets the finger again when it returns.
    const Vector2 wanted = _drag->contentStart + *pointer - _drag->pointerStart;
    const Vector2 correction = Correction(frames, wanted - content->AnchoredPosition());
    const Vector2 give{RubberBand(correction.x, frames.view.width), RubberBand(correction.y, frames.view.height)};
    // `wanted + correction` is the end itself. Subtracting `give`, which has the sign of the
    // correction, goes past the end again by the reduced amount: 30 too far in a view of 100
    // becomes 30 / 2.3, about 13.
    MoveContentTo(wanted + correction - (movement == ScrollMovement::Elastic ? give : Vector2::zero));
}

void ScrollView::OnEndDrag(PointerEvent& event) {
    if (_drag && _drag->pointer == event.pointer) _drag.reset();
}

void ScrollView::OnDisable() {
    _drag.reset();
    StopMovement();
}

// Runs after the frame's drag events. The velocity is sampled from the difference to
// `_lastPosition`, which therefore may be updated only afterwards. A frame without elapsed time
// skips both steps, as it would divide by zero.
void ScrollView::LateUpdate() {
    if (!content) return;
    Layouts::Get().RebuildQueued();
    const float seconds = Clock::Get().UnscaledDeltaTime();
    if (seconds > 0 && !_drag) Coast(seconds);
    if (seconds > 0 && _drag && inertia) {
        constexpr float smoothing = 0.1f;  // seconds over which the finger's speed is averaged
        // At 60 frames a second the newest speed weighs about a sixth, so one jerky frame before
        // the release hardly changes the throw.
        velocity = Lerp(velocity, (content->AnchoredPosition() - _lastPosition) / seconds, seconds / smoothing);
    }
    _lastPosition = content->AnchoredPosition();

    const Frames frames = Measure();
    // The new frames are stored before the listeners run, so a listener that scrolls clears
    // `_reported` again and gets another report in the next frame. An empty `_reported` differs
    // from any frames.
    if (std::exchange(_reported, frames) != frames) valueChanged.Notify(NormalizedPosition());
}

void ScrollView::Coast(float seconds) {
    const Frames frames = Measure();
    const Vector2 correction = Correction(frames, {});
    if (velocity == Vector2::zero && correction == Vector2::zero) return;
    Vector2 position = content->AnchoredPosition();
    for (const RectAxis axis : scrollAxes) {
        float& place = Along(position, axis);
        float& speed = Along(velocity, axis);
        // Beyond an end the spring replaces the inertia on this axis, while the other axis may go
        // on coasting.
        if (movement == ScrollMovement::Elastic && Along(correction, axis) != 0) {
            const float end = place + Along(correction, axis);
            place = SmoothDamp(place, end, speed, {.smoothTime = elasticity, .deltaTime = seconds});
            constexpr float invisible = 0.1f;
            // The spring only creeps up to the end, so the last bit is skipped and the axis comes
            // to rest.
            if (std::abs(end - place) >= invisible) continue;
            place = end;
            speed = 0;
        } else {
            // The power makes the slowing independent of the frame rate: at a rate of 0.135, a
            // speed of 1000 is down to 135 after a second, however many frames that took.
            speed = inertia ? speed * Pow(decelerationRate, seconds) : 0;
            // Written as a negation so that a speed that is not a number also becomes zero.
            if (!(std::abs(speed) >= restingSpeed)) speed = 0;
            place += speed * seconds;
        }
    }
    if (movement == ScrollMovement::Clamped) {
        // Checked after the move, so a fast throw stops exactly at the end. The axis that hit it
        // loses its velocity, the other one keeps it.
        const Vector2 beyond = Correction(frames, position - content->AnchoredPosition());
        position += beyond;
        velocity = {beyond.x == 0 ? velocity.x : 0, beyond.y == 0 ? velocity.y : 0};
    }
    MoveContentTo(position);
}

void ScrollView::MoveContentTo(Vector2 position) {
    const Vector2 current = content->AnchoredPosition();
    // An axis that is switched off keeps its position, whatever the caller worked out for it.
    content->SetAnchoredPosition({horizontal ? position.x : current.x, vertical ? position.y : current.y});
    // Reported even if this only undoes what a script did since the last frame: a list has already followed the script.
    if (content->AnchoredPosition() != current) _reported.reset();
}

}  // namespace rail::engine
