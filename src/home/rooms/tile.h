#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "engine/math/vector.h"
#include "engine/render/sprite_renderer.h"
#include "home/rooms/home_peers.h"

namespace rail::home {

class HomeFurniture;
class HomeMapVO;

enum class MapType : std::int32_t { floor, wall };
enum class TileType : std::int32_t { ground, wall };

// x runs along the coach. y counts rows from the back wall on the floor, and from the floor on the wall.
struct Cell {
    std::int32_t x = 0, y = 0;
    friend constexpr bool operator==(Cell, Cell) = default;
};

// One cell of a room's floor or wall. It lives as long as its room.
class TileVO final : public Object {
public:
    // Furniture registers itself through these, so that the grid's walkability stays current.
    void AddFurniture(HomeFurniture& piece);
    void RemoveFurniture(const HomeFurniture& piece);
    const std::vector<Ref<HomeFurniture>>& homeFurniture() const { return _furniture; }  // in order of arrival

    // Whether no colliding piece is here; with a sorting layer, none of that layer. Characters don't count.
    bool isEmpty(std::string_view layer = {}) const;
    bool IsBare() const { return _furniture.empty() && homeCharacter.empty() && !isTarget; }

    // The look in design mode. These do nothing until the grid has built its views.
    void ResetShow(bool isWall);
    void SelectShow(bool isWall);
    void ErrorShow(bool isWall);
    void SetSpriteRender(Shared<engine::Sprite> sprite);
    void SetSpriteRenderActive(bool active);
    bool IsSpriteRenderActive() const;
    void Destroy();  // the view

    float fCost() const { return static_cast<float>(hCost + gCost); }
    int CompareTo(const TileVO& other) const {  // positive if this tile is cheaper
        const std::int32_t own = hCost + gCost, others = other.hCost + other.gCost;
        return own != others ? (own < others ? 1 : -1) : (hCost < other.hCost) - (hCost > other.hCost);
    }

    std::int32_t x = 0, y = 0;
    // Scratch for the path search.
    std::int32_t hCost = 0, gCost = 0;
    std::int32_t HeapIndex = 0;
    TileVO* parent = nullptr;

    HomeMapVO* owner = nullptr;
    std::int32_t roomIdx = 0, viewIdx = 0;
    TileType tileType = TileType::ground;
    engine::Vector3 localPosition;             // of its corner, in the room
    engine::Vector3 position, centerPosition;  // in the room's parent
    bool isTarget = false;                     // a character is walking here
    bool isError = false;                      // covered by a piece that is in conflict
    std::vector<Ref<Occupant>> homeCharacter;
    Ref<engine::SpriteRenderer> spriteRender;

private:
    void UpdateWalkability();

    std::vector<Ref<HomeFurniture>> _furniture;
};

}  // namespace rail::home
