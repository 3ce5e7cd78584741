#pragma once

#include <array>
#include <functional>

#include "home/characters/character_part.h"
#include "home/characters/states.h"

namespace rail::home {

class StateMachine final : public CharacterPart {
public:
    explicit StateMachine(HomeCharacter& owner) : CharacterPart(owner, enPart::sta) {}
    void OnPostInit() override;
    void OnUpdate() override { _curState->Update(); }
    void OnDestroy() override;

    // Returns false if the current state refuses to be left, or the character is recycled. A request for the current
    // state goes to its `Do`. One from inside a change waits for the next change to complete, and loses `callBack`.
    //
    // `callBack` runs only if the character was working. If `param` is furniture with closing animations, they play
    // first.
    bool GotoState(enCharacterStates newState, const Value& param = {}, bool force = false,
                   std::function<void()> callBack = {});
    void ForceIdle() { GotoState(enCharacterStates::idle, {}, true); }  // even if the current state refuses
    void ForceInitWorkState(HomeFurniture& homeFurniture);              // the work state is not entered

    CharacterState& curState() const { return *_curState; }
    bool IsIn(enCharacterStates state) const { return _curState->staType == state; }
    CharacterState& GetState(enCharacterStates state) const;  // throws for an unknown one

    EmojState emojState{master};
    MoveState moveState{master};
    WorkState workState{master};

private:
    enum class Outcome { Refused, Repeated, Changed };
    struct Request {
        enCharacterStates state = enCharacterStates::empty;  // none
        Value param;
        bool force = false;
    };

    Outcome Attempt(CharacterState& target, const Value& param, bool force, std::function<void()> callBack);
    void Change(CharacterState& target, const Value& param, std::function<void()> callBack);
    void Enter(CharacterState& target, const Value& param);

    EmptyState _empty{master};
    BornState _born{master};
    IdleState _idle{master};
    LeaveState _leave{master};
    WaitState _wait{master};
    PickState _pick{master};
    NormalState _normal{master};
    const std::array<CharacterState*, 10> _states{&_empty,    &_born,  &_idle, &moveState, &workState,
                                                  &emojState, &_leave, &_wait, &_pick,     &_normal};
    CharacterState* _curState = &_empty;
    Request _deferred;
    bool _isChanging = false;
};

}  // namespace rail::home
