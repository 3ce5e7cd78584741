#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "engine/math/vector.h"

namespace rail::engine {

class Camera;
class GameObject;

// What a pointer meets, the nearest to the player first.
struct RaycastHit {
    Ref<GameObject> object;
    Ref<Camera> camera;  // by which it was hit; none on an overlay
    Vector3 point;       // in the world
    float distance = 0;
};

enum class PointerButton : std::uint8_t { Left, Right, Middle };

// What a widget learns about the finger or mouse that concerns it.
class PointerEvent final : public Object {
public:
    int pointer = -1;  // the finger's number; -1 is the mouse
    PointerButton button = PointerButton::Left;
    Vector2 position;  // in pixels
    Vector2 delta;     // since the last frame
    Vector2 pressPosition;
    Vector2 scroll;
    bool isDragging = false;
    bool isClick = false;  // the press may still become one
    int clickCount = 0;
    float clickTime = 0;

    RaycastHit hit;                // the front one
    std::vector<RaycastHit> hits;  // all of them
    Ref<GameObject> entered;       // the pointer is over it
    Ref<GameObject> pressed;       // took the press
    Ref<GameObject> dragged;       // gets the drag
    Ref<GameObject> rawPressed;    // where it was pressed, whether it took that or not
};

}  // namespace rail::engine
