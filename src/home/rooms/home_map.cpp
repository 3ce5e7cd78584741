/*
 * Builds the tiles of one floor or wall grid, answers which cells a path search may enter, picks
 * free cells, and makes a sprite object per tile for design mode. The grid keeps its tiles and a
 * parallel array of blocked flags, both addressed by the same place number; the map around it adds
 * positions, random picks and views. Searches hand out pointers into the tile vector, so that
 * vector keeps its size after construction. Tiles work without views, which can be cleared and
 * built again.
 */
#include "home/rooms/home_map.h"

#include <algorithm>
#include <cmath>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "engine/scene/layers.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/cell_math.h"
#include "home/rooms/home_manager.h"
#include "records/coach_ca.h"
#include "resources/loading/held_assets.h"
#include "script/containers/random.h"

namespace rail::home {

using engine::GameObject;
using engine::Vector3;

namespace {

constexpr std::int32_t longestGridSide = 1000;  // a tile index has three digits for the row
// This limits the area apart from the sides: 1000 x 262 cells pass, 1000 x 263 don't.
constexpr std::int32_t mostGridTiles = 1 << 18;

// By `TileLook`, for the floor and then for the wall.
constexpr String CoachCA::*lookPaths[] = {
    &CoachCA::resetImgFloorPath, &CoachCA::selectImgFloorPath, &CoachCA::errorImgFloorPath,
    &CoachCA::resetImgWallPath,  &CoachCA::selectImgWallPath,  &CoachCA::errorImgWallPath,
};

std::string_view NameOfMap(MapType type) { return type == MapType::wall ? "wall" : "floor"; }

}  // namespace

HomeMapVO::HomeMapVO(HomeMap* homeMap, MapType type, std::int32_t sizeX, std::int32_t sizeY)
    : owner(homeMap), mapType(type), maxX(sizeX), maxY(sizeY) {
    // The sides are checked before they are multiplied, so the product is at most 1,000,000 and
    // can't overflow. A side of 0 is allowed and gives a grid without tiles.
    if (std::min(sizeX, sizeY) < 0 || std::max(sizeX, sizeY) > longestGridSide || sizeX * sizeY > mostGridTiles) {
        throw ArgumentException(Format("a room can't have a {0} of {1} x {2} cells", NameOfMap(type), sizeX, sizeY));
    }
    _tiles = std::vector<TileVO>(static_cast<std::size_t>(sizeX * sizeY));
    _isBlocked.resize(_tiles.size());
    std::int32_t place = 0;
    for (TileVO& tile : _tiles) {
        // This is the inverse of `PlaceOf`: with 4 rows, place 6 is column 1, row 2. An empty grid
        // never gets here, so there is no division by zero.
        tile.x = place / sizeY;
        tile.y = place++ % sizeY;
        tile.owner = this;
        tile.tileType = type == MapType::wall ? TileType::wall : TileType::ground;
    }
}

// Furniture on a tile is forgiven if one of its pieces is a safe one, even when others stand there
// too. Level 1 accepts the piece at the end of the path, level 2 also the one at its start. Level
// 0 fails both tests, and so does a grid without a `master`.
bool HomeMapVO::CanTilePass(const TileVO& tile) const {
    if (tile.isEmpty() || safeLevel < 0 || safeLevel > 2) return true;
    const auto holds = [&](const Ref<HomeFurniture>& piece) {
        return piece && std::ranges::count(tile.homeFurniture(), piece) > 0;
    };
    return master &&
           ((safeLevel >= 1 && holds(master->safeFurniture2)) || (safeLevel == 2 && holds(master->safeFurniture1)));
}

// Diagonal tiles are included even if both cells beside the diagonal are blocked, which
// `GetNeighbours` refuses. At most 8 are found, the capacity of `Neighbours`.
Neighbours HomeMapVO::NeighboursOf(const TileVO& tile) {
    Neighbours found;
    for (int dx = -1; dx <= 1; ++dx) {
        for (int dy = -1; dy <= 1; ++dy) {
            if (dx != 0 || dy != 0) found.Add(GetNodeFromIndex(tile.x + dx, tile.y + dy));
        }
    }
    return found;
}

Neighbours HomeMapVO::GetNeighbours(const TileVO& node) {
    // The start of a search has no direction yet, so nothing can be left out.
    if (node.parent == nullptr) return NeighboursOf(node);
    const auto at = [&](int dx, int dy) { return GetNodeFromIndex(node.x + dx, node.y + dy); };
    Neighbours found;
    // A jump may have skipped many cells, so only the sign of the difference counts: from parent
    // (2, 5) to node (6, 5) the direction is (1, 0).
    const int dx = engine::Clamp(node.x - node.parent->x, -1, 1);
    const int dy = engine::Clamp(node.y - node.parent->y, -1, 1);
    if (dx != 0 && dy != 0) {
        TileVO* const vertical = at(0, dy);
        TileVO* const horizontal = at(dx, 0);
        if (!vertical && !horizontal) return found;  // no squeezing between two corners
        found.Add(vertical);
        found.Add(horizontal);
        found.Add(at(dx, dy));
        // A blocked cell behind the node hides the tile past it from other routes, so it must be
        // tried from here. Moving by (1, 1) with (-1, 0) blocked adds (-1, 1), provided that (0,
        // 1) is open.
        if (vertical && !at(-dx, 0)) found.Add(at(-dx, dy));
        if (horizontal && !at(0, -dy)) found.Add(at(dx, -dy));
    } else if (TileVO* ahead = at(dx, dy)) {
        // If the tile ahead is blocked, the result stays empty, even when there are obstacles at
        // the sides.
        found.Add(ahead);
        for (const int side : {1, -1}) {  // around an obstacle beside the node
            // The side is at a right angle to the movement. Going by (1, 0) with (0, 1) blocked
            // adds (1, 1), if that is walkable.
            const int sideX = dx == 0 ? side : 0, sideY = dx == 0 ? 0 : side;
            if (!at(sideX, sideY)) found.Add(at(dx + sideX, dy + sideY));
        }
    }
    return found;
}

// Positions and room numbers are copied into the tiles once, so the room needs its manager,
// indices and place before this runs; `RoomVO::Init` keeps that order.
HomeMap::HomeMap(RoomVO& room, MapType mapType, std::int32_t sizeX, std::int32_t sizeY)
    : owner(room), vo(this, mapType, sizeX, sizeY) {
    const HomeManager& home = room.Manager();
    const bool isWall = mapType == MapType::wall;
    // Only the room's x counts. The floor is shifted along y, the wall backwards along z.
    const Vector3 origin{room.GetLocalPosition().x, isWall ? 0 : home.measures.floorTileOffset,
                         isWall ? -home.measures.wallTileOffset : 0};
    // The floor's half depth is taken from the cell height too; characters' positions rely on it.
    const Vector3 toCentre{home.measures.CellX / 2, isWall ? home.measures.CellY / 2 : 0,
                           isWall ? 0 : -home.measures.CellY / 2};
    for (TileVO& tile : vo.Tiles()) {
        tile.roomIdx = room.index;
        tile.viewIdx = room.viewIndex;
        tile.localPosition = home.GetLocalPosition(static_cast<float>(tile.x), static_cast<float>(tile.y), mapType);
        tile.position = tile.localPosition + origin;
        // With dynamic grids this centre stays; otherwise `CreateView` replaces it with one
        // measured from the sprite.
        tile.centerPosition = tile.position + toCentre;
    }
}

HomeMap::~HomeMap() { GameObject::Destroy(parentObj.Get()); }

TileVO* HomeMap::GetTileVOFromVector2(engine::Vector2 pos) {
    // Under the default rounding mode a half goes to the even number: 2.5 becomes 2 and 3.5
    // becomes 4.
    return GetTileVO(WholeCells(std::nearbyint(pos.x)), WholeCells(std::nearbyint(pos.y)));
}

void HomeMap::ForechTiles(const std::function<void(TileVO* tile)>& action) {
    const Shared<RoomVO> kept(&owner);  // the action may drop the room
    const std::int32_t lastRow = owner.UsableRows(vo.mapType);
    for (TileVO& tile : vo.Tiles()) {
        // `lastRow` is a count, so the comparison lets one more row through: with 6 usable rows,
        // rows 0 to 6 are visited if the grid has them. On a wall the count is the full height,
        // and nothing is left out.
        if (tile.y <= lastRow) action(&tile);
    }
}

bool HomeMap::IsTileError() { return std::ranges::any_of(vo.Tiles(), &TileVO::isError); }

// Scans column by column and leaves the start alone on success. A rectangle without width or
// height counts as free.
bool HomeMap::IsTileRangeEmpty(std::int32_t& startX, std::int32_t& startY, std::int32_t xLength, std::int32_t yLength,
                               std::string_view layer) {
    if (yLength <= 0) return true;
    for (std::int32_t i = 0; i < xLength; ++i) {
        for (std::int32_t j = 0; j < yLength; ++j) {
            const TileVO* tile = GetTileVO(startX + i, startY + j);
            if (tile != nullptr && tile->isEmpty(layer)) continue;
            // The loops read the start too, so it may change only right before returning. From (3,
            // 2), a taken tile at i = 1, j = 0 gives (4, 2).
            startX += i;
            startY += j;
            return false;
        }
    }
    return true;
}

std::vector<std::int32_t> HomeMap::GetEmptyTiles() {
    // The factor must exceed the highest row, or two tiles would share an index. With 1000, column
    // 12 and row 5 give 12005.
    const std::int32_t factor = owner.Manager().TileIdxParam;
    std::vector<std::int32_t> indices;
    for (const TileVO* tile : FreeTiles()) indices.push_back(tile->x * factor + tile->y);
    return indices;
}

std::int32_t HomeMap::GetEmptyTileIdx() {
    const TileVO* tile = GetEmptyTile();
    return tile == nullptr ? -1 : tile->x * owner.Manager().TileIdxParam + tile->y;
}

TileVO* HomeMap::GetEmptyTile() {
    const std::vector<TileVO*> free = FreeTiles();
    // Returning here keeps the random pick from drawing out of an empty range.
    if (free.empty()) return nullptr;
    return free[static_cast<std::size_t>(vj::Random::Range(0, static_cast<std::int32_t>(free.size())))];
}

void HomeMap::InitView(GameObject* p) {
    // Dynamic grids keep the views they have; otherwise each call builds them anew.
    if (GameSetting::Instance().useDynamicGrid && parentObj) return;
    const Ref<GameObject> parent = p != nullptr ? p : GameObject::Find("HomeMain");
    ClearView();
    parentObj = GameObject::Create(NameOfMap(vo.mapType));
    if (parent) parentObj->GetTransform().SetParent(&parent->GetTransform());
    const std::int32_t rows = owner.UsableRows(vo.mapType);
    for (TileVO& tile : vo.Tiles()) {
        // Unlike `ForechTiles`, this stops exactly at the limit: with 6 usable rows, only rows 0
        // to 5 get a sprite.
        if (tile.y < rows) CreateView(tile);
    }
}

void HomeMap::ClearView() {
    if (!parentObj.WasSet()) return;
    // The field is emptied before the object goes, so a second call finds nothing to destroy.
    GameObject::DestroyImmediate(std::exchange(parentObj, nullptr).Get());
    // The cached sprites must go before their assets are released; the next `GetLook` loads them
    // again.
    _looks = {};
    if (!CBus::Instance().IsClearing) ReleaseAllAssets(*this);
}

Shared<engine::Sprite> HomeMap::GetLook(TileLook look, bool isWall) {
    // The slot follows the order of `lookPaths`: the error look is 2 on the floor and 2 + 3 = 5 on
    // the wall.
    const std::size_t slot = static_cast<std::size_t>(look) + (isWall ? 3 : 0);
    std::optional<Shared<engine::Sprite>>& sprite = _looks.at(slot);
    // An empty optional means "not asked for yet". A load that gave null is kept as well, so it
    // isn't repeated.
    if (!sprite) sprite = LoadAsset<engine::Sprite>(owner.ca().*lookPaths[slot], *this);
    return *sprite;
}

// Looks at the whole grid, including floor rows that design mode doesn't allow. The pointers are
// valid as long as the map.
std::vector<TileVO*> HomeMap::FreeTiles() {
    const bool avoidsCharacters = owner.Manager().emptyCheckCharacter;
    std::vector<TileVO*> free;
    for (TileVO& tile : vo.Tiles()) {
        if (tile.isEmpty() && (!avoidsCharacters || tile.homeCharacter.empty())) free.push_back(&tile);
    }
    return free;
}

void HomeMap::CreateView(TileVO& tile) {
    const HomeManager& home = owner.Manager();
    const bool isWall = vo.mapType == MapType::wall;
    // Room 2, floor, column 3, row 4 gives the name "2floor3_4".
    GameObject& object = GameObject::Create(Format("{0}{1}{2}_{3}", owner.index, NameOfMap(vo.mapType), tile.x, tile.y),
                                            parentObj->GetTransform());
    engine::Transform& place = object.GetTransform();
    place.SetPosition(tile.position);
    place.SetLocalScale(isWall ? Vector3{home.measures.CellX, home.measures.CellY, home.measures.CellX}
                               : Vector3{home.measures.CellX, home.measures.CellX, home.measures.CellZ});
    if (!isWall) place.SetLocalEulerAngles({home.measures.TileAngleX, 0, 0});

    auto& renderer = object.AddComponent<engine::SpriteRenderer>();
    renderer.sortingOrder =
        engine::SortingLayers::OrderOf(engine::SortingLayers::IdOf(isWall ? "WallGrid" : "FloorGrid"));
    tile.spriteRender = renderer;
    tile.ResetShow(isWall);
    tile.SetSpriteRenderActive(false);
    if (GameSetting::Instance().useDynamicGrid) return;
    // A sprite of size 2 x 1 at scale 0.5 has the half size 0.5 x 0.25, so a floor tile's centre
    // moves by 0.5 along x and -0.25 along z.
    const engine::Vector2 half = renderer.size * ToVector2(place.LocalScale()) / 2;
    tile.centerPosition = tile.position + (isWall ? Vector3{half.x, half.y, 0} : Vector3{half.x, 0, -half.y});
}

}  // namespace rail::home
