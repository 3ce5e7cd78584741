#pragma once

#include "engine/render/camera_effect.h"
#include "engine/render/post_profile.h"

namespace rail::engine {

// Lets the effects of a profile draw, one after the other.
class PostLayer final : public CameraEffect {
public:
    Shared<PostProfile> profile;

private:
    void OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) override;
};

}  // namespace rail::engine
