#pragma once

#include <cstdint>

#include "base/value/value.h"

namespace rail::home {

class HomeCharacter;

enum class enCharacterStates : std::int32_t { empty, born, idle, move, work, emoj, leave, wait, pick, normal };

// One of the things a character can be doing. A state keeps its fields between visits.
class CharacterState : public Object {
public:
    CharacterState(HomeCharacter& owner, enCharacterStates kind) : master(owner), staType(kind) {}
    CharacterState(const CharacterState&) = delete;

    virtual bool CanEnter() const { return true; }
    virtual bool CanLeave(const CharacterState& /*nextState*/) const { return true; }
    virtual void Enter(const Value& param) { Do(param); }
    virtual void Do(const Value& /*param*/) {}  // also when it is asked for while it is current
    virtual void Update() {}
    virtual void Leave() {}
    virtual void OnDestroy() {}

    bool GotoState(const Value& param = {}, bool force = false);  // asks for this state; `force` is ignored
    bool IsCur() const;

    HomeCharacter& master;
    const enCharacterStates staType;
};

}  // namespace rail::home
