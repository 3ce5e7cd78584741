#include "resources/scenes/scene_render_settings.h"

#include "core/util/one_instance.h"

namespace rail {

SceneRenderSettings& SceneRenderSettings::Instance() { return OneInstance<SceneRenderSettings>::Get(); }

}  // namespace rail
