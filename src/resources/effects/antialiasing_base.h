#pragma once

#include "base/object/shared.h"
#include "engine/render/material.h"
#include "engine/render/render_texture.h"

namespace rail {

namespace engine {
class Camera;
}

// A way to smooth edges. The über effect asks it before the camera decides what it sees and when the image
// is there.
class AntialiasingBase {
public:
    virtual ~AntialiasingBase() = default;

    virtual void Init() {}
    virtual void Destroy() { material = nullptr; }
    virtual void OnPreCull(engine::Camera&) {}
    virtual void OnRenderImage(engine::Camera& contextCamera, const Shared<engine::RenderTexture>& source,
                               const Shared<engine::RenderTexture>& destination);  // by itself it only copies

    Shared<engine::Material> material;
};

}  // namespace rail
