#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string_view>

#include "battle/flow/point_sn.h"
#include "battle/units/target_filter.h"
#include "data/framework/manager_base.h"

namespace rail::battle {

struct UnitInfo;

// Where and how a new unit enters the battle.
struct UnitSpawn {
    Enum_Unit::Side side = Enum_Unit::Side::Team1;
    PointSN position;
    std::int32_t controllerId = -1;  // above 0: replaces the record's controller
};

// Factors on a unit's attack, defence and hit points.
struct PowerRates {
    std::int64_t atkRateSN = 10000;
    std::int64_t defRateSN = 10000;
    std::int64_t hpRateSN = 10000;
};

// Creates the units of a battle, lists the living and the fallen of each side, and notices when a side is gone.
// Sides are named by their masks: 1 the player's, 2 the enemy's, 4 the neutral one.
class UnitManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "UnitManager";

    void Clear() override;
    void Destroy() override;

    // Both throw when the id names no unit record.
    Unit& CreateUnit(std::int32_t id, const UnitSpawn& spawn);
    Unit& CreatePlayer(const UnitInfo& unitInfo, const UnitSpawn& spawn, const PowerRates& rates, bool isAddToTeam);
    void RegUnit(Unit& unit);
    void UnregUnit(Unit& unit);
    void CheckIsGameOver();
    std::int32_t NextBirthNumber() { return ++_birthCount; }

    // The manager's own lists, which change when a unit is created, dies or is revived. Copy one before a loop that
    // may cause that.
    const UnitList& GetUnitList(std::int32_t selfMask) const;  // empty for anything but one side's mask
    std::span<const UnitList* const> GetUnitListByHitMask(std::int32_t hitMask) const;

    // Each returns the first match, or null. `id` is a record id.
    Unit* GetSpecifiedUnit(std::int32_t id) const;  // on the player's side
    Unit* GetUnit(std::int32_t selfMask, std::int32_t id) const;
    Unit* GetUnitNotSummon(std::int32_t selfMask, std::int32_t id) const;
    Unit* GetUnitByTag(std::int32_t selfMask, TagList list) const;
    Unit* GetDeadUnit(std::int32_t selfMask, std::int32_t id) const;
    Unit* GetDeadUnitbyTag(std::int32_t selfMask, TagList list) const;

    // Highlights for aiming a card, and the camera's tilt.
    void SetUnitSelected(Unit& unit, ViewStatus viewStatus);
    void ClearUnitSelected();
    void SetUnitViewRotation(float x, float y, float z);

    // Target selection, see target_selection.cpp. `allTargetList` is narrowed and reordered in place; the position
    // filter measures from `tX_SN`.
    void GetTargetList(UnitList& allTargetList, UnitList& resultList, const TargetFilter& filter, std::int64_t tX_SN,
                       const Unit* owner);
    // Equal units are ordered by when they were produced.
    static void SortForMax(UnitList& list, AttributeName type);
    static void SortForMin(UnitList& list, AttributeName type);
    static void SortForMaxHpPercent(UnitList& list);
    static void SortForMinHpPercent(UnitList& list);
    static void SortForMaxBuffLevel(UnitList& list, std::int32_t buffId);
    static void SortForMinBuffLevel(UnitList& list, std::int32_t buffId);
    static void TargetSort(UnitList& targetList, const Unit* owner);  // nearest first; ties keep their order

private:
    static constexpr std::size_t sideCount = 3;
    using ListsBySide = std::array<UnitList, sideCount>;

    static const UnitList& ListOf(const ListsBySide& lists, std::int32_t selfMask);

    ListsBySide _living;
    ListsBySide _departed;  // dead or recycled
    // Every combination of sides is a run of this sequence.
    const std::array<const UnitList*, 5> _sideRuns = {&_living[0], &_living[1], &_living[2], &_living[0], &_living[2]};
    UnitList _selectList;
    UnitList _tempTargetList;
    bool _isLastTeam2Null = false;  // the end of this fight has been reported
    std::int32_t _birthCount = 0;
};

}  // namespace rail::battle
