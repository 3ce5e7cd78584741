#pragma once

#include "base/object/shared.h"

namespace rail {

namespace engine {
class Material;
class Texture;
}  // namespace engine

// Gives the shader how far colours part towards the image's edges, and along which spectrum: red, green
// and blue when there is none yet.
void SetChromaticAberration(engine::Material& material, float intensity, Shared<engine::Texture>& spectralLut);

}  // namespace rail
