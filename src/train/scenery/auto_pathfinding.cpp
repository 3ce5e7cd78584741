/*
 * Runs a small state machine that alternates between standing, walking and slowing down.
 * ChangeTurnState enters a state: it may pick a target, starts an animation and draws a random
 * duration. Update then counts that time down, moves and turns the creature, and chooses the next
 * state by a coin flip. A walk ends by slowing down or leads straight into another walk.
 */
#include "train/scenery/auto_pathfinding.h"

#include <algorithm>

#include "engine/math/random.h"
#include "engine/scene/game_object.h"
#include "engine/time/clock.h"
#include "train/world/player_train.h"

namespace rail::train {

using engine::Random;
using engine::Vector3;

namespace {

// Added per frame and not scaled by time, so a top speed of 5 is reached after about 25 frames
// whatever their length.
constexpr float speedChangePerFrame = 0.2f;

bool FlipCoin() { return Random::Range(0, 2) == 0; }

}  // namespace

void AutoPathfinding::Start() {
    _animator = GetComponent<engine::Animator>();
    _ui = GetTransform().Find("UI");
    _start = GetTransform().Position();
    ChangeTurnState(State::Standing);
}

void AutoPathfinding::Update() {
    const float seconds = engine::Clock::Get().DeltaTime();
    _timeLeft -= seconds;
    // Uses the speed from before this frame's change, for walking and slowing down alike.
    const Vector3 step = _heading * _speed * seconds;
    switch (_state) {
        case State::Standing:
            TurnState(standTurnSpeed);
            if (_timeLeft < 0) StandOrWalk();
            break;
        case State::Walking:
            // Tested before adding, so the speed can end up less than one change above the top:
            // 4.9 becomes 5.1.
            if (_speed < speed) _speed += speedChangePerFrame;
            Walk(step);
            // A walk that follows a walk keeps its speed and just takes a new heading.
            if (_timeLeft < 0) ChangeTurnState(FlipCoin() || !isMoveTurn ? State::SlowingDown : State::Walking);
            break;
        case State::SlowingDown:
            _speed = std::max(_speed - speedChangePerFrame, 0.0f);
            Walk(step);
            // The clamp above yields exactly 0, so comparing for equality works.
            if (_speed == 0) StandOrWalk();
            break;
    }
    if (_ui) FaceMapCamera(*_ui);
}

void AutoPathfinding::ChangeTurnState(State nextState) {
    _state = nextState;
    // About half of the stands pick a target as well. The creature then turns towards it on the
    // spot with the "move" animation, until TurnState finds it facing that way.
    const bool picksTarget = nextState == State::Walking || (nextState == State::Standing && FlipCoin());
    if (picksTarget) SelectPos();
    Play(nextState == State::Standing && !picksTarget ? "stand" : "move");
    _timeLeft = Random::Range(minTime, maxTime);
}

void AutoPathfinding::StandOrWalk() { ChangeTurnState(FlipCoin() ? State::Standing : State::Walking); }

void AutoPathfinding::SelectPos() {
    const engine::Vector2 offset = Random::InsideUnitDisc() * radius;
    // The target lies around the starting point, not the current position, so successive walks
    // don't drift away. Only the direction is kept; how far it goes depends on the walk's time and
    // speed.
    const Vector3 way = _start + Vector3{offset.x, Random::Range(minY, maxY), offset.y} - GetTransform().Position();
    _heading = Normalize(way);
    // Without height, so that turning by it keeps the creature level. It is zero if the target is
    // straight above or below, and TurnTowards then does nothing.
    _groundHeading = {way.x, 0, way.z};
}

void AutoPathfinding::TurnState(float turnSpeed) {
    if (_state == State::Standing && Angle(_groundHeading, GetTransform().Forward()) <= 1) Play("stand");
    TurnTowards(_groundHeading, turnSpeed);
}

void AutoPathfinding::TurnTowards(const Vector3& direction, float turnSpeed) {
    if (direction == Vector3::zero) return;
    const float radians = engine::Clock::Get().DeltaTime() * turnSpeed;
    GetTransform().SetForward(RotateTowards(GetTransform().Forward(), direction, radians, 0));
}

void AutoPathfinding::Walk(const Vector3& step) {
    TurnState(moveTurnSpeed);
    GetTransform().SetPosition(GetTransform().Position() + step);
    // A second turn, towards the heading with its height, adds the tilt after the level turn.
    if (isFlipHorizontal) TurnTowards(_heading, moveTurnSpeed);
}

void AutoPathfinding::Play(std::string_view animation) const {
    if (isAnimator && _animator) _animator->Play(animation);
}

}  // namespace rail::train
