#pragma once

#include <cstdint>
#include <string>

#include "base/object/ref.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"

namespace rail::home {

class HomeCharacter;

// Parts are set up in ascending order, and updated and destroyed in descending order.
enum class enPart : std::int32_t {
    ai,
    flag,
    ani,
    tran,
    move,
    sta,
    pick,
    flip,
    group,
    face,
    talk,
    tag,
    work,
    effect,
    changeSkin,  // no part has this kind
    max,
};

// One concern of a character, and a member of it.
class CharacterPart : public Object {
public:
    CharacterPart(const CharacterPart&) = delete;
    std::string ToText() const override;

    virtual void OnCreate(engine::GameObject& /*view*/) {}
    virtual void OnInit() {}
    virtual void OnPostInit() {}  // all parts are initialized
    virtual void OnUpdate() {}    // in each fixed step
    virtual void OnDestroy() {}   // the character is being recycled

    HomeCharacter& master;
    const enPart type;

protected:
    CharacterPart(HomeCharacter& owner, enPart kind) : master(owner), type(kind) {}

    static float StepTime();
};

}  // namespace rail::home
