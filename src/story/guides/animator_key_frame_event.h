#pragma once

#include "base/text/string.h"
#include "engine/scene/behaviour.h"

namespace rail::story {

// The target of animation events that a guide's order waits for.
class AnimatorKeyFrameEvent final : public engine::Behaviour {
public:
    void TriggerGuide(const String& triggerKey);  // does nothing until Lua has bound `AnimatorTrigger`
};

}  // namespace rail::story
