#pragma once

#include <string_view>
#include <utility>
#include <vector>

#include "engine/render/camera_effect.h"
#include "engine/render/post_profile.h"

namespace rail::engine {

// Lets the effects of a profile draw, one after the other.
class PostLayer final : public CameraEffect {
public:
    Shared<PostProfile> profile;

private:
    void OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) override;
    const Shared<Material>& SheetOf(std::string_view shader);

    std::vector<std::pair<String, Shared<Material>>> _sheets;  // by shader
};

}  // namespace rail::engine
