/*
 * Makes the white pixels of the sprite's texture fully transparent, once, when the component
 * starts.
 */
#include "resources/scenes/image_helper_mo.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"

namespace rail {

void ImageHelperMO::Start() {
    HOT_PATCH(ImageHelperMO, Start);
    image = GetComponent<engine::Image>();
    engine::Texture2D& texture = *image->GetSprite()->texture;
    std::vector<engine::Color> pixels = texture.GetPixels();
    for (engine::Color& pixel : pixels) {
        // The comparison is exact, so a pixel with a channel at 0.99 keeps its alpha.
        if (pixel.r == 1 && pixel.g == 1 && pixel.b == 1) pixel.a = 0;
    }
    texture.SetPixels(pixels);
    texture.Apply();
}

}  // namespace rail
