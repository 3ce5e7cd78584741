#pragma once

#include "base/object/shared.h"

namespace rail {

namespace engine {
class Material;
class Texture;
}  // namespace engine

// Sets the shader's chromatic aberration strength and spectrum. A null spectrum defaults to red, green and blue.
void SetChromaticAberration(engine::Material& material, float intensity, Shared<engine::Texture>& spectralLut);

}  // namespace rail
