#pragma once

#include <string_view>

#include "records/enum_post_process.h"

namespace rail {

class PostProcessBase;

namespace engine {
class GameObject;
}

// The effect of a camera's object by its kind or its name, which is its class's: added when it is missing.
// Null for what can't be asked for so, the colour blend among them.
PostProcessBase* GetPostProcess(engine::GameObject& camera, Enum_PostProcess::EffectType type);
PostProcessBase* GetPostProcess(engine::GameObject& camera, std::string_view name);

}  // namespace rail
