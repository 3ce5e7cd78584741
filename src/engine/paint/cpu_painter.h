#pragma once

#include <functional>
#include <vector>

#include "engine/render/painter.h"

namespace rail::engine {

class CommandBuffer;
class Raster;
class Texture;

// Draws all renderers and widgets, and the image effects that can paint. Custom shaders don't show.
class CpuPainter final : public Painter {
public:
    void PaintView(const Camera& camera, RenderTexture& target) override;
    Shared<Texture2D> PaintScreen() override;

private:
    struct Nesting;

    void Paint(RenderTexture& target, const std::function<void(Raster& raster)>& work);
    void PaintCamera(const Camera& camera, Raster& raster);
    void PaintOverlays(Raster& raster, int width, int height);
    void PaintCommands(const CommandBuffer& commands, const RenderTexture& target);
    const Texture2D* PixelsOf(const Texture* texture);

    std::vector<const Texture*> _painted;  // the textures that are already up to date for the current picture
    int _nesting = 0;                      // painting a picture first paints the textures in it
    std::vector<float> _spareDepths;       // memory that the next picture reuses
};

}  // namespace rail::engine
