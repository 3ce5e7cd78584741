#pragma once

#include "engine/render/camera_effect.h"
#include "engine/render/post_profile.h"

namespace rail::engine {

// Applies a profile's effects in order.
class PostLayer final : public CameraEffect {
public:
    Shared<PostProfile> profile;

private:
    void OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) override;
};

}  // namespace rail::engine
