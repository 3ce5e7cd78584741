/*
 * Supplies the fallback image step for antialiasing methods, which copies the source to the
 * destination and ignores the camera.
 */
#include "resources/effects/antialiasing_base.h"

#include "engine/render/graphics.h"

namespace rail {

void AntialiasingBase::OnRenderImage(engine::Camera&, const Shared<engine::RenderTexture>& source,
                                     const Shared<engine::RenderTexture>& destination) {
    engine::Graphics::Get().Blit(source, destination);
}

}  // namespace rail
