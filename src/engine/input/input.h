#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/key.h"
#include "engine/input/toggle_view.h"
#include "engine/math/vector.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class TouchPhase : std::uint8_t { Began, Moved, Stationary, Ended };

struct Touch {
    int finger = 0;
    Vector2 position;
    Vector2 movement;  // since the last frame or step
    TouchPhase phase = TouchPhase::Began;
};

// Mouse, touch and keyboard state. Inside a fixed step it reports changes since the last step, otherwise since the last
// frame. Positions are in pixels from the lower left.
class Input : public Service<Input> {
public:
    static constexpr int buttonCount = 5;  // 0 is left, 1 right, 2 middle

    Input();

    Vector2 MousePosition() const { return _position; }
    bool IsButtonHeld(int button = 0) const { return Button(button).IsHeld(); }
    bool WasButtonPressed(int button = 0) const { return Button(button).WasPressed(); }
    bool WasButtonReleased(int button = 0) const { return Button(button).WasReleased(); }
    bool IsKeyHeld(Key key) const { return KeyView(key).IsHeld(); }
    bool WasKeyPressed(Key key) const { return KeyView(key).WasPressed(); }
    bool WasKeyReleased(Key key) const { return KeyView(key).WasReleased(); }
    // "Mouse X", "Mouse Y" or "Mouse ScrollWheel", scaled to the units that the camera controls expect.
    float Axis(std::string_view name) const;
    const std::vector<Touch>& Touches() const { return Now().touches; }
    const std::string& TypedText() const { return Now().typed; }

    bool isMultiTouchEnabled = true;

    // Device input. The first finger also acts as the mouse and its left button.
    void MovePointer(Vector2 position);
    void SetButton(int button, bool isDown);
    void SetKey(Key key, bool isDown);
    void Scroll(float notches);
    void Type(std::string_view text);
    void MoveFinger(int finger, Vector2 position);  // a new finger id begins a touch
    void LiftFinger(int finger);

private:
    static constexpr std::size_t keyCount = static_cast<std::size_t>(Key::Count);

    struct View {
        std::array<ToggleView, buttonCount + keyCount> toggles;
        std::vector<Touch> touches;
        Vector2 movement, unseenMovement;
        float scroll = 0, unseenScroll = 0;
        std::string typed, unseenTyped;
    };
    struct Finger {
        int number;
        Vector2 position;
        bool isDown;
        std::array<ToggleView, 2> views;
        std::array<Vector2, 2> seen;
    };

    const View& Now() const;
    const ToggleView& Button(int button) const;
    const ToggleView& KeyView(Key key) const { return Now().toggles[ToggleOf(key)]; }
    static std::size_t ToggleOf(Key key);
    void Set(std::size_t toggle, bool isDown);
    void Advance(std::size_t view);

    std::array<View, 2> _views;  // one for frames, one for fixed steps
    std::array<bool, buttonCount + keyCount> _isDown{};
    std::vector<Finger> _fingers;
    Vector2 _position;
};

}  // namespace rail::engine
