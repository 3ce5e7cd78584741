// Finding tiles and furniture. A search that fails leaves its outputs as they were, unless noted.
#include "home/behaviour/nodes/home_node.h"
#include "records/favorite_furniture_fvo.h"

namespace rail::home::ai {

namespace {

// Picks tiles and furniture for a character and passes them on through tree values. A search reads
// its inputs from the node, asks the home, a room, a tile or a piece for candidates, and returns
// true once it has written a result. The three searches for furniture to use end in
// UseSearchCA::Found, which writes the piece and its use tile together. No struct here keeps
// anything between calls, so a repeated search starts afresh. AddSearchNodes makes them all known
// to the factory.
struct FindRandomTileCA : ConditionalCA {
    bool Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        TileVO* goal = owner.curTile() == nullptr ? nullptr : owner.Home().GetRandomWalkTile(owner.RoomIdx);
        if (goal == nullptr || !owner.CanReach(*goal)) return false;
        node.SetValue(tile, goal);
        return true;
    }
    TREE_MEMBERS(ConditionalCA, tile);
    ValueTile tile{inTree};
};

// Finds a piece, and the tile to use it from.
template <class Base>
struct UseSearchCA : Base {
    // Takes the piece by reference, so a caller must rule out null before it dereferences. The
    // tile is tested before either write, so `furniture` stays unchanged when there is no tile to
    // go with it.
    bool Found(const Node& node, HomeFurniture& piece, TileVO* useTile) const {
        if (useTile == nullptr) return false;
        node.SetValue(furniture, piece);
        node.SetValue(tile, useTile);
        return true;
    }
    TREE_MEMBERS(Base, tile, furniture);
    ValueTile tile{inTree};
    ValueFurniture furniture{inTree};
};

struct FindFurnitureTileCA : UseSearchCA<ConditionalCA> {
    bool Execute(const Node& node) const {
        HomeCharacter& user = Need(node, character);
        HomeFurniture* piece =
            node.GetValue(isReception) ? NeedRoom(user).GetReception() : user.Home().GetRandomToOpFurniture(user);
        // The piece is asked for once: if the answer is null or the piece the character worked at
        // last, the search fails and does not ask again. The null test must stay first, because
        // the last operand dereferences `piece`.
        return piece != nullptr && user.workPart().lastWork != piece &&
               Found(node, *piece, piece->GetCanReachToOpTile(user));
    }
    TREE_MEMBERS(UseSearchCA, character, isReception);
    ValueCharacter character{inTree};
    Value<bool> isReception;  // otherwise any piece that takes the character
};

// The first use tile counts, even if it is taken or out of reach.
struct FindFurnitureByTagCA : UseSearchCA<ConditionalCA> {
    bool Execute(const Node& node) const {
        const HomeCharacter& user = Need(node, character);
        const int wanted = node.GetValue(tag);
        for (const Ref<HomeFurniture>& piece : NeedRoom(user).floorFurniture) {
            if (!HasSkinTag(*piece, wanted) || !piece->CanAddUser(user)) continue;
            // The positions depend on whether the user is crew. A piece that has none for this
            // user is passed over, and the loop goes on to the next.
            const HomeFurniture::UsePositions positions = piece->GetUsePositions(user.IsCrew());
            if (!positions.empty()) return Found(node, *piece, positions.front().first);
        }
        return false;
    }
    TREE_MEMBERS(UseSearchCA, tag, character);
    Value<int> tag;
    ValueCharacter character{inTree};
};

struct CheckTileFurnitureInteractCA : UseSearchCA<NodeCA> {
    bool Execute(const Node& node) const {
        const HomeCharacter& owner = NeedOwner(node);
        for (const Ref<HomeFurniture>& piece : NeedTile(owner).homeFurniture()) {
            // The pieces are those on the owner's own tile. The first in the tile's list that
            // takes the owner and has a use tile wins.
            const std::vector<TileVO*> tiles = piece->GetOpTileVoAry();
            if (piece->CanAddUser(owner) && !tiles.empty()) return Found(node, *piece, tiles.front());
        }
        return false;
    }
};

// A place to set the piece down. If there is none, it empties `tile`.
struct FindFurnitureSetTileCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeFurniture& piece = Need(node, furniture);
        // The room comes from the piece's own roomIdx, not from a character, and the space asked
        // for is the piece's size in cells.
        TileVO* place = piece.Manager().RoomAt(piece.roomIdx).GetEmptySizeTile(piece.GetCellX(), piece.GetCellZ());
        node.SetValue(tile, place);
        return place != nullptr;
    }
    TREE_MEMBERS(ConditionalCA, furniture, tile);
    ValueFurniture furniture{inTree};
    ValueTile tile{inTree};
};

struct FindFavoriteFurnitureCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeCharacter& character = Need(node, role);
        HomeFurniture* favorite = nullptr;
        // A weight must beat `best`, so weights of 0 or less are never chosen, and a tie stays
        // with the piece found first. If pieces A, B and C match weights 3, 5 and 5, A is taken at
        // 3, B replaces it at 5, and C does not replace B.
        int best = 0;
        for (const Ref<HomeFurniture>& piece : NeedRoom(character).floorFurniture) {
            if (piece->TypeId() == HomeFurniture::ReceptionID || piece->CheckUserFull()) continue;
            for (const FavoriteFurnitureFVO& liking : character.ca().favoriteFurnitureList) {
                // The weight is compared first, which spares the tag lookup for a liking that
                // could not win.
                if (liking.weight <= best || !HasSkinTag(*piece, liking.id.id)) continue;
                best = liking.weight;
                favorite = piece.Get();
            }
        }
        if (favorite != nullptr) node.SetValue(furniture, favorite);
        return favorite != nullptr;
    }
    TREE_MEMBERS(ConditionalCA, role, furniture);
    ValueCharacter role{inTree};
    ValueFurniture furniture{inTree};
};

// For a character that was dropped: its tile if that is free, else the one it was picked up from.
struct GetNearbyNullTileCA : NodeCA {
    bool Execute(const Node& node) const {
        const HomeCharacter& owner = NeedOwner(node);
        // The test is made on the tile the owner stands on now. TempOldTile is handed over without
        // a test of whether it is free.
        node.SetValue(tile, NeedTile(owner).isEmpty() ? Ref(owner.curTile()) : owner.TempOldTile);
        return true;
    }
    TREE_MEMBERS(NodeCA, tile);
    ValueTile tile{inTree};
};

struct SetFurnitureValueCA : NodeCA {
    bool Execute(const Node& node) const {
        // Nothing tests whether furnitureA holds a piece, and the node succeeds either way.
        node.SetValue(furnitureB, node.GetValue(furnitureA));
        return true;
    }
    TREE_MEMBERS(NodeCA, furnitureA, furnitureB);
    ValueFurniture furnitureA{inTree}, furnitureB{inTree};
};

}  // namespace

// cfgType repeats the struct's name as text, so renaming a struct does not rename its kind.
void AddSearchNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<FindRandomTileCA>(
        {.row = 41, .cfgType = "FindRandomTileCA", .menuPath = "角色/Conditional/查找随机地块"});
    kinds.Add<GetNearbyNullTileCA>({.row = 66,
                                    .cfgType = "GetNearbyNullTileCA",
                                    .menuPath = "角色/Action/获得周围空地快",
                                    .name = "获得周围附近一个空地块"});
    kinds.Add<CheckTileFurnitureInteractCA>(
        {.row = 68, .cfgType = "CheckTileFurnitureInteractCA", .menuPath = "角色/Action/检测地块上可交互家具"});
    kinds.Add<FindFurnitureTileCA>(
        {.row = 83, .cfgType = "FindFurnitureTileCA", .menuPath = "家具/Conditional/查找家具地块"});
    kinds.Add<FindFurnitureSetTileCA>(
        {.row = 84, .cfgType = "FindFurnitureSetTileCA", .menuPath = "家具/Conditional/家具放置地块"});
    kinds.Add<FindFurnitureByTagCA>({.row = 88,
                                     .cfgType = "FindFurnitureByTagCA",
                                     .menuPath = "家具/Conditional/根据标签查找家具",
                                     .checkShort = true});
    kinds.Add<FindFavoriteFurnitureCA>({.row = 89,
                                        .cfgType = "FindFavoriteFurnitureCA",
                                        .menuPath = "家具/Conditional/查询喜爱家具",
                                        .checkShort = true});
    kinds.Add<SetFurnitureValueCA>(
        {.row = 90, .cfgType = "SetFurnitureValueCA", .menuPath = "家具/Action/设置家具", .checkShort = true});
}

}  // namespace rail::home::ai
