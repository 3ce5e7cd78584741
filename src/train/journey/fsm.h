#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/registry/convert.h"

namespace rail::train {

class FsmState {
public:
    virtual ~FsmState() = default;
    virtual void OnEnter() {}
    virtual void OnUpdate() {}
    virtual void OnLeave() {}
    virtual void OnDestroy() {}
};

// A state machine with a blackboard, through which scripts, controllers and states pass values to each other. A state
// may change the state from any of its callbacks; that change completes first.
class Fsm : public Object {
public:
    // Adds a state under the next key, starting with 0.
    template <class State, class... Arguments>
    void Add(Arguments&&... arguments) {
        _states.push_back(std::make_unique<State>(std::forward<Arguments>(arguments)...));
    }

    // Does nothing for the current state unless forced. Throws for an unknown key and then changes nothing.
    void ChangeState(int newState, bool force);
    void OnUpdate() {
        if (_entered != nullptr) _entered->OnUpdate();
    }
    void Dispose();  // leaves the current state for good

    int CurrStateType() const { return _currStateType; }  // -1 before the first change
    FsmState* GetState(int stateType) const;              // null if unknown

    void SetData(std::string_view key, Value value) { _paramDic[std::string(key)] = std::move(value); }
    Value FindData(std::string_view key) const;
    // Returns zero, false or null for a missing entry. Throws InvalidCastException for another type, even if it is
    // another type of number.
    template <class T>
    T GetData(std::string_view key) const {
        const Value value = FindData(key);
        if (value.IsNull()) return T();
        if constexpr (std::is_arithmetic_v<T>) {
            if (!value.Holds<T>()) ThrowWrongType(key, Value::KindOfNumber<T>());
        }
        return Convert<T>::Unbox(value);
    }
    void RemoveKey(std::string_view key);
    void ClearParam() { _paramDic.clear(); }

private:
    void Leave();
    [[noreturn]] void ThrowWrongType(std::string_view key, ValueKind wanted) const;

    std::vector<std::unique_ptr<FsmState>> _states;  // kept after `Dispose`, which one of them may have called
    std::map<std::string, Value, std::less<>> _paramDic;
    FsmState* _entered = nullptr;  // null while a state is being left
    int _currStateType = -1;
    bool _isDisposed = false;
};

}  // namespace rail::train
