#pragma once

#include <string_view>

#include "base/object/shared.h"

namespace rail {

namespace engine {
class Material;
class Shader;
}  // namespace engine

// Creates a hidden material from the given shader or, if that is null, from the built-in shader with that name.
Shared<engine::Material> MakeEffectMaterial(const Shared<engine::Shader>& given, std::string_view shaderName);

}  // namespace rail
