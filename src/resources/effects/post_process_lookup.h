#pragma once

#include <string_view>

#include "records/enum_post_process.h"

namespace rail {

class PostProcessBase;

namespace engine {
class GameObject;
}

// Returns the camera's effect by type or class name, adding it if missing. Null for effects that can't be requested
// this way, such as the colour blend.
PostProcessBase* GetPostProcess(engine::GameObject& camera, Enum_PostProcess::EffectType type);
PostProcessBase* GetPostProcess(engine::GameObject& camera, std::string_view name);
void RemovePostProcesses(engine::GameObject& camera);  // all that can be requested this way

}  // namespace rail
