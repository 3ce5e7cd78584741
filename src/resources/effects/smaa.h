#pragma once

#include "resources/effects/antialiasing_base.h"

namespace rail {

// Morphological antialiasing: detects edges by contrast and blends across them.
class SMAA final : public AntialiasingBase {
public:
    void Init() override;
    void OnRenderImage(engine::Camera& contextCamera, const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;
};

}  // namespace rail
