/*
 * Switches between states and keeps a keyed store of values beside them. A change looks up the
 * target, leaves the current state, records the new one and only then calls its `OnEnter`, so a
 * change requested in there finds the new state to leave. `Dispose` leaves the state, destroys
 * them all and clears the store.
 */
#include "train/journey/fsm.h"

#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"

namespace rail::train {

constexpr int maxStatesLeftPerChange = 16;

void Fsm::ChangeState(int newState, bool force) {
    if (newState == _currStateType && !force) return;
    FsmState* next = GetState(newState);
    if (next == nullptr) throw MissingKeyException(Format("the state machine has no state {0}", newState));
    Leave();
    _currStateType = newState;
    _entered = next;
    next->OnEnter();
}

// A script that `OnLeave` calls may enter another state, which then has to be left too.
void Fsm::Leave() {
    for (int count = 0; _entered != nullptr; ++count) {
        if (count == maxStatesLeftPerChange) throw InvalidOperationException("leaving a state keeps entering another");
        // Cleared before the call, so a nested `Leave` doesn't call `OnLeave` on the same state
        // twice.
        std::exchange(_entered, nullptr)->OnLeave();
    }
}

void Fsm::Dispose() {
    // From here on `GetState` finds nothing, so no callback can enter a state again.
    if (std::exchange(_isDisposed, true)) return;
    Leave();
    for (const auto& state : _states) state->OnDestroy();
    ClearParam();
}

FsmState* Fsm::GetState(int stateType) const {
    return _isDisposed || stateType < 0 || stateType >= std::ssize(_states) ? nullptr : _states[stateType].get();
}

Value Fsm::FindData(std::string_view key) const {
    const auto found = _paramDic.find(key);
    return found == _paramDic.end() ? Value() : found->second;
}

void Fsm::RemoveKey(std::string_view key) {
    if (const auto found = _paramDic.find(key); found != _paramDic.end()) _paramDic.erase(found);
}

void Fsm::ThrowWrongType(std::string_view key, ValueKind wanted) const {
    throw InvalidCastException(
        Format("the state data \"{0}\" must be a {1}, but is {2}", key, KindName(wanted), Describe(FindData(key))));
}

}  // namespace rail::train
