/*
 * Keeps a tile's furniture list in step with the blocked flag that its grid holds, and switches
 * the tile's sprite in design mode. Each arrival or departure works the flag out anew from the
 * list, so isEmpty can ask the grid first and needs the list only for a sorting layer.
 */
#include "home/rooms/tile.h"

#include <algorithm>

#include "home/furniture/home_furniture.h"
#include "home/rooms/home_map.h"

namespace rail::home {

namespace {

void ShowLook(TileVO& tile, TileLook look, bool isWall) {
    if (tile.spriteRender) tile.SetSpriteRender(tile.owner->owner->GetLook(look, isWall));
}

}  // namespace

void TileVO::AddFurniture(HomeFurniture& piece) {
    _furniture.emplace_back(piece);
    UpdateWalkability();
}

void TileVO::RemoveFurniture(const HomeFurniture& piece) {
    std::erase(_furniture, &piece);
    UpdateWalkability();
}

bool TileVO::isEmpty(std::string_view layer) const {
    if (!owner->IsBlocked(*this)) return true;
    // A blocked tile passes as empty for a layer if its colliding pieces all belong to other
    // layers.
    return !layer.empty() && std::ranges::none_of(_furniture, [&](const Ref<HomeFurniture>& piece) {
        return piece->ca().hasCollision && piece->ca().sortingLayer.Text() == layer;
    });
}

void TileVO::ResetShow(bool isWall) { ShowLook(*this, TileLook::Reset, isWall); }
void TileVO::SelectShow(bool isWall) { ShowLook(*this, TileLook::Select, isWall); }
void TileVO::ErrorShow(bool isWall) { ShowLook(*this, TileLook::Error, isWall); }

void TileVO::SetSpriteRender(Shared<engine::Sprite> sprite) {
    if (spriteRender) spriteRender->sprite = std::move(sprite);
}

void TileVO::SetSpriteRenderActive(bool active) {
    if (spriteRender) spriteRender->color.a = active ? 1 : 0;
}

bool TileVO::IsSpriteRenderActive() const { return spriteRender && spriteRender->color.a >= 0.99; }

void TileVO::Destroy() { engine::GameObject::DestroyImmediate(spriteRender.Get()); }

void TileVO::UpdateWalkability() {
    // Looks at the whole list, because another colliding piece may remain after one has left.
    owner->SetBlocked(*this,
                      std::ranges::any_of(_furniture, [](const auto& piece) { return piece->ca().hasCollision; }));
}

}  // namespace rail::home
