#pragma once

#include <array>
#include <cstdint>

#include "engine/math/matrix.h"
#include "resources/effects/antialiasing_base.h"

namespace rail {

// Shifts what the camera sees by parts of a pixel, another way in each frame, and mixes the frames.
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
    bool _isHistoryReset = true;                                    // no earlier frame to mix with
    std::array<Shared<engine::RenderTexture>, 2> _historyTextures;  // one is read while the other is drawn
    engine::Matrix4x4 _nonJitteredViewProjectionMatrix;             // of the frame before
};

}  // namespace rail
