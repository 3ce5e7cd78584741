#pragma once

#include <cstdint>
#include <optional>

#include "engine/scene/behaviour.h"
#include "engine/time/listeners.h"
#include "engine/ui/pointer_handlers.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

// What happens at the ends of the content.
enum class ScrollMovement : std::uint8_t { Unrestricted, Elastic, Clamped };

// Moves its content behind a viewport, by dragging and with inertia. It runs on unscaled time.
class ScrollView final : public Behaviour, public PointerHandler {
public:
    ScrollView()
        : PointerHandler({PointerAct::PrepareDrag, PointerAct::BeginDrag, PointerAct::Drag, PointerAct::EndDrag}) {}

    // (0, 0) shows the content's lower left corner, (1, 1) its upper right. Beyond that while overscrolled.
    Vector2 NormalizedPosition() const;
    void SetNormalizedPosition(Vector2 position);
    float NormalizedPositionAlong(RectAxis axis) const { return Along(NormalizedPosition(), axis); }
    void SetNormalizedPositionAlong(RectAxis axis, float position);  // stops the movement on that axis
    void StopMovement() { velocity = {}; }
    RectTransform& Viewport() const;  // `viewport`, else its own rectangle; throws if there is neither

    // Public, so that a child which takes the drag can pass it on.
    void OnPrepareDrag(PointerEvent&) override { StopMovement(); }
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

    Ref<RectTransform> content;
    Ref<RectTransform> viewport;
    bool horizontal = true, vertical = true;
    ScrollMovement movement = ScrollMovement::Elastic;
    float elasticity = 0.1f;  // roughly the seconds needed to spring back
    bool inertia = true;
    float decelerationRate = 0.135f;  // the part of the velocity that is left after a second
    Vector2 velocity;                 // of the content, in units per second
    // Gets the normalized position late in each frame in which the content or the viewport moved or changed its size.
    Listeners<Vector2> valueChanged;

private:
    struct Drag {
        int pointer;
        Ref<Camera> camera;
        Vector2 pointerStart, contentStart;
    };
    // In the viewport's space.
    struct Frames {
        Rect view;
        Vector2 low, high;  // the content's corners; its size would be too imprecise for very long lists

        Vector2 Hidden() const { return high - low - view.Size(); }
        friend bool operator==(const Frames&, const Frames&) = default;
    };

    void OnDisable() override;
    void LateUpdate() override;

    Frames Measure() const;
    // The move that would bring the content back within its ends, after it had moved by `shift`.
    Vector2 Correction(const Frames& frames, Vector2 shift) const;
    void Coast(float seconds);
    void MoveContentTo(Vector2 position);

    std::optional<Drag> _drag;
    std::optional<Frames> _reported;
    Vector2 _lastPosition;
};

}  // namespace rail::engine
