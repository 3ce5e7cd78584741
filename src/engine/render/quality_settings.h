/*
 * Keeps the rendering quality options as plain fields of one service, with enumerations for the
 * shadow choices. Assigning a field stores the value and does nothing else, so a reader sees it at
 * its next look.
 */
#pragma once

#include <cstdint>

#include "engine/time/service.h"

namespace rail::engine {

enum class ShadowQuality : std::uint8_t { Disable, HardOnly, All };
enum class ShadowProjection : std::uint8_t { CloseFit, StableFit };
enum class ShadowResolution : std::uint8_t { Low, Medium, High, VeryHigh };

// Rendering quality options.
class QualitySettings : public Service<QualitySettings> {
public:
    ShadowQuality shadows = ShadowQuality::All;
    ShadowProjection shadowProjection = ShadowProjection::StableFit;
    ShadowResolution shadowResolution = ShadowResolution::Medium;
    float shadowDistance = 150;
    int shadowCascades = 4;
    // A limit of 2 turns a 1024-texel side into 256.
    int textureMipmapLimit = 0;  // 0 is full size; each step halves it
    int vSyncCount = 0;
    float lodBias = 1;
    int antiAliasing = 0;  // samples
};

}  // namespace rail::engine
