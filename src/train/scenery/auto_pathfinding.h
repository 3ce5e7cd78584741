#pragma once

#include <cstdint>

#include "base/object/ref.h"
#include "engine/animation/animator.h"
#include "engine/scene/behaviour.h"
#include "engine/scene/transform.h"

namespace rail::train {

// Makes a creature of the train map wander around its starting point. A child named "UI" faces the camera.
class AutoPathfinding final : public engine::Behaviour {
public:
    float radius = 10;                            // of the circle in which it picks targets; it may overshoot them
    float minY = 0, maxY = 0;                     // the targets' height above the starting point
    float speed = 5;                              // the top speed
    float minTime = 1, maxTime = 10;              // of each stand and each walk, in seconds
    float standTurnSpeed = 1, moveTurnSpeed = 1;  // in radians per second
    bool isFlipHorizontal = false;                // also tilts up and down as it moves
    bool isMoveTurn = true;                       // a walk may follow a walk
    bool isAnimator = false;                      // plays the states "stand" and "move"

protected:
    void Start() override;

private:
    enum class State : std::uint8_t { Standing, Walking, SlowingDown };

    void Update() override;
    void ChangeTurnState(State nextState);
    void StandOrWalk();
    void SelectPos();
    void TurnState(float turnSpeed);
    void TurnTowards(const engine::Vector3& direction, float turnSpeed);
    void Walk(const engine::Vector3& step);
    void Play(std::string_view animation) const;

    Ref<engine::Animator> _animator;
    Ref<engine::Transform> _ui;
    engine::Vector3 _start;
    engine::Vector3 _heading, _groundHeading;
    State _state = State::Standing;
    float _speed = 0;
    float _timeLeft = 0;
};

}  // namespace rail::train
