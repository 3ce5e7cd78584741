#pragma once

#include <string_view>
#include <vector>

#include "base/object/shared.h"
#include "engine/assets/asset.h"

namespace rail::engine {

// Sprites that share a texture.
class SpriteAtlas final : public Asset {
public:
    Asset* GetSprite(std::string_view spriteName) const;  // null if not found

    std::vector<Shared<Asset>> sprites;
};

}  // namespace rail::engine
