/*
 * Turns a pointer position into a part of the track, that part into a value, and the value into
 * anchors for the fill and the handle. A press stores the camera and the grip that later drags
 * use. Changes of value or range end in one setter, which limits the value, places the parts and
 * then notifies.
 */
#include "engine/ui/slider.h"

#include <cmath>

#include "engine/scene/game_object.h"
#include "engine/ui/image.h"
#include "engine/ui/screen_points.h"

namespace rail::engine {

void Slider::SetValue(float value) {
    if (std::isnan(value)) return;
    value = Clamp(value, _min, _max);
    if (_isWhole) value = std::nearbyint(value);
    const bool isChanged = value != _value;
    _value = value;
    // Done even if the value stays the same, as the range may have changed: 5 is half of 0 to 10
    // but a quarter of 0 to 20.
    PlaceParts();
    if (isChanged) valueChanged.Notify(value);
}

void Slider::SetRange(float min, float max, bool isWhole) {
    _min = min;
    _max = max;
    _isWhole = isWhole;
    SetValue(_value);
}

float Slider::NormalizedValue() const { return _max > _min ? Clamp((_value - _min) / (_max - _min), 0.0f, 1.0f) : 0; }

void Slider::OnPointerDown(PointerEvent& event) {
    if (!Accepts(event)) return;
    Selectable::OnPointerDown(event);
    _camera = event.hit.camera;
    _grip = {};
    // A press on the handle keeps its offset, so the handle doesn't jump under the finger. A press
    // elsewhere moves the value there at once.
    if (handleRect && ContainsScreenPoint(*handleRect, event.position, _camera.Get())) {
        _grip = ScreenToLocal(*handleRect, event.position, _camera.Get()).value_or(Vector2());
    } else {
        Follow(event);
    }
}

void Slider::OnDrag(PointerEvent& event) {
    if (Accepts(event)) Follow(event);
}

bool Slider::IsReversed() const {
    return direction == SliderDirection::RightToLeft || direction == SliderDirection::TopToBottom;
}

const RectTransform* Slider::Track() const {
    // The parts are anchored within their parent, so the parent is what the range spans. Null if
    // that isn't a rectangle.
    const RectTransform* part = handleRect ? handleRect.Get() : fillRect.Get();
    return dynamic_cast<const RectTransform*>(part != nullptr ? part->Parent() : &GetTransform());
}

void Slider::Follow(const PointerEvent& event) {
    const RectTransform* track = Track();
    if (track == nullptr) return;
    const std::optional<Vector2> local = ScreenToLocal(*track, event.position, _camera.Get());
    const Rect span = track->GetRect();
    const float length = IsVertical() ? span.height : span.width;
    if (!local || length <= 0) return;
    // On a track 200 long, a pointer 60 from the start with a grip of 10 gives 50 / 200 = 0.25, or
    // 0.75 if reversed. Results outside 0 to 1 are limited by SetValue.
    const Vector2 along = *local - _grip - span.Min();
    const float part = (IsVertical() ? along.y : along.x) / length;
    SetNormalizedValue(IsReversed() ? 1 - part : part);
}

void Slider::PlaceParts() const {
    const float part = NormalizedValue();
    const float start = IsReversed() ? 1.0f : 0.0f;
    const float end = IsReversed() ? 1 - part : part;
    if (fillRect) {
        auto* image = fillRect->GetComponent<Image>();
        if (image != nullptr && image->Type() == ImageType::Filled) {
            image->SetFillAmount(part);
        } else {
            // Reversed, the fill runs from `end` up to 1, so the two are sorted to keep the lower
            // anchor first.
            Anchor(*fillRect, std::min(start, end), std::max(start, end));
        }
    }
    if (handleRect) Anchor(*handleRect, end, end);
}

// Across the slider's direction the part is anchored to the track's full extent.
void Slider::Anchor(RectTransform& part, float from, float to) const {
    part.SetAnchorMin(IsVertical() ? Vector2{0, from} : Vector2{from, 0});
    part.SetAnchorMax(IsVertical() ? Vector2{1, to} : Vector2{to, 1});
}

}  // namespace rail::engine
