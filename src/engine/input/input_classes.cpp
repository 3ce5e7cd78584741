/*
 * Describes the input folder to the class registry: the enumerations for keys, touch phases and
 * cursor locks, the Touch struct, and the Input, Gyroscope and Cursor services. The services
 * appear as static members, so callers need no object. The lambdas fetch the service with Get when
 * they are called, not when they are registered, so a service must exist by the time a member is
 * used. Input's members read through the same queries as C++ code and thus see the frame's or the
 * fixed step's changes, depending on where the call is made.
 */
#include "engine/input/input_classes.h"

#include "base/registry/class_builder.h"
#include "engine/input/cursor.h"
#include "engine/input/gyroscope.h"
#include "engine/input/input.h"
#include "engine/time/service_members.h"

namespace rail::engine {

// Adds each enumeration or struct before the class whose members use it: Key, TouchPhase and Touch
// before Input, and CursorLock before Cursor. Keep this order when adding types.
void DescribeInput(ClassRegistry& classes) {
    // Each name is paired by hand with its enumerator, so a key added to Key needs its own entry
    // here to have a name. Key::Count is left out because it isn't a key: it gives Input the size
    // of its toggle arrays.
    classes.AddEnumeration<Key>("Engine.Key", {{"Backspace", Key::Backspace},
                                               {"Tab", Key::Tab},
                                               {"Return", Key::Return},
                                               {"Escape", Key::Escape},
                                               {"Space", Key::Space},
                                               {"Delete", Key::Delete},
                                               {"Up", Key::Up},
                                               {"Down", Key::Down},
                                               {"Left", Key::Left},
                                               {"Right", Key::Right},
                                               {"Home", Key::Home},
                                               {"End", Key::End},
                                               {"PageUp", Key::PageUp},
                                               {"PageDown", Key::PageDown},
                                               {"LeftShift", Key::LeftShift},
                                               {"RightShift", Key::RightShift},
                                               {"LeftControl", Key::LeftControl},
                                               {"RightControl", Key::RightControl},
                                               {"LeftAlt", Key::LeftAlt},
                                               {"RightAlt", Key::RightAlt},
                                               {"Digit0", Key::Digit0},
                                               {"Digit1", Key::Digit1},
                                               {"Digit2", Key::Digit2},
                                               {"Digit3", Key::Digit3},
                                               {"Digit4", Key::Digit4},
                                               {"Digit5", Key::Digit5},
                                               {"Digit6", Key::Digit6},
                                               {"Digit7", Key::Digit7},
                                               {"Digit8", Key::Digit8},
                                               {"Digit9", Key::Digit9},
                                               {"A", Key::A},
                                               {"B", Key::B},
                                               {"C", Key::C},
                                               {"D", Key::D},
                                               {"E", Key::E},
                                               {"F", Key::F},
                                               {"G", Key::G},
                                               {"H", Key::H},
                                               {"I", Key::I},
                                               {"J", Key::J},
                                               {"K", Key::K},
                                               {"L", Key::L},
                                               {"M", Key::M},
                                               {"N", Key::N},
                                               {"O", Key::O},
                                               {"P", Key::P},
                                               {"Q", Key::Q},
                                               {"R", Key::R},
                                               {"S", Key::S},
                                               {"T", Key::T},
                                               {"U", Key::U},
                                               {"V", Key::V},
                                               {"W", Key::W},
                                               {"X", Key::X},
                                               {"Y", Key::Y},
                                               {"Z", Key::Z},
                                               {"F1", Key::F1},
                                               {"F2", Key::F2},
                                               {"F3", Key::F3},
                                               {"F4", Key::F4},
                                               {"F5", Key::F5},
                                               {"F6", Key::F6},
                                               {"F7", Key::F7},
                                               {"F8", Key::F8},
                                               {"F9", Key::F9},
                                               {"F10", Key::F10},
                                               {"F11", Key::F11},
                                               {"F12", Key::F12}});
    // These are the phases that Input::Advance assigns. A touch reports Began once, then Moved or
    // Stationary in each update, depending on whether its position differs from the one this view
    // saw last, and finally Ended once.
    classes.AddEnumeration<TouchPhase>("Engine.TouchPhase", {{"Began", TouchPhase::Began},
                                                             {"Moved", TouchPhase::Moved},
                                                             {"Stationary", TouchPhase::Stationary},
                                                             {"Ended", TouchPhase::Ended}});
    // Two names differ from the C++ fields: fingerId is finger, and deltaPosition is movement, the
    // change in pixels since the last frame or fixed step. When a lifted finger's number is used
    // again, two touches with the same fingerId can be in the list for a moment, one Ended and one
    // Began.
    classes.Add<Touch>("Engine.Touch")
        .Field("fingerId", &Touch::finger)
        .Field("position", &Touch::position)
        .Field("deltaPosition", &Touch::movement)
        .Field("phase", &Touch::phase);
    // The plus sign turns each lambda into a plain function pointer, whose type shows its
    // parameters and result. "GetMouseButton" and "GetKey" tell whether something is held, while
    // the "Down" and "Up" forms are true only in the update that reports the press or release. The
    // getter of "touches" returns a copy of the list, so a caller that only needs the number does
    // better with "touchCount". A button number such as 7 throws in the queries but is ignored by
    // "SetButton".
    classes.Add<Input>("Engine.Input")
        .StaticProperty(
            "mousePosition", +[] { return ToVector3(Input::Get().MousePosition()); })
        .StaticProperty(
            "touchCount", +[] { return static_cast<int>(Input::Get().Touches().size()); })
        .StaticProperty(
            "touches", +[] { return Input::Get().Touches(); })
        .StaticProperty(
            "multiTouchEnabled", +[] { return Input::Get().isMultiTouchEnabled; },
            +[](bool isEnabled) { Input::Get().isMultiTouchEnabled = isEnabled; })
        .Static(
            "GetMouseButton", +[](int button) { return Input::Get().IsButtonHeld(button); })
        .Static(
            "GetMouseButtonDown", +[](int button) { return Input::Get().WasButtonPressed(button); })
        .Static(
            "GetMouseButtonUp", +[](int button) { return Input::Get().WasButtonReleased(button); })
        .Static(
            "GetKey", +[](Key key) { return Input::Get().IsKeyHeld(key); })
        .Static(
            "GetKeyDown", +[](Key key) { return Input::Get().WasKeyPressed(key); })
        .Static(
            "GetKeyUp", +[](Key key) { return Input::Get().WasKeyReleased(key); })
        .Static(
            "GetAxis", +[](std::string_view name) { return Input::Get().Axis(name); })
        // For scripted play.
        .Static(
            "MovePointer", +[](Vector2 position) { Input::Get().MovePointer(position); })
        .Static(
            "SetButton", +[](int button, bool isDown) { Input::Get().SetButton(button, isDown); });
    // The attitude has no setter, since it comes from the device through Report. Turning "enabled"
    // off doesn't clear it: Report then ignores new values, and "attitude" keeps returning the
    // last one accepted.
    classes.Add<Gyroscope>("Engine.Gyroscope")
        .StaticProperty("enabled", readService<&Gyroscope::isEnabled>, writeService<&Gyroscope::isEnabled>)
        .StaticProperty("attitude", callService<&Gyroscope::Attitude>);
    // Must list every CursorLock value that should have a name, just like the key list above.
    classes.AddEnumeration<CursorLock>(
        "Engine.CursorLock",
        {{"None", CursorLock::None}, {"Locked", CursorLock::Locked}, {"Confined", CursorLock::Confined}});
    // Both properties read and write the fields of the Cursor service directly, so a getter
    // returns whatever was stored last, by a script or by C++ code.
    classes.Add<Cursor>("Engine.Cursor")
        .StaticProperty(
            "lockState", +[] { return Cursor::Get().lock; }, +[](CursorLock lock) { Cursor::Get().lock = lock; })
        .StaticProperty(
            "visible", +[] { return Cursor::Get().isVisible; },
            +[](bool isVisible) { Cursor::Get().isVisible = isVisible; });
}

}  // namespace rail::engine
