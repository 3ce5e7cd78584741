#pragma once

#include <cstdint>
#include <functional>

#include "base/object/ref.h"
#include "base/value/value.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/game_object.h"
#include "engine/ui/pointer_handlers.h"

namespace rail::train {

// Turns the pointer events of a scene object into callbacks. The object needs a collider.
class TouchHandler final : public engine::Behaviour, public engine::PointerHandler {
public:
    using Action = std::function<void(const Value& data)>;

    TouchHandler();

    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;
    void OnPointerClick(engine::PointerEvent&) override { ClickLevel(clickClickAction); }
    void OnPointerEnter(engine::PointerEvent&) override { ClickLevel(enterAction); }
    void OnPointerExit(engine::PointerEvent&) override { ClickLevel(exitAction); }
    void ClickLevel(Action action) const;  // calls it with `data`, if it is set

    Value data;
    bool isSpecialCharacter = false;  // also receives the presses and releases that land on objects in front of it
    Action clickDownAction, clickClickAction, enterAction, exitAction;
    // Called after a tap or, if there is a long-press action, only after a long press.
    Action clickUpAction;
    std::function<void()> longPressAcion;
    float LongPressDuration = 0.5f;  // in real seconds
    engine::Vector3 pos;             // the screen position of the last press

    // For the owner's use.
    Ref<engine::GameObject> UI;
    std::int32_t frameIndex = 0;

private:
    void Update() override;
    void OnDisable() override;
    void Dispatch(const engine::PointerEvent& event, Action TouchHandler::*action) const;

    double _pressedTime = 0;
    bool _pressed = false;
    bool _isHandle = false;  // the long press has fired
};

}  // namespace rail::train
