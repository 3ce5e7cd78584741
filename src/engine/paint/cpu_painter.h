#pragma once

#include <vector>

#include "engine/render/painter.h"

namespace rail::engine {

class Raster;
class Texture;

// Draws meshes, sprites and widgets. Image effects and custom shaders don't show.
class CpuPainter final : public Painter {
public:
    void PaintView(const Camera& camera, RenderTexture& target) override;
    Shared<Texture2D> PaintScreen() override;

private:
    void PaintCamera(const Camera& camera, Raster& raster);
    void PaintOverlays(Raster& raster, int width, int height);
    const Texture2D* PixelsOf(const Texture* texture);

    std::vector<const Texture*> _beingPainted;  // a texture that shows itself keeps its last picture
};

}  // namespace rail::engine
