/*
 * Passes the camera's image through the profile's effects, or just copies it if there are none.
 */
#include "engine/render/post_layer.h"

#include "engine/render/graphics.h"

namespace rail::engine {

void PostLayer::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) {
    if (!profile || profile->effects.empty()) return Graphics::Get().Blit(source, target);
    Shared<RenderTexture> image = source;
    for (const Shared<PostEffect>& effect : profile->effects) {
        // Compares addresses within the list, so an effect listed twice is still last only once.
        const bool isLast = &effect == &profile->effects.back();
        const Shared<RenderTexture> next = isLast ? target : RenderTexture::GetTemporary(source->Description());
        effect->Render(image, next);
        // The source belongs to the caller; only temporaries go back.
        if (image != source) RenderTexture::ReleaseTemporary(image);
        image = next;
    }
}

}  // namespace rail::engine
