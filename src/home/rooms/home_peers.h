#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "data/framework/manager_base.h"
#include "data/framework/product.h"
#include "engine/math/vector.h"

// What rooms and furniture need of the characters and creatures that live in them. A home works without their managers.
namespace rail::home {

class HomeFurniture;
class TileVO;

// The player's own character, by gender.
inline constexpr std::int32_t femaleCaptainId = 70000063, maleCaptainId = 70000067;

// A character.
class Occupant : public Product {
public:
    virtual TileVO* curTile() const = 0;                    // may be null
    virtual TileVO* GoalTile() const { return curTile(); }  // the end of its walk, or where it stands
    virtual bool IsCrew() const = 0;
    virtual bool IsWorking() const = 0;
    virtual bool IsVisible() const = 0;
    virtual String OrderedUfid() const = 0;   // of the piece it was told to use
    virtual bool CanReach(TileVO& tile) = 0;  // by a path of at least one step
    virtual std::vector<HomeFurniture*> CarriedFurniture() const { return {}; }

    virtual void StandOn(TileVO& tile) = 0;    // at once: changes its tile and moves its view
    virtual void WalkToTap(TileVO& tile) = 0;  // drops what it is doing, because the player said so

    Ref<TileVO> TempOldTile;  // the last free tile that it was dragged off
    // The furniture at the start and the end of its path, which may cross the second at `HomeMapVO::safeLevel` 1, and
    // both at 2.
    Ref<HomeFurniture> safeFurniture1, safeFurniture2;
};

// The home's characters. `HomeStationStoreManager` is a second one, which only finds its customers.
class OccupantRoster : public ManagerBase {
public:
    static constexpr std::string_view busName = "HomeCharacterManager";

    virtual Occupant* FindOccupant(std::int32_t recordId) const = 0;
    virtual std::int32_t GetRoleCountByRoomIdx(std::int32_t /*roomIdx*/) const { return 0; }
    virtual void RecycleAll() {}
    virtual void HideAll() {}
    virtual void ReShowAll(bool /*isResetPos*/ = false) {}
};

// A fish, plant or other creature in a piece of furniture.
class FurnitureCreature : public Product {
public:
    virtual void SetOwner(HomeFurniture* fur) = 0;
    virtual void SetLocalPostion(engine::Vector3 pos) = 0;

    // Fish override these two.
    virtual std::optional<engine::Vector3> FishCenter() const { return std::nullopt; }  // in the world
    virtual void FastMove() {}

    std::int32_t Index = -1;  // into the skin's creature positions
};

class CreatureKeeper : public ManagerBase {
public:
    static constexpr std::string_view busName = "HomeCreatureManager";

    virtual bool IsInCamera(const HomeFurniture& fur) const = 0;  // asked for every piece in every step
    virtual void RemoveFurniture(HomeFurniture* fur) = 0;         // it has no creatures any more
    virtual void ClearInfo() = 0;
};

}  // namespace rail::home
