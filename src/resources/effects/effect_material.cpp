/*
 * Creates the materials that effects own at run time, flagged so that they aren't saved with a
 * scene.
 */
#include "resources/effects/effect_material.h"

#include "engine/render/hide_flags.h"
#include "engine/render/material.h"

namespace rail {

Shared<engine::Material> MakeEffectMaterial(const Shared<engine::Shader>& given, std::string_view shaderName) {
    const auto made = MakeShared<engine::Material>(given ? given.Get() : engine::Shader::Find(shaderName));
    made->hideFlags = engine::dontSave;
    return made;
}

}  // namespace rail
