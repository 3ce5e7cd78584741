#include "home/characters/state_machine.h"

#include <utility>

#include "base/text/format.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"

namespace rail::home {

// Ends a chain of states that keep asking for each other.
constexpr int maxDeferredChanges = 16;

bool CharacterState::GotoState(const Value& param, bool) { return master.stateMachine().GotoState(staType, param); }

bool CharacterState::IsCur() const { return master.stateMachine().IsIn(staType); }

void StateMachine::OnPostInit() { Enter(_born, {}); }

void StateMachine::OnDestroy() {
    for (CharacterState* state : _states) state->OnDestroy();
    _curState = &_empty;
    _deferred = {};
}

bool StateMachine::GotoState(enCharacterStates newState, const Value& param, bool force,
                             std::function<void()> callBack) {
    CharacterState& target = GetState(newState);
    if (master.isRecycled) return false;
    if (_isChanging) {
        _deferred = {.state = newState, .param = param, .force = force};
        return true;
    }
    Outcome outcome = Attempt(target, param, force, std::move(callBack));
    if (outcome == Outcome::Refused) return false;
    for (int i = 0; i < maxDeferredChanges && outcome == Outcome::Changed; ++i) {
        const Request next = std::exchange(_deferred, {});
        if (next.state == enCharacterStates::empty) break;
        outcome = Attempt(GetState(next.state), next.param, next.force, {});
    }
    return true;
}

StateMachine::Outcome StateMachine::Attempt(CharacterState& target, const Value& param, bool force,
                                            std::function<void()> callBack) {
    struct Guard {
        ~Guard() { isChanging = false; }
        bool& isChanging;
    } guard{_isChanging = true};

    if (&target == _curState) {
        target.Do(param);
        return Outcome::Repeated;
    }
    if (!force && !(_curState->CanLeave(target) && target.CanEnter())) return Outcome::Refused;
    Change(target, param, IsIn(enCharacterStates::work) ? std::move(callBack) : nullptr);
    return Outcome::Changed;
}

void StateMachine::Change(CharacterState& target, const Value& param, std::function<void()> callBack) {
    if (callBack && master.animePart().CheckHasAfterAnim(dynamic_cast<HomeFurniture*>(param.GetObject()))) {
        return workState.Leave([this, &target, param, callBack] {
            if (IsIn(enCharacterStates::work)) Enter(target, param);
            callBack();
        });
    }
    _curState->Leave();
    Enter(target, param);
    if (callBack) callBack();
}

void StateMachine::Enter(CharacterState& target, const Value& param) {
    _curState = &target;
    target.Enter(param);
}

void StateMachine::ForceInitWorkState(HomeFurniture& homeFurniture) {
    if (master.isRecycled) return;
    if (IsIn(enCharacterStates::move)) moveState.Leave();  // or its destination would stay reserved
    workState.TakeOver(homeFurniture);
    _curState = &workState;
}

CharacterState& StateMachine::GetState(enCharacterStates state) const {
    const auto index = static_cast<std::size_t>(state);
    if (index >= _states.size()) throw MissingKeyException(Format("a character has no state {0}", state));
    return *_states[index];
}

}  // namespace rail::home
