/*
 * Finds, adds and removes the camera effects listed in one table. Requests by type are turned into
 * a class name, and the class registry turns that name into the component class. An effect must
 * therefore be both in the table and in the registry.
 */
#include "resources/effects/post_process_lookup.h"

#include <algorithm>
#include <iterator>

#include "base/registry/class_registry.h"
#include "engine/scene/game_object.h"
#include "resources/effects/post_process_base.h"

namespace rail {

namespace {

using Enum_PostProcess::EffectType;

struct Kind {
    EffectType type;
    std::string_view className;
};
constexpr Kind kinds[] = {
    {.type = EffectType::Distortion, .className = "Distortion"},
    {.type = EffectType::ShockWave, .className = "ShockWave"},
    {.type = EffectType::RadialBlur, .className = "RadialBlur"},
    {.type = EffectType::InvertColor, .className = "InvertColor"},
};

}  // namespace

PostProcessBase* GetPostProcess(engine::GameObject& camera, EffectType type) {
    const auto* kind = std::ranges::find(kinds, type, &Kind::type);
    return kind == std::end(kinds) ? nullptr : GetPostProcess(camera, kind->className);
}

PostProcessBase* GetPostProcess(engine::GameObject& camera, std::string_view name) {
    // Checked before the registry, so that a registered class outside the table is never added to
    // the camera.
    if (std::ranges::find(kinds, name, &Kind::className) == std::end(kinds)) return nullptr;
    const Class* type = ClassRegistry::Get().Find(name);
    if (type == nullptr) return nullptr;
    engine::Component* effect = camera.GetComponent(*type);
    // Reuses the camera's component, so repeated calls share one effect. The cast gives null if
    // the class isn't a `PostProcessBase`.
    return dynamic_cast<PostProcessBase*>(effect == nullptr ? &camera.AddComponent(*type) : effect);
}

void RemovePostProcesses(engine::GameObject& camera) {
    // Goes by class, so it doesn't matter whether `GetPostProcess` added the component.
    for (const Kind& kind : kinds) {
        if (const Class* type = ClassRegistry::Get().Find(kind.className))
            engine::GameObject::DestroyImmediate(camera.GetComponent(*type));
    }
}

}  // namespace rail
