/*
 * Keeps track of who uses a piece of furniture and finds the tiles they use it from. Crew and
 * other characters have separate lists of users and separate position lists in the skin, and
 * IsCrew picks the pair. Positions are offsets from PosX and PosY, turned into tiles at each call,
 * so the answers follow the piece when it moves. CanAddUser decides whether a character may join,
 * AddUser records it, and ShareOut spreads the users over the places that are left.
 */
#include <algorithm>

#include "core/hotpatch/hot_patch.h"
#include "data/framework/ca_base.h"
#include "home/furniture/home_furniture.h"
#include "records/lock_interative_furniture.h"

namespace rail::home {

namespace {

using PositionList = RecordList<HomeFurnitureOpPosVO>;

const PositionList& PositionsFor(const HomeFurnitureSkinCA& skin, bool isTrainman) {
    return isTrainman ? skin.trainManOpPosList : skin.opPosList;
}

TileVO* TileOfPosition(const HomeFurniture& piece, HomeMap& map, const HomeFurnitureOpPosVO& position) {
    return map.GetTileVO(piece.PosX + position.offsetX, piece.PosY + position.offsetY);
}

// A position without a floor tile stays in the result as null, so the indices match those of the
// positions.
std::vector<TileVO*> FloorTilesOf(const HomeFurniture& piece, const PositionList& positions) {
    std::vector<TileVO*> tiles;
    for (const auto& position : positions) tiles.push_back(TileOfPosition(piece, piece.Room().floorMap(), position));
    return tiles;
}

bool IsAmongUsers(const std::vector<Ref<Occupant>>& users, const Occupant& character) {
    return std::find(users.begin(), users.end(), &character) != users.end();
}

}  // namespace

bool HomeFurniture::AddUser(Occupant& character) {
    HOT_PATCH(HomeFurniture, AddUser, character);
    // Capacity is not checked here, so a caller that must respect it asks CanAddUser first.
    std::vector<Ref<Occupant>>& users = character.IsCrew() ? trainman : user;
    if (IsAmongUsers(users, character)) return false;
    users.emplace_back(character);
    return true;
}

void HomeFurniture::RemoveUser(const Occupant& character) {
    std::erase(user, &character);
    std::erase(trainman, &character);
}

bool HomeFurniture::CanAddUser(const Occupant& character) const {
    // The lock decides alone: neither the captain rule nor the number of places is looked at, and
    // a piece without a ufid admits nobody.
    if (ca().lockAutoInterative) return !ufid.IsNullOrEmpty() && character.OrderedUfid() == ufid;
    const std::int32_t id = character.ca().id;
    if (ca().captainUse && id != maleCaptainId && id != femaleCaptainId) return false;
    // A present user passes even if the piece is full. With 2 positions and 2 users, those two are
    // accepted and a third is refused.
    return IsAmongUsers(character.IsCrew() ? trainman : user, character) || !CheckFull(character.IsCrew());
}

bool HomeFurniture::CheckInteractive(const Occupant& character) const {
    const auto isCharacter = [&](const LockInterativeFurniture& entry) { return entry.id.id == character.ca().id; };
    return ca().lockInterativeList.empty() || std::ranges::any_of(ca().lockInterativeList, isCharacter);
}

bool HomeFurniture::CheckFull(bool isTrainman) const {
    // Without positions the piece counts as full, because 0 >= 0 holds.
    return (isTrainman ? trainman : user).size() >= PositionsFor(skinCA(), isTrainman).size();
}

bool HomeFurniture::IsUsing() const {
    // Crew do not count here, nor do users who are listed but not working yet.
    return std::ranges::any_of(user, [](const Ref<Occupant>& each) { return each && each->IsWorking(); });
}

std::vector<TileVO*> HomeFurniture::GetOpTileVoAry() const {
    std::vector<TileVO*> tiles = FloorTilesOf(*this, skinCA().opPosList);
    // Nulls are removed here, unlike in the crew and queue lists, so an index need not match the
    // skin's position.
    std::erase(tiles, nullptr);
    return tiles;
}

std::vector<TileVO*> HomeFurniture::GetTrainManOpTileVoAry() const {
    return FloorTilesOf(*this, skinCA().trainManOpPosList);
}

std::vector<TileVO*> HomeFurniture::GetQueueLineTileVoArry(bool isNext) const {
    return FloorTilesOf(*this, isNext ? skinCA().nextQueueLinePos : skinCA().queueLinePos);
}

HomeFurniture::UsePositions HomeFurniture::GetUsePositions(bool isTrainman) const {
    UsePositions found;
    for (const HomeFurnitureOpPosVO& position : PositionsFor(skinCA(), isTrainman)) {
        TileVO* tile = TileOfPosition(*this, Room().floorMap(), position);
        // A tile shared by several positions is listed once, with the first of them. The stored
        // pointers lead into the skin's list, so the result must not outlive it.
        const bool isNew = std::ranges::count(found, tile, &UsePositions::value_type::first) == 0;
        if (tile != nullptr && isNew) found.emplace_back(tile, &position);
    }
    return found;
}

bool HomeFurniture::IsUsedFrom(const TileVO* tile) const {
    if (tile == nullptr || isRecycled || !isOnGround()) return false;
    return std::ranges::any_of(skinCA().opPosList, [&](const HomeFurnitureOpPosVO& position) {
        return TileOfPosition(*this, Room().floorMap(), position) == tile;
    });
}

TileVO* HomeFurniture::ShareOut(const Occupant& character, TileVO& wished) const {
    // Several positions may share a tile.
    std::vector<TileVO*> places;
    for (const HomeFurnitureOpPosVO& position : PositionsFor(skinCA(), character.IsCrew())) {
        places.push_back(TileOfPosition(*this, Room().floorMap(), position));
    }
    // A tile that is not one of the positions is not shared out and comes back unchanged.
    if (std::ranges::count(places, &wished) == 0) return &wished;
    for (const Ref<Occupant>& other : character.IsCrew() ? trainman : user) {
        if (!other || other == &character) continue;
        const auto taken = std::ranges::find(places, other->GoalTile());
        // Takes away one entry for each other user, not every entry of that tile. With places A,
        // A, B and one other user bound for A, a wish for A is granted; with two bound for A, the
        // result is B.
        if (taken != places.end()) places.erase(taken);
    }
    std::erase(places, nullptr);
    if (std::ranges::count(places, &wished) > 0) return &wished;
    return places.empty() ? nullptr : places.front();
}

TileVO* HomeFurniture::GetRangeEmptyTile(bool isTrainman, RoomVO* room) const {
    // Looks on the piece's own map, where the other searches use the floor. A given room is tested
    // at the piece's present position.
    HomeMap& map = (room != nullptr ? *room : Room()).Map(OwnMap());
    for (const HomeFurnitureOpPosVO& position : PositionsFor(skinCA(), isTrainman)) {
        TileVO* tile = TileOfPosition(*this, map, position);
        if (tile != nullptr && !tile->isTarget && tile->homeCharacter.empty()) return tile;
    }
    return nullptr;
}

TileVO* HomeFurniture::GetCanReachToOpTile(Occupant& character) const {
    for (const auto& position : GetUsePositions(character.IsCrew())) {
        // Takes the first reachable tile in the skin's order, without asking whether someone is on
        // it.
        if (character.CanReach(*position.first)) return position.first;
    }
    return nullptr;
}

}  // namespace rail::home
