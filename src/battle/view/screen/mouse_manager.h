#pragma once

#include <string_view>

#include "data/framework/manager_base.h"
#include "engine/math/ray.h"

namespace rail::engine {
class GameObject;
}

namespace rail::battle {

// Tells where the pointer is on the battlefield, and plays the click effect in every scene.
class MouseManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "MouseManager";

    void Init() override;
    void InitParams() override;
    void Clear() override;
    void Update();

    // When the main camera's ray misses the plane, these return its last hit.
    engine::Vector3 GetMouseWorldPositionGround() { return _ground.PointerHit(); }
    engine::Vector3 GetMouseWorldPositionCardEffect() { return _cardEffect.PointerHit(); }
    engine::Vector3 GetMousePosition() const;

private:
    struct Surface {
        engine::Vector3 PointerHit();

        engine::Plane plane;
        engine::Vector3 lastHit;
    };

    engine::GameObject* ClickCanvas();

    Surface _ground;
    Surface _cardEffect;  // faces the battle's camera
    Ref<engine::GameObject> _canvas;
};

}  // namespace rail::battle
