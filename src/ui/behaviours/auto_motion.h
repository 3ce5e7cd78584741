#pragma once

#include "base/object/ref.h"
#include "engine/math/vector.h"
#include "engine/scene/behaviour.h"
#include "engine/tween/ease.h"

namespace rail::ui {

// One object in a queue. When it is disabled, those after it slide forward by one slot.
class AutoCandidate final : public engine::Behaviour {
public:
    void DoMove();                                    // slides this one and all after it
    AutoCandidate* GetPre(std::int32_t index) const;  // the earlier one that started in that slot, or null

    Ref<AutoCandidate> per, next;  // its neighbours, before and after
    std::int32_t Index = 0;        // its slot at the start
    float moveTime = 0.5f;
    engine::Ease moveType = engine::Ease::Linear;

protected:
    void Start() override;
    void OnDisable() override;

private:
    void Slide();

    engine::Vector3 localPos;  // the position of slot `Index`
    std::int32_t curIndex = 0;
};

// Keeps its object turning unevenly.
class AutoRotation final : public engine::Behaviour {
public:
    engine::Vector3 rot;  // degrees per second, of which each frame takes a random 0 to 90 percent

private:
    void Update() override;
};

}  // namespace rail::ui
