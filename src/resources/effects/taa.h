#pragma once

#include <array>
#include <cstdint>

#include "engine/math/matrix.h"
#include "resources/effects/antialiasing_base.h"

namespace rail {

// Temporal antialiasing: jitters the projection by a subpixel offset each frame and blends the frames.
class TAA final : public AntialiasingBase {
public:
    void Init() override;
    void Destroy() override;
    void OnPreCull(engine::Camera& contextCamera) override;
    void OnRenderImage(engine::Camera& contextCamera, const Shared<engine::RenderTexture>& source,
                       const Shared<engine::RenderTexture>& destination) override;

private:
    Shared<engine::RenderTexture>& HistoryOfScreenSize(std::size_t slot);

    std::int32_t _frameCount = 0;
    engine::Vector2 _jitter;
    bool _isHistoryReset = true;                                    // there is no previous frame to blend with
    std::array<Shared<engine::RenderTexture>, 2> _historyTextures;  // ping-pong buffers
    engine::Matrix4x4 _nonJitteredViewProjectionMatrix;             // of the previous frame
};

}  // namespace rail
