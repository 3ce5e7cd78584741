#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "engine/math/vector.h"

namespace rail::engine {

class Camera;
class GameObject;

// A widget under a pointer. Hits are sorted front to back.
struct RaycastHit {
    Ref<GameObject> object;
    Ref<Camera> camera;  // the event camera; null on an overlay canvas
    Vector3 point;       // in world space
    float distance = 0;
};

enum class PointerButton : std::uint8_t { Left, Right, Middle };

// The state of a finger or the mouse, as passed to widgets.
class PointerEvent final : public Object {
public:
    int pointer = -1;  // the finger id; -1 is the mouse
    PointerButton button = PointerButton::Left;
    Vector2 position;  // in pixels
    Vector2 delta;     // since the last frame
    Vector2 pressPosition;
    bool isDragging = false;
    bool isClick = false;  // the press can still become a click
    int clickCount = 0;
    float clickTime = 0;

    RaycastHit hit;  // the frontmost
    std::vector<RaycastHit> hits;
    Ref<GameObject> entered;     // the hovered object
    Ref<GameObject> pressed;     // the object that handled the press
    Ref<GameObject> dragged;     // the object that receives the drag
    Ref<GameObject> rawPressed;  // the object under the press, handled or not
};

}  // namespace rail::engine
