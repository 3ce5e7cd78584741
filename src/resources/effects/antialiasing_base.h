#pragma once

#include "base/object/shared.h"
#include "engine/render/material.h"
#include "engine/render/render_texture.h"

namespace rail {

namespace engine {
class Camera;
}

// An antialiasing method. The uber effect calls it before culling and again with the rendered image.
class AntialiasingBase {
public:
    virtual ~AntialiasingBase() = default;

    virtual void Init() {}
    virtual void Destroy() { material = nullptr; }
    virtual void OnPreCull(engine::Camera&) {}
    virtual void OnRenderImage(engine::Camera& contextCamera, const Shared<engine::RenderTexture>& source,
                               const Shared<engine::RenderTexture>& destination);  // the default only copies

    Shared<engine::Material> material;
};

}  // namespace rail
