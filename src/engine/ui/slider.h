#pragma once

#include <cstdint>

#include "engine/render/camera.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/selectable.h"

namespace rail::engine {

enum class SliderDirection : std::uint8_t { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// Picks a number from a range by pressing or dragging.
class Slider final : public Selectable {
public:
    Slider() : Selectable({PointerAct::Drag}) {}

    // Each setter keeps the value within the range, and notifies `valueChanged` if that changes it.
    float GetValue() const { return _value; }
    void SetValue(float value);
    float MinValue() const { return _min; }
    void SetMinValue(float min) { SetRange(min, _max, _isWhole); }
    float MaxValue() const { return _max; }
    void SetMaxValue(float max) { SetRange(_min, max, _isWhole); }
    bool WholeNumbers() const { return _isWhole; }
    void SetWholeNumbers(bool isWhole) { SetRange(_min, _max, isWhole); }
    void SetRange(float min, float max, bool isWhole);
    float NormalizedValue() const;  // 0 at the minimum, 1 at the maximum
    void SetNormalizedValue(float part) { SetValue(Lerp(_min, _max, part)); }

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    SliderDirection direction = SliderDirection::LeftToRight;
    Ref<RectTransform> fillRect;    // stretched from the start to the value, or filled if it is a filled image
    Ref<RectTransform> handleRect;  // anchored at the value
    Listeners<float> valueChanged;

private:
    void OnEnable() override { PlaceParts(); }

    bool IsVertical() const { return direction >= SliderDirection::BottomToTop; }
    bool IsReversed() const;
    const RectTransform* Track() const;  // the rectangle that the range spans
    void Follow(const PointerEvent& event);
    void PlaceParts() const;
    void Anchor(RectTransform& part, float from, float to) const;

    float _value = 0;
    float _min = 0, _max = 1;
    bool _isWhole = false;
    Vector2 _grip;        // where the handle was pressed, relative to its pivot
    Ref<Camera> _camera;  // of the press, because a drag may leave the canvas
};

}  // namespace rail::engine
