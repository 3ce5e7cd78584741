/*
 * Finds each scene's render settings by reference, adding defaults on the first request after
 * clearing out entries whose scene reference has become null.
 */
#include "engine/render/render_settings.h"

namespace rail::engine {

RenderSettings& RenderSettings::Get() { return SceneLooks::Get().Of(SceneManager::Get().ActiveScene()); }

RenderSettings& SceneLooks::Of(const Scene& scene) {
    const auto known = _looks.find(Ref(scene));
    if (known != _looks.end()) return known->second;
    std::erase_if(_looks, [](const auto& look) { return !look.first; });  // those of unloaded scenes
    return _looks[Ref(scene)];
}

}  // namespace rail::engine
