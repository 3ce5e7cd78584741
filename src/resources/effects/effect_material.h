#pragma once

#include <string_view>

#include "base/object/shared.h"

namespace rail {

namespace engine {
class Material;
class Shader;
}  // namespace engine

// A material that no scene keeps: of the shader that the scene's file gives or, without one, of the
// build's shader of that name.
Shared<engine::Material> MakeEffectMaterial(const Shared<engine::Shader>& given, std::string_view shaderName);

}  // namespace rail
