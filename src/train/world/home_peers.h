#pragma once

#include <string_view>

// What the train needs of the home, which is built on top of it.

namespace rail::train {

// The component that moves the camera inside the coaches.
class InnerCamera {
public:
    virtual bool IsMoving() const = 0;
    virtual float HalfViewWidthAt(float worldZ) = 0;

    bool ignoreUI = false;  // a drag may start over a widget
    bool isLock = false;    // drags neither start nor move the camera

protected:
    ~InnerCamera() = default;
};

class HomeExtent {
public:
    static constexpr std::string_view busName = "HomeManager";

    virtual float GetTotalRoomSize() const = 0;
    virtual InnerCamera* RoomCamera() const = 0;  // null outside the home

protected:
    ~HomeExtent() = default;
};

}  // namespace rail::train
