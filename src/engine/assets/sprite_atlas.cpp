/*
 * Finds a sprite by linear search, skipping null entries; the first match wins, and the atlas
 * keeps its reference.
 */
#include "engine/assets/sprite_atlas.h"

#include <algorithm>

namespace rail::engine {

Asset* SpriteAtlas::GetSprite(std::string_view spriteName) const {
    const auto found = std::ranges::find_if(
        sprites, [&](const Shared<Asset>& sprite) { return sprite != nullptr && sprite->name == spriteName; });
    return found == sprites.end() ? nullptr : found->Get();
}

}  // namespace rail::engine
