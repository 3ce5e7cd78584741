/*
 * Polls the buff levels on each update and forwards presses and releases to callbacks, while the
 * legend is switched by its callers. PlayerBuff needs Init in a running battle; until then its
 * units have no node and Update draws nothing. PlayerBuffDes keeps no state of its own: its
 * setters find the child nodes by name.
 */
#pragma once

// The levels of the five colour-coded team buffs, and their legend. The battle screen keeps both hidden.

#include <array>
#include <cstdint>
#include <functional>

#include "battle/view/held_product.h"
#include "battle/view/widget_parts.h"
#include "engine/scene/behaviour.h"
#include "engine/ui/pointer_handlers.h"

namespace rail::battle {

class PlayerBuff final : public engine::Behaviour, public engine::PointerHandler {
public:
    PlayerBuff() : PointerHandler({engine::PointerAct::Down, engine::PointerAct::Up}) {}

    void Init();  // in a battle, before it is shown
    void HandleBuffStatus();
    void SetMouseDownCallBack(std::function<void()> callback) { _mouseDownCallBack = std::move(callback); }
    void SetMouseUpCallBack(std::function<void()> callback) { _mouseUpCallBack = std::move(callback); }

private:
    // One colour.
    struct PlayerBuffUnit {
        void SetLevel(std::int32_t level);

        std::int32_t buffId = -1;
        // -1 differs from the 0 that is passed when there is no team, so the first SetLevel after
        // Init isn't taken for a repeat.
        std::int32_t shownLevel = -1;
        Ref<engine::Transform> node;
        // Released by OnDestroy and by a repeated Init.
        HeldEffect effect;
    };

    void Update() override { HandleBuffStatus(); }
    void OnDestroy() override;
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override;

    std::array<PlayerBuffUnit, 5> _colors;
    // Either may be empty; its handler then does nothing.
    std::function<void()> _mouseDownCallBack, _mouseUpCallBack;
};

class PlayerBuffDes final : public engine::Behaviour {
public:
    void Init();  // lights all colours

    void SetPurpleActive(bool isActive) { SetColorActive("Purple", isActive); }
    void SetRedActive(bool isActive) { SetColorActive("Red", isActive); }
    void SetGreenActive(bool isActive) { SetColorActive("Green", isActive); }
    void SetYellowActive(bool isActive) { SetColorActive("Yellow", isActive); }
    void SetBlueActive(bool isActive) { SetColorActive("Blue", isActive); }
    void SetActive(bool isActive) { Owner().SetActive(isActive); }

private:
    void SetColorActive(std::string_view color, bool isActive);
};

}  // namespace rail::battle
