#pragma once

#include <cstdint>

#include "engine/math/color.h"
#include "engine/render/camera.h"
#include "engine/render/texture.h"
#include "engine/scene/behaviour.h"

// What lights a scene, besides the ambient light of `RenderSettings`.

namespace rail::engine {

enum class LightType : std::uint8_t { Spot, Directional, Point };
enum class LightShadows : std::uint8_t { None, Hard, Soft };

// Shines along its forward axis.
class Light final : public Behaviour {
public:
    LightType type = LightType::Point;
    Color color = Color::white;
    float intensity = 1;
    float range = 10;      // for spot and point lights
    float spotAngle = 30;  // the whole cone, in degrees
    LightShadows shadows = LightShadows::None;
};

// What shiny surfaces inside its box reflect.
class ReflectionProbe final : public Behaviour {
public:
    Shared<Texture> texture;
    Vector3 size{10, 10, 10};
    float intensity = 1;
};

// Fog that thins out with height, drawn around one camera.
class HeightFog final : public Behaviour {
public:
    Ref<Camera> camera;
    Color color{0.5f, 0.5f, 0.5f};
    float density = 1;
    float bottom = 0, top = 100;  // full density below, none above
};

}  // namespace rail::engine
