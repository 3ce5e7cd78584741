#pragma once

#include <functional>
#include <vector>

#include "home/characters/character_state.h"
#include "home/rooms/tile.h"

namespace rail {
class HomeFurnitureOpPosVO;
}

namespace rail::home {

class CharacterSupervisor;

template <enCharacterStates kind>
class StateOf : public CharacterState {
public:
    explicit StateOf(HomeCharacter& owner) : CharacterState(owner, kind) {}
};

class BornState final : public StateOf<enCharacterStates::born> {
public:
    using StateOf::StateOf;
};

class EmptyState final : public StateOf<enCharacterStates::empty> {
public:
    using StateOf::StateOf;
    void Do(const Value& param) override;
};

class LeaveState final : public StateOf<enCharacterStates::leave> {
public:
    using StateOf::StateOf;
    void Do(const Value& param) override;
};

class WaitState final : public StateOf<enCharacterStates::wait> {
public:
    using StateOf::StateOf;
    void Enter(const Value& param) override;
};

// A character that the player sent somewhere takes up its tree again after standing here for a while.
class IdleState final : public StateOf<enCharacterStates::idle> {
public:
    using StateOf::StateOf;
    void Enter(const Value& param) override;
    void Update() override;

    float recoverAiTime = 2;

private:
    double recoverAiStartTime = 0;
};

// Plays an animation, then goes idle. Its parameter is a list of the animation's name and the seconds to loop it.
class EmojState final : public StateOf<enCharacterStates::emoj> {
public:
    static constexpr float once = -1;
    static constexpr float untilLeft = -2;  // with any other negative time, only force ends it
    static Value Request(const String& animation, float holdTime);

    using StateOf::StateOf;
    bool CanLeave(const CharacterState&) const override { return isEnd; }
    void Do(const Value& param) override;  // throws for another parameter
    void Update() override;
    void AnimeOver();

    bool isEnd = false;
    float still = 0;
};

// Held by the player.
class PickState final : public StateOf<enCharacterStates::pick> {
public:
    using StateOf::StateOf;
    bool CanLeave(const CharacterState& nextState) const override;
    void Enter(const Value& param) override;
    void Do(const Value& param) override;
    void Leave() override;
};

// Just dropped.
class NormalState final : public StateOf<enCharacterStates::normal> {
public:
    using StateOf::StateOf;
    void Do(const Value& param) override;
};

enum class enMoveStates : std::int32_t { empty, find, wait, move, stop, error };

// Walks to the tile that is its parameter, then goes idle. Within a room it follows a path; to another room it walks
// straight. Without a path it stays in `error`.
class MoveState final : public StateOf<enCharacterStates::move> {
public:
    using StateOf::StateOf;
    void Enter(const Value& param) override;
    void Do(const Value& param) override;
    void Update() override;
    void Leave() override;
    void OnDestroy() override { Stop(); }

    void Stop();
    void SetPath(const std::vector<TileVO*>* path);  // null if the search found none
    bool isMoving() const { return enSta == enMoveStates::move; }
    bool isError() const { return enSta == enMoveStates::error; }
    bool IsUnderWay() const { return isMoving() || enSta == enMoveStates::wait; }  // or at a way point

    enMoveStates enSta = enMoveStates::empty;
    Ref<TileVO> tarTile, finalTile;  // the next way point, and the last

private:
    void StartWalk(TileVO& destination);
    void TakeNextWayPoint();
    void Step();
    void ReleaseDestination();

    std::vector<Ref<TileVO>> Path;  // the remaining way points, last first
    bool _hasReserved = false;      // it has marked `finalTile` as a target
};

// Uses the furniture that is its parameter, from the use position on the character's tile. It alone counts the seats
// that are taken.
class WorkState final : public StateOf<enCharacterStates::work> {
public:
    using StateOf::StateOf;
    bool CanLeave(const CharacterState& nextState) const override;
    void Enter(const Value& param) override;
    void Do(const Value& param) override;
    void Update() override;
    void Leave() override;
    void OnDestroy() override;

    void Leave(std::function<void()> callBack);  // plays the position's closing animations first
    void TakeOver(HomeFurniture& piece);         // without starting animations or the clock
    void Reset() { Hold(nullptr); }              // it stays among the piece's users
    HomeFurniture* homeFurniture() const;
    bool IsClosing() const { return _isClosing; }  // after an order, until the closing animations have played

    double startTime = 0;  // game time
    Ref<const HomeFurnitureOpPosVO> posVo;

private:
    void Hold(HomeFurniture* piece);
    void LeaveSeat();
    void FitCollider() const;
    void StartAnimations();
    void StandUp();
    void Vacate();

    Ref<HomeFurniture> _furniture;
    Ref<CharacterSupervisor> _seatCounter;  // null unless it is counted as seated
    bool _isClosing = false;                // the closing animation is playing; the caller's callback runs at its end
    bool nextFrameDo = false;               // shift the model to the working place
    bool nextFrameAfterDo = false;          // shift it back
};

}  // namespace rail::home
