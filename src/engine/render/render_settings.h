#pragma once

#include <cstdint>
#include <unordered_map>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/render/material.h"
#include "engine/scene/scene_manager.h"
#include "engine/time/service.h"

namespace rail::engine {

enum class AmbientMode : std::uint8_t { Skybox = 0, Trilight = 1, Flat = 3, Custom = 4 };
enum class FogMode : std::uint8_t { Linear = 1, Exponential = 2, ExponentialSquared = 3 };
enum class DefaultReflectionMode : std::uint8_t { Skybox, Custom };

// A scene's ambient light, fog and sky.
class RenderSettings {
public:
    static RenderSettings& Get();  // the active scene's

    AmbientMode ambientMode = AmbientMode::Skybox;
    Color ambientSkyColor{0.212f, 0.227f, 0.259f};
    Color ambientEquatorColor{0.114f, 0.125f, 0.133f};
    Color ambientGroundColor{0.047f, 0.043f, 0.035f};
    Color ambientLight{0.212f, 0.227f, 0.259f};  // for the flat mode; the sky colour is separate
    float ambientIntensity = 1;

    float flareFadeSpeed = 3;
    float flareStrength = 1;
    float haloStrength = 0.5f;

    bool fog = false;
    FogMode fogMode = FogMode::ExponentialSquared;
    Color fogColor{0.5f, 0.5f, 0.5f};
    float fogDensity = 0.01f;
    float fogStartDistance = 0;
    float fogEndDistance = 300;

    DefaultReflectionMode defaultReflectionMode = DefaultReflectionMode::Skybox;
    int reflectionBounces = 1;
    float reflectionIntensity = 1;
    Shared<Texture> customReflection;

    Color subtractiveShadowColor{0.42f, 0.478f, 0.627f};
    Shared<Material> skybox;
};

// The settings of all scenes. A new scene begins with the defaults.
class SceneLooks : public Service<SceneLooks> {
public:
    RenderSettings& Of(const Scene& scene);

private:
    std::unordered_map<Ref<const Scene>, RenderSettings> _looks;
};

}  // namespace rail::engine
